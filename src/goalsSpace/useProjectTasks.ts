import { useAppPart, useFeatureContext } from '../core'
import type { Goal, Project } from '../goals'
import { indexByProject, shownTasksOf, type Task } from '../tasks'

/** The tasks of these projects that the user may see. What else is planned and ticked doesn't draw the reader again. */
export function useProjectTasks(...projects: Project[]) {
  const { isVisibleForUser } = useFeatureContext()
  const shown = (list: Task[]) => projects.flatMap(({ id }) => shownTasksOf(id, list, isVisibleForUser))
  const scheduled = useAppPart(({ tasks }) => shown(tasks))
  const inbox = useAppPart(({ unscheduledTasks }) => shown(unscheduledTasks))
  return { scheduled, inbox, tasks: [...scheduled, ...inbox] }
}

/** Whether something of a goal is still open for somebody else, where the user doesn't see it. */
export function useHiddenWork(goal: Goal): boolean {
  const { projects, isVisibleForUser } = useFeatureContext()
  return useAppPart(({ tasks, unscheduledTasks }) =>
    shownProjectsOf(goal, projects).some(project =>
      [tasks, unscheduledTasks].some(list =>
        indexByProject(list)
          .get(project.id)
          .some(task => !task.completed && !task.archived && !(isVisibleForUser(project) && isVisibleForUser(task))),
      ),
    ),
  )
}

/** The projects of a goal that are not in the archive. */
export const shownProjectsOf = (goal: Goal, projects: Project[]) =>
  projects.filter(project => project.goalId === goal.id && project.status !== 'archived')
