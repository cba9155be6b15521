import type { Goal, Project } from '../goals'
import { stampAfter } from '../lib/mergeStamp'
import type { Task } from '../tasks'

// What else changes when a goal or a project goes. Records that stay as they are keep their identity.

const changed = (project: Project, patch: Partial<Project>, now: Date): Project => ({
  ...project,
  ...patch,
  updatedAt: stampAfter(now, project.updatedAt),
})

/** A goal's completed projects go to the archive with it; the others go on alone. */
export const withGoalArchived = (projects: Project[], goalId: string, now: Date): Project[] =>
  projects.map(project => {
    if (project.goalId !== goalId) return project
    return changed(project, project.status === 'completed' ? { status: 'archived' } : { goalId: undefined }, now)
  })

/** A project's done tasks go to the archive with it; the open ones are still to be done, without it. */
export const withProjectArchived = (tasks: Task[], projectId: string): Task[] =>
  tasks.map(task => {
    if (String(task.projectId) !== projectId) return task
    return task.completed ? { ...task, archived: true } : { ...task, projectId: undefined }
  })

/** Back from the archive. A project whose goal is archived or gone would appear nowhere, so it comes back alone. */
export function restoredProject(project: Project, goals: Goal[]): Partial<Project> {
  const goal = goals.find(({ id }) => id === project.goalId)
  const isGoalThere = goal !== undefined && goal.status !== 'archived'
  return { status: 'active', ...(project.goalId && !isGoalThere && { goalId: undefined }) }
}
