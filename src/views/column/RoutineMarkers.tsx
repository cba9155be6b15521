/*
 * Places today's routines over the column, each as a marker with its name as a button and a grip
 * at its lower edge. The lanes from layoutRoutineMarkers share out the width, while the column
 * gives top and height. A press on the name toggles completion, a drag or a touch moves the
 * routine, and the grip starts a resize with the column's hour height.
 */
import { useAppContext, useFeatureContext } from '../../core'
import type { TodayRoutine } from '../../routines'
import { useFingers } from '../cards/useFingers'
import { useDragState } from '../drag/dragStore'
import { layoutRoutineMarkers } from '../grid/routineLayout'
import { ResizeGrip } from './ResizeGrip'
import type { TimelineColumn } from './timelineColumn'

/** Today's routines. */
export function RoutineMarkers({ column }: { column: TimelineColumn }) {
  const { routinesEnabled, todayRoutines } = useFeatureContext()
  // A column of another date has no present minute and so gets no markers. Past this check the
  // minute is a number, and the fallback of 0 below never applies.
  if (!routinesEnabled || column.nowMinute === null) return null
  // Lane 1 of 2 gives a left of 0.5 and a width of 0.5, from which the marker leaves 0.25rem free
  // on either side.
  return layoutRoutineMarkers(todayRoutines).map(({ routine, endMin, lane, laneCount }) => (
    <RoutineMarker
      key={routine.id}
      routine={routine}
      column={column}
      isOver={endMin <= (column.nowMinute ?? 0)}
      left={lane / laneCount}
      width={1 / laneCount}
    />
  ))
}

interface RoutineMarkerProps {
  routine: TodayRoutine
  column: TimelineColumn
  /**
   * True from the minute of its end on: with an endMin of 600 it is dimmed once the present minute
   * is 600.
   */
  isOver: boolean
  /** Shares of the column's width. */
  left: number
  width: number
}

/** Only its name takes the pointer: a task beneath it stays in reach, also its box. */
function RoutineMarker({ routine, column, isOver, left, width }: RoutineMarkerProps) {
  // Under a finger the browser's own dragging is off, and the touch handler takes over with the
  // same source, 'routine'.
  const isTouched = useFingers()
  const { handleDragStart, handleDragEnd, handleMobileTaskTouchStart, handleRoutineResizeStart } = useAppContext()
  const { routineCompletions, toggleRoutineCompletion } = useFeatureContext()
  const isCarried = useDragState(state => state.mobileDragTaskIdState === routine.id)
  const box = column.boxOf(routine)
  // The hooks have to stay above this return, as React needs the same ones in each render.
  if (!box) return null
  // An id without an entry counts as not done.
  const isDone = Boolean(routineCompletions[routine.id])
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: by keys, the button in it
    <div
      data-routine={routine.id}
      draggable={!isTouched}
      onDragStart={event => handleDragStart({ ...routine }, 'routine', event)}
      onDragEnd={handleDragEnd}
      onTouchStart={event => isTouched && handleMobileTaskTouchStart(event, routine, 'routine')}
      className={`group/block absolute grid touch-pan-y place-items-center transition-[scale] select-none ${isCarried ? 'scale-105' : ''} [-webkit-touch-callout:none] ${isTouched ? '' : 'cursor-grab'} ${isOver ? 'opacity-50' : ''}`}
      style={{
        top: box.top,
        height: box.height,
        left: `calc(${left * 100}% + 0.25rem)`,
        width: `calc(${width * 100}% - 0.5rem)`,
      }}
    >
      <span className="absolute top-1/2 h-1.5 w-1/3 -translate-y-1/2 rounded-full bg-teal-500/60" />
      <span className="absolute h-full w-1.5 rounded-full bg-teal-500/60" />
      <button
        type="button"
        aria-pressed={isDone}
        title={routine.name}
        onClick={event => {
          // The press means completion alone, so nothing around the marker gets to see the click.
          event.stopPropagation()
          toggleRoutineCompletion(routine.id)
        }}
        style={{ zoom: column.zoom }}
        className={`pointer-events-auto relative max-w-full truncate rounded-full bg-[color-mix(in_srgb,var(--color-teal-600),black_20%)] px-2.5 text-xs/5 font-medium text-white ${isDone ? 'line-through opacity-75' : ''}`}
      >
        {routine.name}
      </button>
      <ResizeGrip onPointerDown={event => handleRoutineResizeStart(routine, event, column.hourHeight)} />
    </div>
  )
}
