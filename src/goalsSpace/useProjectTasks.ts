import { useAppPart, useFeatureContext } from '../core'
import type { Goal, Project } from '../goals'
import { indexByProject, type Task } from '../tasks'

/** The tasks of these projects that the user may see. What else is planned and ticked doesn't draw the reader again. */
export function useProjectTasks(...projects: Project[]) {
  const { isVisibleForUser } = useFeatureContext()
  const shown = (list: Task[]) =>
    projects.flatMap(({ id }) =>
      indexByProject(list)
        .get(id)
        .filter(task => !task.archived && isVisibleForUser(task)),
    )
  const scheduled = useAppPart(({ tasks }) => shown(tasks))
  const inbox = useAppPart(({ unscheduledTasks }) => shown(unscheduledTasks))
  return { scheduled, inbox, tasks: [...scheduled, ...inbox] }
}

/** The projects of a goal that are not in the archive. */
export const shownProjectsOf = (goal: Goal, projects: Project[]) =>
  projects.filter(project => project.goalId === goal.id && project.status !== 'archived')
