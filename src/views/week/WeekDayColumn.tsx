import { memo } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import type { TaskId } from '../../tasks'
import { useLanguage } from '../../ui/useLanguage'
import { type FittedColumnInput, fittedColumn } from '../column/fittedColumn'
import { NowLine, PointerLines } from '../column/TimeLines'
import { useTimedTasks } from '../column/useTimedTasks'
import { withTitleRoom } from '../column/withTitleRoom'
import { dragState } from '../drag/dragStore'
import { useFocusSessions } from '../focusSessions/FocusSessions'
import { calculateConflictPosition } from '../grid/laneLayout'
import { overlapsFocusSession } from '../grid/sessionLayout'
import { columnPointerTime } from '../grid/timeGeometry'
import { WeekFocusSessions, WeekFrames } from './WeekBackground'
import { WeekRoutineMarkers } from './WeekRoutineMarkers'
import { WeekTaskBlock } from './WeekTaskBlock'

interface WeekDayColumnProps extends FittedColumnInput {
  zoom: number
  openTaskId: TaskId | null
  setOpenTaskId(id: TaskId | null): void
}

const lowestBlock = 22
const titleHeight = 14

export const WeekDayColumn = memo(function WeekDayColumn({ openTaskId, setOpenTaskId, ...input }: WeekDayColumnProps) {
  const { date, startHour, endHour, hourHeight, nowMinute, zoom } = input
  const { formatTime, handleDragOver, handleDropOnCalendar } = useAppContext()
  const { goalsProjectsEnabled } = useFeatureContext()
  const weekday = formatDateForLocale(dayAtNoon(date), { weekday: 'short' }, useLanguage())
  const projectSessions = useFocusSessions(date)
  const sessions = goalsProjectsEnabled ? projectSessions : []
  const column = {
    ...fittedColumn(input, lowestBlock * zoom),
    dropLabel: (time: string) => `${weekday} ${formatTime(time)}`,
  }
  const items = useTimedTasks(date)
  const laneItems = withTitleRoom(items, hourHeight, titleHeight * zoom)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: things are dropped on it
    <div
      data-week-col={date}
      className={`relative min-w-0 grow basis-0 border-l first:border-l-0 ${nowMinute === null ? '' : 'bg-accent-well/40'}`}
      onDragOver={event => {
        const taskDuration = dragState().draggedTask?.duration
        const hours = { startHour, endHour, hourHeight, taskDuration }
        handleDragOver(event, date, columnPointerTime(event, event.currentTarget, hours))
      }}
      onDrop={handleDropOnCalendar}
    >
      <div className="pointer-events-none absolute inset-0">
        <WeekFrames column={column} />
        <WeekFocusSessions column={column} sessions={sessions} />
        <WeekRoutineMarkers column={column} />
        <div className="absolute inset-0 isolate">
          <NowLine column={column} />
        </div>
        {items.map(task => {
          const box = column.boxOf(task)
          const isBesideSession = overlapsFocusSession(task, sessions)
          return (
            box && (
              <div key={task.id} className={isBesideSession ? 'absolute inset-y-0 right-0 left-1/4' : ''}>
                <WeekTaskBlock
                  task={task}
                  date={date}
                  zoom={zoom}
                  isOpen={task.id === openTaskId}
                  setOpenTaskId={setOpenTaskId}
                  top={box.top}
                  height={box.height}
                  {...calculateConflictPosition(task, laneItems)}
                />
              </div>
            )
          )
        })}
        <PointerLines column={column} />
      </div>
    </div>
  )
})
