import type { Task, TaskId } from './records'

// The order of a project's tasks: those of the inbox carry a number, of which the lower ones come first.

const step = 10
const placeOf = ({ projectOrder }: Task) =>
  Number.isFinite(projectOrder) ? (projectOrder as number) : Number.MAX_VALUE

export const sortByProjectOrder = (tasks: Task[]): Task[] => tasks.toSorted((a, b) => placeOf(a) - placeOf(b))

/** For a task that is added above all others. */
export function topProjectOrder(tasks: Task[]): number {
  const first = Math.min(...tasks.map(placeOf))
  return first < Number.MAX_VALUE ? first - step : 0
}

const idsOf = (tasks: Task[]) => tasks.map(task => task.id)
const isOpen = (task: Task) => !task.completed

/** The ids of open tasks in their new order, and behind them the completed ones as they are. */
export const appendCompletedTaskIds = (openIds: TaskId[], tasks: Task[]): TaskId[] => [
  ...openIds,
  ...idsOf(sortByProjectOrder(tasks.filter(task => task.completed))),
]

/** Null for a task that isn't open. */
export function sendProjectTaskToBottom(tasks: Task[], id: TaskId): TaskId[] | null {
  const open = idsOf(sortByProjectOrder(tasks.filter(isOpen)))
  return open.includes(id) ? appendCompletedTaskIds([...open.filter(other => other !== id), id], tasks) : null
}

const byDate = (a: Task, b: Task) => (a.date ?? '').localeCompare(b.date ?? '')

/** A card's rows: what is planned, what waits, and below them what is done. */
export function projectCardRows(scheduled: Task[], inbox: Task[]): Task[] {
  const planned = scheduled.toSorted(byDate)
  const waiting = sortByProjectOrder(inbox)
  const done = (task: Task) => task.completed
  return [...planned.filter(isOpen), ...waiting.filter(isOpen), ...planned.filter(done), ...waiting.filter(done)]
}
