/*
 * Draws one day of the week view and takes the drops and context menus of its empty ground. The
 * hours and the date become one fitted column, which the layers inside share, so that they agree
 * on where a minute lies. The layers are painted in their order in the markup: frames, sessions,
 * today's routines and line of now, tasks, and the pointer's lines last. The pointer's height is
 * turned back into a time with the same hours.
 */
import { memo } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import type { TaskId } from '../../tasks'
import { useLanguage } from '../../ui/useLanguage'
import { type FittedColumnInput, fittedColumn } from '../column/fittedColumn'
import { NowLine, PointerLines } from '../column/TimeLines'
import { underDayHead } from '../dayHeader/dayHeadId'
import { roomBeforeMidnight } from '../drag/dragStore'
import { useFocusSessions } from '../focusSessions/FocusSessions'
import { columnPointerTime } from '../grid/timeGeometry'
import { WeekFocusSessions, WeekFrames } from './WeekBackground'
import { WeekRoutineMarkers } from './WeekRoutineMarkers'
import { WeekTasks } from './WeekTasks'

interface WeekDayColumnProps extends FittedColumnInput {
  /** No column is wider, in pixels. */
  widest: number
  /**
   * The week has one open card at most, so the id is kept above the columns; null closes it.
   */
  openTaskId: TaskId | null
  openTask(id: TaskId | null): void
}

/**
 * Memoised, so props that stay equal spare a column the redraw. An openTask that was new on each
 * render would undo this for all the days.
 */
export const WeekDayColumn = memo(function WeekDayColumn({
  widest,
  openTaskId,
  openTask,
  ...input
}: WeekDayColumnProps) {
  // The minute is null on days other than today, which leaves out the tint, the routines and the
  // line of now.
  const { date, startHour, endHour, hourHeight, nowMinute } = input
  const { formatTime, handleDragOver, handleDropOnCalendar } = useAppContext()
  const { goalsProjectsEnabled, openSlotMenu } = useFeatureContext()
  const language = useLanguage()
  const projectSessions = useFocusSessions(date)
  // The same list goes to the session layer and to the tasks. With the feature off it is empty for
  // both, so tasks do not make room for sessions that are not drawn.
  const sessions = goalsProjectsEnabled ? projectSessions : []
  const weekday = () => formatDateForLocale(dayAtNoon(date), { weekday: 'short' }, language)
  const hours = { startHour, endHour, hourHeight }
  const column = { ...fittedColumn(input), dropLabel: (time: string) => `${weekday()} ${formatTime(time)}` }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: things are dropped on it
    <div
      data-week-col={date}
      {...underDayHead(date)}
      className={`relative min-w-0 grow basis-0 border-l ${nowMinute === null ? '' : 'bg-accent-well/40'}`}
      onDragOver={event => {
        // Read anew on each event and passed on as the duration, which the menu's time below does
        // without.
        const taskDuration = roomBeforeMidnight()
        handleDragOver(event, date, columnPointerTime(event, event.currentTarget, { ...hours, taskDuration }))
      }}
      onDrop={handleDropOnCalendar}
      onContextMenu={event => {
        // The layer inside ignores the pointer, so a press on empty ground has the column itself
        // as its target. A press on a block, frame or session has that element, and must not open
        // the menu of the slot.
        const isEmpty = event.target === event.currentTarget
        if (isEmpty) openSlotMenu(event, date, columnPointerTime(event, event.currentTarget, hours))
      }}
    >
      <div className="pointer-events-none absolute inset-0">
        <WeekFrames column={column} />
        <WeekFocusSessions column={column} sessions={sessions} />
        {nowMinute !== null && (
          <>
            <WeekRoutineMarkers column={column} />
            <div className="absolute inset-0 isolate">
              <NowLine column={column} />
            </div>
          </>
        )}
        <WeekTasks column={column} sessions={sessions} widest={widest} openTaskId={openTaskId} openTask={openTask} />
        <PointerLines column={column} />
      </div>
    </div>
  )
})
