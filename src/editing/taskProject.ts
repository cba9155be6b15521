import { defaultTaskColor } from '../lib/taskColors'
import { groupProjectsByGoal, type NewTask, type TaskId } from '../tasks'

// The project of the task in the form.

interface ProjectRecord {
  id: TaskId
  title?: string
  status?: string
  goalId?: TaskId | null
  color?: string
  assignedUserSyncIds?: string[]
}

/**
 * The projects to choose from, under their goals. The task's own one is always there, so that a task can be taken out of
 * a project that has ended: it stands alone where no group has it.
 */
export function projectChoices<Project extends ProjectRecord, Goal extends { id: TaskId; status?: string }>(
  projects: Project[],
  goals: Goal[],
  chosenId: TaskId | null | undefined,
) {
  const isOfArchived = ({ goalId }: Project) =>
    goals.some(goal => String(goal.id) === String(goalId) && goal.status === 'archived')
  const groups = groupProjectsByGoal(
    projects.filter(project => !isOfArchived(project)),
    goals,
  )
  const isOffered = groups.some(group => group.projects.some(({ id }) => id === chosenId))
  return { own: isOffered ? undefined : projects.find(({ id }) => id === chosenId), groups }
}

/** The task in this project, whose colour and people it takes; with none it keeps its colour. */
export function withProject(
  task: NewTask,
  project: ProjectRecord | undefined,
  goals: { id: TaskId; color?: string }[],
): NewTask {
  if (!project) return { ...task, projectId: null, assignedUserSyncIds: [] }
  const goal = goals.find(({ id }) => String(id) === String(project.goalId))
  const color = project.color || goal?.color || defaultTaskColor
  return { ...task, projectId: project.id, color, assignedUserSyncIds: project.assignedUserSyncIds ?? [] }
}

/** The project that was to be made with the task is called off, and with it the colour that its goal had lent. */
export function withoutNewProject({ newProject, color, ...task }: NewTask): NewTask {
  const isChosen = color !== undefined && color !== newProject?.goalColor
  return withProject({ ...task, ...(isChosen && { color }) }, undefined, [])
}
