import { goalProgress, type Project, projectProgress } from '../goals'
import { timeToMinutes, toDateKey } from '../lib/civilDate'
import { indexBy, listFilter } from '../lib/longLists'
import { type Task, uncompleted } from '../tasks'
import type { PlanMeta } from './calmRecords'

// What the pages list. Indexes are made once per change of a list, since the calendar asks for 42 days at a time.

type Index<T> = Pick<ReadonlyMap<string, T[]>, 'get'>

// Tasks

const working = listFilter((task: Task) => !task.isExample && !task.imported && !task.archived)

/** The tasks that the calm layout plans with: of the day lists, then of the inbox. */
export const workingTasks = (tasks: Task[], unscheduledTasks: Task[]): Task[] =>
  working(tasks).concat(working(unscheduledTasks))

export const inboxList = (unscheduledTasks: Task[]): Task[] => working(unscheduledTasks)

/** The number on the inbox button; samples count. */
export const openInboxCount = (unscheduledTasks: Task[]): number =>
  unscheduledTasks.filter(task => !task.completed && !task.archived).length

export const indexDeadlines = (unscheduledTasks: Task[]): Index<Task> =>
  indexBy(unscheduledTasks, task => (task.archived ? null : task.deadline))

/** "HH:MM"; empty for a task of the whole day. */
export const startTimeOf = (task: Task) => (!task.isAllDay && task.startTime) || ''

/** A day's scheduled tasks and occurrences, those with an hour first, and what of the inbox is due on it. */
export function dayList(scheduled: Task[], deadlines: Index<Task>, date: string): Task[] {
  const own = scheduled.filter(task => !task.isExample && !task.imported)
  const timed = own.filter(startTimeOf).sort((a, b) => timeToMinutes(a.startTime) - timeToMinutes(b.startTime))
  return [...timed, ...own.filter(task => !startTimeOf(task)), ...(deadlines.get(date) ?? [])]
}

export function overdueList(tasks: Task[], today: string): Task[] {
  return uncompleted(tasks).filter(task => {
    const due = task.date || task.deadline
    return due && due < today
  })
}

// Plans: yearly goals and monthly projects

interface Plan {
  id: string
  status: string
  targetDate?: string
  createdAt?: string
}

export type PlanKind = 'year' | 'month'
export type PlanState = 'pending' | 'active' | 'completed'

export function planState(plan: Plan, planMeta: PlanMeta): PlanState {
  if (plan.status === 'completed') return 'completed'
  return planMeta[plan.id]?.started ? 'active' : 'pending'
}

/** A plan without a target date belongs to the local day on which it was made. */
const dateOfPlan = ({ targetDate, createdAt }: Plan) => targetDate || (createdAt ? toDateKey(new Date(createdAt)) : '')

/** The plans of a year, "YYYY", or a month, "YYYY-MM". */
export const plansOfPeriod = <T extends Plan>(plans: T[], period: string): T[] =>
  plans.filter(plan => plan.status !== 'archived' && dateOfPlan(plan).startsWith(period))

/** Whole percent; `tasksByProject` holds the working tasks. */
export function planProgress(plan: Plan, kind: PlanKind, projects: Project[], tasksByProject: Index<Task>): number {
  if (plan.status === 'completed') return 100
  const tasksOf = (projectId: string) => tasksByProject.get(projectId) ?? []
  const progress =
    kind === 'month'
      ? projectProgress(plan.id, tasksOf(plan.id))
      : goalProgress(
          plan.id,
          projects,
          projects.filter(project => project.goalId === plan.id).flatMap(project => tasksOf(project.id)),
        )
  return Math.round(100 * (progress ?? 0))
}
