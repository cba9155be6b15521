import { timeToMinutes } from '../../lib/civilDate'
import { isImportedEvent, locateTask, type Task, type TaskId, type TaskLists } from '../../tasks'

// What runs now and what follows without a break: the tasks that focus mode is about.

/** Of a day's items, at a minute of the day. `end` is null when nothing runs. */
export function focusBlockAt(items: Task[], minute: number): { tasks: Task[]; end: number | null } {
  const open = items
    .filter(task => !task.isAllDay && !task.completed && task.startTime && task.duration)
    .map(task => {
      const start = timeToMinutes(task.startTime)
      return { task, start, end: start + (task.duration ?? 0) }
    })
    .sort((a, b) => a.start - b.start)
  const running = open.filter(({ start, end }) => start <= minute && end > minute)
  if (running.length === 0) return { tasks: [], end: null }
  const first = Math.min(...running.map(({ start }) => start))
  let last = Math.max(...running.map(({ end }) => end))
  // In the order of their starts, each one can only stretch the block for those after it.
  for (const { start, end } of open) if (start <= last) last = Math.max(last, end)
  return { tasks: open.filter(({ start, end }) => start < last && end > first).map(({ task }) => task), end: last }
}

const leastMinutes = 45

/** Whether there is time enough ahead to begin. */
export function isFocusTime(items: Task[], minute: number): boolean {
  const { end } = focusBlockAt(items, minute)
  return end !== null && end - minute >= leastMinutes
}

/** The block's tasks as they are now; those that were deleted have left it. */
export const tasksOfBlock = (ids: TaskId[], lists: Pick<TaskLists, 'tasks' | 'unscheduledTasks' | 'recurringTasks'>) =>
  ids.map(id => locateTask(id, lists)?.task).filter(task => task !== undefined)

/** What can still be ticked off. Appointments only pass. */
export const openTasks = (block: Task[]) => block.filter(task => !task.completed && !isImportedEvent(task))

export const isBlockDone = (block: Task[]) => block.some(task => task.completed) && openTasks(block).length === 0
