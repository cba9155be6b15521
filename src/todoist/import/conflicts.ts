/*
 * Tells whether a task has open conflicts with its item, and settles them all at once for either
 * side.
 */
import type { Task } from '../../tasks'

/** What a task shares with its item. */
export const todoistFieldNames = ['title', 'notes', 'priority', 'deadline', 'completed'] as const

export const hasConflicts = ({ todoist }: Task) => Object.keys(todoist?.conflicts ?? {}).length > 0

export function withoutConflicts(task: Task, useTodoist: boolean): Task {
  const { todoist } = task
  if (!todoist?.conflicts) return task
  // Other names are dropped, so that a stored conflict can't overwrite, say, the task's id.
  const theirs = Object.entries(todoist.conflicts).filter(([name]) => todoistFieldNames.some(field => field === name))
  return { ...task, ...(useTodoist && Object.fromEntries(theirs)), todoist: { ...todoist, conflicts: {} } }
}
