import { timeToMinutes } from '../../lib/civilDate'
import { isImportedEvent, locateTask, type Task, type TaskId, type TaskLists } from '../../tasks'

// What runs now and what follows without a break: the tasks that focus mode is about.

const startOf = (task: Task) => timeToMinutes(task.startTime)
const endOf = (task: Task) => startOf(task) + (task.duration ?? 0)

/** Of a day's items, at a minute of the day. `end` is null when nothing runs. */
export function focusBlockAt(items: Task[], minute: number): { tasks: Task[]; end: number | null } {
  const open = items
    .filter(task => !task.isAllDay && !task.completed && task.startTime && task.duration)
    .sort((a, b) => startOf(a) - startOf(b))
  const running = open.filter(task => startOf(task) <= minute && endOf(task) > minute)
  if (running.length === 0) return { tasks: [], end: null }
  const start = Math.min(...running.map(startOf))
  let end = Math.max(...running.map(endOf))
  // In the order of their starts, each one can only stretch the block for those after it.
  for (const task of open) if (startOf(task) <= end) end = Math.max(end, endOf(task))
  return { tasks: open.filter(task => startOf(task) < end && endOf(task) > start), end }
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
