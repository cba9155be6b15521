/*
 * Carries a project that does not exist yet along with a drafted task until both are stored.
 * Drafting puts a placeholder id and the project's fields on the task; storing looks for that id,
 * creates the project and swaps in the real one. The colour lent by a goal is remembered in
 * between, so that it can change with the goal.
 */
import { defaultTaskColor } from '../lib/taskColors'
import type { TaskId } from './records'

// The project that a task has, or brings.

export interface GoalRecord {
  id: TaskId
  title?: string
  status?: string
  color?: string
  assignedUserSyncIds?: string[]
}

/**
 * Ids may be numbers or strings, so 1 matches "1". Null would match the text "null" too, hence the
 * check in goalOf.
 */
export const sameId = (one: unknown, other: unknown) => String(one) === String(other)

/**
 * A missing status counts as active.
 */
export const isActive = ({ status }: { status?: string }) => status !== 'archived' && status !== 'completed'

/** A project or goal that still takes tasks. */
export const findActiveEntity = <Entity extends { id: TaskId; status?: string }>(list: Entity[], id: TaskId) =>
  list.find(entity => sameId(entity.id, id) && isActive(entity))

export const newProjectId = '__new-project__'

export interface NewProject {
  title?: string
  goalId?: TaskId | null
  goalColor?: string | null
  [field: string]: unknown
}

interface ProjectDraftFields {
  title: string
  color?: string
  projectId?: TaskId | null
  newProject?: NewProject
  assignedUserSyncIds?: string[]
}

const goalOf = (newProject: NewProject | undefined, goals: GoalRecord[]) =>
  goals.find(goal => newProject?.goalId != null && sameId(goal.id, newProject.goalId))

/** Marks a drafted task for a project that does not exist yet. The goal lends its colour, unless one was chosen. */
export function draftNewProjectTask<Draft extends ProjectDraftFields>(
  task: Draft,
  newProject: NewProject,
  goals: GoalRecord[] = [],
): Draft & ProjectDraftFields {
  const goal = goalOf(newProject, goals)
  const { color, ...rest } = task
  // A colour equal to the one lent last was not chosen: red lent by one goal gives way to the teal
  // of the next. A chosen one sets goalColor to null, so it stays chosen in later rounds.
  const chosen = color && color !== task.newProject?.goalColor ? color : undefined
  const shown = chosen ?? goal?.color
  return {
    ...(rest as Draft),
    ...(shown && { color: shown }),
    projectId: newProjectId,
    newProject: { ...newProject, goalColor: chosen ? null : (goal?.color ?? null) },
    assignedUserSyncIds: goal?.assignedUserSyncIds ?? [],
  }
}

interface ProjectDraft {
  title: string
  goalId?: TaskId
  color: string
  assignedUserSyncIds: string[]
}

/** Creates the project that a drafted task names, and points the task at it. */
export function createProjectFromDraft<
  Draft extends ProjectDraftFields,
  Project extends { id: string; color?: string },
>(
  task: Draft,
  { addProject, goals = [] }: { addProject: (project: ProjectDraft) => Project; goals?: GoalRecord[] },
): { newTask: Draft; project: Project | null } {
  if (task.projectId !== newProjectId) return { newTask: task, project: null }
  // Takes the placeholder and the project's fields off the task, so that neither is stored with
  // it, even where a blank title means that no project is created.
  const { newProject, projectId, ...rest } = task
  const newTask = rest as Draft
  const title = newProject?.title?.trim()
  if (!title) return { newTask, project: null }
  const goal = goalOf(newProject, goals)
  const project = addProject({
    title,
    ...(goal && { goalId: goal.id }),
    color: task.color || goal?.color || defaultTaskColor,
    assignedUserSyncIds: goal?.assignedUserSyncIds ?? [],
  })
  return { newTask: { ...newTask, projectId: project.id, color: project.color }, project }
}
