import { useAppContext, useFeatureContext } from '../core'
import type { Goal, Project } from '../goals'
import { indexByProject, type Task, type VisibilityTest } from '../tasks'

interface PlannedTasks {
  tasks: Task[]
  unscheduledTasks: Task[]
}

/** The tasks of projects that the user may see, found without a walk through all lists. */
export function projectTasksIn({ tasks, unscheduledTasks }: PlannedTasks, isVisible: VisibilityTest) {
  const shown = (list: readonly Task[]) => list.filter(task => !task.archived && isVisible(task))
  const scheduledOf = ({ id }: Project) => shown(indexByProject(tasks).get(id))
  const inboxOf = ({ id }: Project) => shown(indexByProject(unscheduledTasks).get(id))
  const tasksOf = (project: Project) => [...scheduledOf(project), ...inboxOf(project)]
  return { scheduledOf, inboxOf, tasksOf }
}

export const useProjectTasks = () => projectTasksIn(useAppContext(), useFeatureContext().isVisibleForUser)

/** The projects of a goal that are not in the archive. */
export const shownProjectsOf = (goal: Goal, projects: Project[]) =>
  projects.filter(project => project.goalId === goal.id && project.status !== 'archived')
