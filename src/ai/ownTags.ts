import { allTags } from '../lib/tags'
import type { RecurringTask, Task, TaskLists, VisibilityTest } from '../tasks'

export interface OwnPlans extends Pick<TaskLists, 'tasks' | 'unscheduledTasks' | 'recurringTasks'> {
  isVisibleForUser: VisibilityTest
}

/** The tags that a model is told of: none of the examples, and none that others keep to themselves. */
export function ownTags({ tasks, unscheduledTasks, recurringTasks, isVisibleForUser }: OwnPlans): string[] {
  const isOwn = (task: Task | RecurringTask) => isVisibleForUser(task) && !task.isExample
  return allTags(tasks.filter(isOwn), unscheduledTasks.filter(isOwn), recurringTasks.filter(isOwn))
}
