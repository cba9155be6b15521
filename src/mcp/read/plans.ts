/*
 * Turns goals and projects into records with their progress, and groups them for an assistant:
 * projects under their goal, those without one apart. The tasks that count are gathered once and
 * handed to each record.
 */
import { type Goal, goalIdOf, goalProgress, type Project, projectProgress } from '../../goals'
import { noteLinkOf } from '../../obsidian'
import { indexByProject, type Task } from '../../tasks'
import type { McpParams } from '../protocol'
import { refuse } from '../refusal'
import type { McpView } from '../view'

// Goals and projects, and how far they have come.

/** What their progress counts. */
export const countedTasks = ({ tasks, unscheduledTasks, isVisibleForUser }: McpView): Task[] =>
  [...tasks, ...unscheduledTasks].filter(task => !task._native && isVisibleForUser(task))

/**
 * Takes a share of 1, so 0.666 becomes 67.
 */
const percent = (share: number) => Math.round(share * 100)

function sharedFields(plan: Goal | Project) {
  const note = noteLinkOf(plan)
  return {
    ...(plan.assignedUserSyncIds && { assignee_ids: plan.assignedUserSyncIds }),
    ...(note && { obsidian_note: { path: note.path, name: note.name, missing: note.missing } }),
  }
}

export function goalRecord(goal: Goal, { projects, areas }: McpView, counted: Task[]) {
  // An `areaId` whose area is no longer found is still told, but without a name.
  const area = areas.find(({ id }) => id === goal.areaId)
  return {
    id: goal.id,
    title: goal.title,
    status: goal.status,
    description: goal.description ?? '',
    start_date: goal.startDate ?? null,
    target_date: goal.targetDate ?? null,
    progress_percent: percent(goalProgress(goal.id, projects, counted)),
    ...(goal.areaId && { area_id: goal.areaId }),
    ...(area && { area_name: area.name }),
    ...sharedFields(goal),
  }
}

export function projectRecord(project: Project, { goals }: Pick<McpView, 'goals'>, counted: Task[]) {
  const goalId = goalIdOf(project, goals)
  const ofProject = indexByProject(counted).get(project.id)
  // Null stays null in the record and is not told as 0 percent.
  const progress = projectProgress(project.id, ofProject)
  // Archived tasks are left out of the two task counts, while the progress above is reckoned from
  // the whole list.
  const present = ofProject.filter(task => !task.archived)
  return {
    id: project.id,
    title: project.title,
    status: project.status,
    description: project.description ?? '',
    progress_percent: progress === null ? null : percent(progress),
    tasks_done: present.filter(task => task.completed).length,
    tasks_total: present.length,
    ...(goalId && { goal_id: goalId }),
    ...sharedFields(project),
  }
}

export type PlanRecord = ReturnType<typeof goalRecord> | ReturnType<typeof projectRecord>

export function getGoalProgress(view: McpView, { goal_id, window = 'active' }: McpParams['goal_progress']) {
  // The type does not bind what an assistant sends, so the value is checked here.
  if (window !== 'active' && window !== 'all') {
    refuse('validation', `window must be 'active' or 'all', got ${JSON.stringify(window)}`)
  }
  const isWanted = (plan: Goal | Project) =>
    view.isVisibleForUser(plan) && (window === 'all' || plan.status === 'active')
  // The window holds for a goal asked for by id as well: a goal that is not active is found only
  // with 'all', and otherwise refused as not found.
  const goals = view.goals.filter(goal => isWanted(goal) && (goal_id === undefined || goal.id === goal_id))
  if (goal_id !== undefined && goals.length === 0) refuse('not_found', `No goal with id ${JSON.stringify(goal_id)}`)

  const counted = countedTasks(view)
  // Whether a project stands alone is judged below by `view.goals`, not by the narrowed `goals`,
  // so that one whose goal the window leaves out is not passed off as standalone. When a single
  // goal is asked for, that list stays empty.
  const projects = view.projects.filter(isWanted)
  const recordsOf = (some: Project[]) => some.map(project => projectRecord(project, view, counted))
  return {
    goals: goals.map(goal => ({
      ...goalRecord(goal, view, counted),
      projects: recordsOf(projects.filter(project => project.goalId === goal.id)),
    })),
    standalone_projects:
      goal_id === undefined ? recordsOf(projects.filter(project => goalIdOf(project, view.goals) === null)) : [],
  }
}
