import { sortByProjectOrder, type Task } from '../../tasks'

// What the planner of a project lists.

export interface DayGroup {
  /** Null for what is done. */
  date: string | null
  tasks: Task[]
}

const isOpen = (task: Task) => !task.completed
const momentOf = ({ date, startTime }: Task) => `${date ?? ''} ${startTime ?? ''}`
const byMoment = (a: Task, b: Task) => momentOf(a).localeCompare(momentOf(b))

/** The open tasks day by day, and below them those that are done. */
export function dayGroups(scheduled: Task[], hidesCompleted: boolean): DayGroup[] {
  const inOrder = scheduled.toSorted(byMoment)
  const groups: DayGroup[] = []
  for (const task of inOrder.filter(isOpen)) {
    const last = groups.at(-1)
    if (last && last.date === task.date) last.tasks.push(task)
    else groups.push({ date: task.date ?? '', tasks: [task] })
  }
  const done = hidesCompleted ? [] : inOrder.filter(task => task.completed)
  return done.length ? [...groups, { date: null, tasks: done }] : groups
}

export function waitingTasks(inbox: Task[], hidesCompleted: boolean) {
  const inOrder = sortByProjectOrder(inbox)
  return { open: inOrder.filter(isOpen), done: hidesCompleted ? [] : inOrder.filter(task => task.completed) }
}
