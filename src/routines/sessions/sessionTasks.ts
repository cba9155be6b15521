import type { Task, TaskLists, VisibilityTest } from '../../tasks'

/** The user's tasks of the session's project, the open ones first. */
export function sessionTasks(
  projectId: string,
  { tasks, unscheduledTasks }: Pick<TaskLists, 'tasks' | 'unscheduledTasks'>,
  isVisibleForUser: VisibilityTest,
): Task[] {
  const own = [...tasks, ...unscheduledTasks].filter(
    task => task.projectId === projectId && !task.archived && isVisibleForUser(task),
  )
  return [...own.filter(task => !task.completed), ...own.filter(task => task.completed)]
}
