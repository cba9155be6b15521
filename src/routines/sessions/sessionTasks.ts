import type { Task, TaskLists } from '../../tasks'

/** All tasks of the session's project, the open ones first. */
export function sessionTasks(
  projectId: string,
  { tasks, unscheduledTasks }: Pick<TaskLists, 'tasks' | 'unscheduledTasks'>,
): Task[] {
  const own = [...tasks, ...unscheduledTasks].filter(task => task.projectId === projectId && !task.archived)
  return [...own.filter(task => !task.completed), ...own.filter(task => task.completed)]
}
