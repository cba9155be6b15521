import { localTimestampWithOffset } from '../lib/civilDate'
import type { Task, TaskId } from './records'

const toggled = (task: Task, now: Date): Task => ({
  ...task,
  completed: !task.completed,
  completedAt: task.completed ? null : localTimestampWithOffset(now),
})

/** Ticks a task of a list, or opens it again. */
export const withToggledTask = (tasks: Task[], id: TaskId, now: Date): Task[] =>
  tasks.map(task => (task.id === id ? toggled(task, now) : task))

/** The same in the inbox, where a done task goes behind the others of its project, and an open one before them. */
export function withToggledProjectTask(tasks: Task[], id: TaskId, now: Date): Task[] {
  const task = tasks.find(other => other.id === id)
  if (!task) return tasks
  const changed = toggled(task, now)
  const others = tasks.filter(other => other !== task)
  const isSibling = (other: Task) => other.projectId === task.projectId
  const place = changed.completed ? others.findLastIndex(isSibling) + 1 : Math.max(0, others.findIndex(isSibling))
  return others.toSpliced(place, 0, changed)
}
