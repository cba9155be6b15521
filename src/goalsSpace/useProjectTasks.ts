import { useMemo } from 'react'
import { useAppContext, useFeatureContext } from '../core'
import type { Goal, Project } from '../goals'
import { indexByProject, type Task } from '../tasks'

/** The tasks of projects that the user may see, found without a walk through all lists. */
export function useProjectTasks() {
  const { tasks, unscheduledTasks } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  return useMemo(() => {
    const scheduled = indexByProject(tasks)
    const inbox = indexByProject(unscheduledTasks)
    const shown = (list: readonly Task[]) => list.filter(task => !task.archived && isVisibleForUser(task))
    const scheduledOf = ({ id }: Project) => shown(scheduled.get(id))
    const inboxOf = ({ id }: Project) => shown(inbox.get(id))
    const tasksOf = (project: Project) => [...scheduledOf(project), ...inboxOf(project)]
    return { scheduledOf, inboxOf, tasksOf }
  }, [tasks, unscheduledTasks, isVisibleForUser])
}

/** The projects of a goal that are not in the archive. */
export const shownProjectsOf = (goal: Goal, projects: Project[]) =>
  projects.filter(project => project.goalId === goal.id && project.status !== 'archived')
