import type { Goal, Project } from '../goals'
import { nextHyperZelvoSession } from '../routines'
import { isProjectStalled, type RecurringTask, type Task } from '../tasks'

// What needs a look first.

/** 0 for a completed goal, 1 for one that is late, 2 for the others. */
function goalUrgencyLevel({ status, targetDate }: Goal, today: string): 0 | 1 | 2 {
  if (status === 'completed') return 0
  return targetDate && targetDate < today ? 1 : 2
}

export const sortGoalsByUrgency = (goals: Goal[], today: string): Goal[] =>
  goals.toSorted(
    (a, b) =>
      goalUrgencyLevel(a, today) - goalUrgencyLevel(b, today) ||
      (a.targetDate || 'none').localeCompare(b.targetDate || 'none'),
  )

/** Where the space begins: the first goal that still can be reached in time. */
export const firstOpenGoalIndex = (ordered: Goal[], today: string): number =>
  Math.max(
    0,
    ordered.findIndex(goal => goalUrgencyLevel(goal, today) === 2),
  )

interface PlanTasks {
  tasks: Task[]
  recurringTasks: RecurringTask[]
}

/** A project with a session to come is not at a standstill. One is never called that without a goal, or against its will. */
export function isProjectStalledInGoal(project: Project, goal: Goal | undefined, lists: PlanTasks, now: Date): boolean {
  if (!goal || project.status === 'completed' || goal.hideStalled) return false
  if (nextHyperZelvoSession(project, now)) return false
  return isProjectStalled(project.id, lists.tasks, project, lists.recurringTasks, now)
}

export const goalHasStalledProject = (goal: Goal, projects: Project[], lists: PlanTasks, now: Date): boolean =>
  projects.some(project => project.goalId === goal.id && isProjectStalledInGoal(project, goal, lists, now))
