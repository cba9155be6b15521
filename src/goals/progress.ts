import { usualMinutes } from '../lib/usualMinutes'

// How far projects and goals have come, by the planned minutes of their tasks.

interface ProjectTask {
  projectId?: string
  duration?: number
  completed?: boolean
  archived?: boolean
}

interface GoalProject {
  id: string
  goalId?: string
  status: string
}

const minutesOf = (tasks: ProjectTask[]) => tasks.reduce((sum, task) => sum + (task.duration ?? usualMinutes), 0)

const tasksOf = (projectId: string, tasks: ProjectTask[]) =>
  tasks.filter(task => task.projectId === projectId && !task.archived)

export const projectMinutes = (projectId: string, tasks: ProjectTask[]) => minutesOf(tasksOf(projectId, tasks))

/** From 0 to 1; null without tasks that take time. */
export function projectProgress(projectId: string, tasks: ProjectTask[]): number | null {
  const ofProject = tasksOf(projectId, tasks)
  const total = minutesOf(ofProject)
  return total > 0 ? minutesOf(ofProject.filter(task => task.completed)) / total : null
}

/** The progress of its projects, each weighing as much as its tasks take; 0 without any. */
export function goalProgress(goalId: string, projects: GoalProject[], tasks: ProjectTask[]): number {
  const ids = new Set(
    projects.filter(project => project.goalId === goalId && project.status !== 'archived').map(project => project.id),
  )
  const ofGoal = tasks.filter(task => task.projectId !== undefined && ids.has(task.projectId) && !task.archived)
  const total = minutesOf(ofGoal)
  return total > 0 ? minutesOf(ofGoal.filter(task => task.completed)) / total : 0
}
