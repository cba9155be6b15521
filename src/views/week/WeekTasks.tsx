import { useAppContext } from '../../core'
import type { HyperZelvoSession } from '../../routines'
import type { Task, TaskId } from '../../tasks'
import type { FittedColumn } from '../column/fittedColumn'
import { useTimedTasks } from '../column/useTimedTasks'
import { withTitleRoom } from '../column/withTitleRoom'
import { calculateConflictPosition } from '../grid/laneLayout'
import { overlapsFocusSession } from '../grid/sessionLayout'
import { clipBlockToColumn } from '../grid/timeGeometry'
import { WeekTaskBlock } from './WeekTaskBlock'

interface WeekTasksProps {
  column: FittedColumn
  sessions: HyperZelvoSession[]
  openTaskId: TaskId | null
  openTask(id: TaskId | null): void
}

const titleHeight = 14

/** What a day has at fixed times. Beside its focus sessions, three quarters of the width are left. */
export function WeekTasks({ column, sessions, openTaskId, openTask }: WeekTasksProps) {
  const { darkMode } = useAppContext()
  const { date, startMinute, endMinute, hourHeight, zoom } = column
  const hours = { startHour: startMinute / 60, endHour: endMinute / 60 }
  const items = useTimedTasks(date)
  const laneItems = withTitleRoom(items, hourHeight, titleHeight * zoom)
  const isBesideSession = (task: Task) => overlapsFocusSession(task, sessions)

  const draw = (task: Task) => {
    // In columns one high, so that it comes as shares.
    const timed = { startTime: task.startTime, duration: task.duration || 1 }
    const box = clipBlockToColumn(timed, hours, 1 / (hours.endHour - hours.startHour), 0)
    return (
      box && (
        <WeekTaskBlock
          key={task.id}
          task={task}
          date={date}
          top={box.top}
          height={box.height}
          darkMode={darkMode}
          isOpen={task.id === openTaskId}
          openTask={openTask}
          {...calculateConflictPosition(task, laneItems)}
        />
      )
    )
  }
  return (
    <>
      {items.filter(task => !isBesideSession(task)).map(draw)}
      <div className="absolute inset-y-0 right-0 left-1/4">{items.filter(isBesideSession).map(draw)}</div>
    </>
  )
}
