/*
 * Draws today's routines as pills within the day's column. The layout gives a routine the full
 * width or one half, and gathers those without room into groups, each of which becomes a button
 * with a number that opens a panel of pills. Before a marker is placed, the day's tasks are
 * checked for a short one whose block reaches down over it. Single markers can be dragged, while
 * the pills in a group's panel cannot.
 */
import { useRef, useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { timeToMinutes } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import type { MinuteSpan } from '../../lib/packLanes'
import type { TodayRoutine } from '../../routines'
import { AnchoredPanel } from '../../ui/AnchoredPanel'
import { useLightDismiss } from '../../ui/useLightDismiss'
import { useTranslation } from '../../ui/useTranslation'
import type { FittedColumn } from '../column/fittedColumn'
import { shows } from '../column/timelineColumn'
import { useTimedTasks } from '../column/useTimedTasks'
import { layoutWeekRoutines, weekMarkerBox } from '../grid/routineLayout'
import { isOverlaid } from './weekBlockPlaces'

/** Today's routines. A third one at the same time has no room, and is counted. */
export function WeekRoutineMarkers({ column }: { column: FittedColumn }) {
  const { isTablet, handleDragStart, handleDragEnd } = useAppContext()
  const { routinesEnabled, todayRoutines } = useFeatureContext()
  // Needed only to find short tasks that reach over a marker. With hours 44 pixels high and a zoom
  // of 1, the lowest block of 22 pixels covers 30 minutes: a task of 15 minutes at 9:00 lies over
  // a marker at 9:20.
  const items = useTimedTasks(column.date)
  // Comes after the hooks, which React needs in the same order on every render.
  if (!routinesEnabled) return null
  // A marker stands in the hour in which it starts.
  const shown = todayRoutines.filter(({ startTime }) => shows(column, timeToMinutes(startTime)))
  // Routines outside the shown hours are filtered out beforehand, so they neither take a half nor
  // count in a group.
  const { markers, groups } = layoutWeekRoutines(shown)
  // The column counts from a minute, the box from an hour: 420 becomes 7.
  const boxOf = (span: MinuteSpan) => weekMarkerBox(span, column.startMinute / 60, column.hourHeight)
  // Each half stops one pixel short of the middle, which leaves a gap of two. Under a short task,
  // a marker of full width shrinks to the right half, while one that has a half keeps it; either
  // is raised above the task.
  const halves = { both: 'inset-x-px', left: 'left-px right-[calc(50%+1px)]', right: 'right-px left-[calc(50%+1px)]' }
  /** Tasks of the same time lie above it, but not a short one before it: that keeps the half with its title. */
  const placeOf = (span: MinuteSpan, side: keyof typeof halves) =>
    isOverlaid(span.startMin, items, column) ? `z-1 ${halves[side === 'both' ? 'right' : side]}` : halves[side]
  return (
    <>
      {markers.map(({ routine, side, ...span }) => (
        // biome-ignore lint/a11y/noStaticElementInteractions: only a mouse moves it
        <div
          key={routine.id}
          data-routine={routine.id}
          draggable={!isTablet}
          onDragStart={event => handleDragStart({ ...routine }, 'routine', event)}
          onDragEnd={handleDragEnd}
          className={`pointer-events-auto absolute cursor-grab ${placeOf(span, side)}`}
          style={boxOf(span)}
        >
          <RoutinePill routine={routine} />
        </div>
      ))}
      {groups.map(group => (
        <div
          key={group.startMin}
          className={`pointer-events-auto absolute ${placeOf(group, 'right')}`}
          style={boxOf(group)}
        >
          <RoutineGroup routines={group.routines} />
        </div>
      ))}
    </>
  )
}

const pillStyle = 'max-w-full truncate rounded-full px-1.5 text-[0.6875rem]/4 text-white'

/**
 * The duration is left out when it is missing or 0, and the separator goes with it. The tooltip
 * repeats the text because a narrow pill cuts it off.
 */
function RoutinePill({ routine }: { routine: TodayRoutine }) {
  const { t } = useTranslation()
  const { routineCompletions } = useFeatureContext()
  const text = [routine.name, routine.duration && formatDuration(routine.duration, t)].filter(Boolean).join(' · ')
  return (
    <p
      title={text}
      className={`bg-[color-mix(in_srgb,var(--color-teal-600),black_20%)] ${pillStyle} ${routineCompletions[routine.id] ? 'line-through opacity-75' : ''}`}
    >
      {text}
    </p>
  )
}

function RoutineGroup({ routines }: { routines: TodayRoutine[] }) {
  const [isOpen, setOpen] = useState(false)
  // Encloses the button as well as the panel, and serves as the panel's anchor. It is set by the
  // time a press can open the group.
  const frame = useRef<HTMLDivElement>(null)
  // Called on every render, as a hook must be, but told to act only while the panel is open.
  useLightDismiss(frame, isOpen, () => setOpen(false))
  return (
    <div ref={frame}>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className={`relative bg-[color-mix(in_srgb,var(--color-teal-600),black_10%)] after:absolute after:-inset-1 ${pillStyle}`}
      >
        +{routines.length}
      </button>
      {isOpen && (
        <AnchoredPanel anchor={frame.current} side="beside" className="grid max-w-80 min-w-40 gap-1.5 bg-surface p-2">
          {routines.map(routine => (
            <RoutinePill key={routine.id} routine={routine} />
          ))}
        </AnchoredPanel>
      )}
    </div>
  )
}
