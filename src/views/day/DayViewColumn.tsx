/*
 * Shows some hours of one date as a column that can be pointed at, pressed and dropped on. The
 * hour rows lie behind; above them one layer takes the pointer for empty time, and a second, which
 * lets it through, holds markers, frames, sessions, tasks, routines and lines. They all place
 * themselves by one shared column object. A pointer's position becomes a time through timeUnder,
 * and a hover goes to the drag store, from which PointerLines draws it.
 */
import { type MouseEvent, memo, useRef } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { dayNumber } from '../../lib/civilDate'
import { relativeDayWord } from '../../lib/localeText'
import { useLanguage } from '../../ui/useLanguage'
import { DayWindowMarkers } from '../column/DayWindowMarkers'
import { FittedHours } from '../column/FittedHours'
import { FrameBands } from '../column/FrameBands'
import { type FittedColumnInput, fittedColumn } from '../column/fittedColumn'
import { GutterHour } from '../column/GutterHour'
import { RoutineMarkers } from '../column/RoutineMarkers'
import { NowLine, PointerLines } from '../column/TimeLines'
import { shows } from '../column/timelineColumn'
import { underDayHead } from '../dayHeader/dayHeadId'
import { dragState, roomBeforeMidnight, setDragState } from '../drag/dragStore'
import { FocusSessions, useFocusSessions } from '../focusSessions/FocusSessions'
import { columnPointerTime } from '../grid/timeGeometry'
import { DayColumnTasks } from './DayColumnTasks'

interface DayViewColumnProps extends FittedColumnInput {
  isFirst: boolean
  /** Shows what was planned on days that are over, too. */
  planOnly?: boolean
}

/** Some hours of a date, beside a gutter of their own. */
export const DayViewColumn = memo(function DayViewColumn({ isFirst, planOnly, ...input }: DayViewColumnProps) {
  const { date, startHour, endHour, hourHeight, nowMinute } = input
  const { today, formatTime, openNewTaskForm } = useAppContext()
  const { handleDragOver, handleDropOnCalendar, handleCalendarMouseLeave } = useAppContext()
  const { goalsProjectsEnabled, openSlotMenu } = useFeatureContext()
  const projectSessions = useFocusSessions(date)
  // The hook above runs in any case, as hooks must. With the feature off the list is empty, and no
  // task makes room for a session.
  const sessions = goalsProjectsEnabled ? projectSessions : []
  const daysAhead = dayNumber(date) - dayNumber(today)
  const language = useLanguage()
  const dayWord = () => relativeDayWord(daysAhead, language).toLocaleLowerCase()
  // The geometry of the fitted hours, with a label for drops added: for tomorrow it reads like
  // "14:00 (tomorrow)", for a date further off or past just the time.
  const column = {
    ...fittedColumn(input),
    // Beside each other, the columns of today and tomorrow look alike.
    dropLabel: (time: string) => formatTime(time) + (daysAhead === 0 || daysAhead === 1 ? ` (${dayWord()})` : ''),
  }

  const hours = useRef<HTMLDivElement>(null)
  // Measured against the element of the hours, because the same handlers also sit on frame bands,
  // whose own top is somewhere within the column. The currentTarget only stands in while the ref
  // is empty. A duration is passed just for dragging over the column.
  const timeUnder = (pointer: MouseEvent, taskDuration?: number | null) =>
    columnPointerTime(pointer, hours.current ?? pointer.currentTarget, { startHour, endHour, hourHeight, taskDuration })
  // Shared by the empty layer and the frame bands, so that a click or hover on a band acts like
  // one on the slot beneath it.
  const slot = {
    onMouseMove: (event: MouseEvent) => setDragState({ hoverPreviewTime: timeUnder(event), hoverPreviewDate: date }),
    onMouseLeave: handleCalendarMouseLeave,
    // A click that comes while isResizing is set belongs to the pull and opens no form. The state
    // is read at the click itself, not at the last render.
    onClick: (event: MouseEvent) => !dragState().isResizing && openNewTaskForm({ date, startTime: timeUnder(event) }),
    onContextMenu: (event: MouseEvent) => openSlotMenu(event, date, timeUnder(event)),
  }

  // The tint is for the column whose hours hold the present minute, not for each column of today.
  // In the upper layer the order of the children matters: without a z-index, a later one lies over
  // an earlier one, so tasks cover frames and routines cover tasks. What is to take the pointer
  // there has to ask for it with pointer-events-auto.
  return (
    <div
      className={`relative min-w-0 grow basis-0 border-l first:border-l-0 ${nowMinute !== null && shows(column, nowMinute) ? 'bg-accent-well/40' : ''}`}
    >
      <FittedHours startHour={startHour} endHour={endHour} hourHeight={hourHeight}>
        {hour => <GutterHour hour={hour} />}
      </FittedHours>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: things are dropped on it */}
      <div
        ref={hours}
        data-date-column={date}
        {...underDayHead(date)}
        className="absolute inset-y-0 right-0 left-(--gutter) border-l"
        onDragOver={event => handleDragOver(event, date, timeUnder(event, roomBeforeMidnight()))}
        onDrop={handleDropOnCalendar}
      >
        {/* Beside the cards, not around them: a selection that is dragged out of their notes ends in no click here. */}
        <div className="size-full" {...slot} />
        <div className="pointer-events-none absolute inset-0">
          <DayWindowMarkers column={column} />
          <FrameBands column={column} asSlot={slot} planOnly={planOnly} />
          <FocusSessions column={column} sessions={sessions} />
          <DayColumnTasks column={column} sessions={sessions} isFirst={isFirst} planOnly={planOnly} />
          <RoutineMarkers column={column} />
          <NowLine column={column} />
          <PointerLines column={column} />
        </div>
      </div>
    </div>
  )
})
