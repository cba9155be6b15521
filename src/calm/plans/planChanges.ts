import { type Goal, type Project, withPatch } from '../../goals'
import { daysInMonth, yearMonthOf } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import { type PeriodNotes, type PlanMeta, shellCategories } from '../calmRecords'
import type { PlanKind } from '../dayLists'

// How yearly goals and monthly plans are made and marked, and the look back on a period.

/** What the plan form holds; `goalId` is empty for a plan of its own. */
export interface PlanFormValues {
  title: string
  description: string
  targetDate: string
  category: string
  priority: number
  goalId?: string
}

/** "YYYY" or "YYYY-MM". */
export const periodOf = (kind: PlanKind, date: string) => date.slice(0, kind === 'year' ? 4 : 7)

/** The last day of the selected date's year or month. */
export function lastDayOfPeriod(kind: PlanKind, selectedDay: string): string {
  if (kind === 'year') return `${selectedDay.slice(0, 4)}-12-31`
  const { year, month } = yearMonthOf(selectedDay)
  return `${selectedDay.slice(0, 7)}-${daysInMonth(year, month)}`
}

/** From the selected date's year or month to that of a plan, in months. */
export function monthsToPlan(kind: PlanKind, selectedDay: string, targetDate: string): number {
  const [from, to] = [yearMonthOf(selectedDay), yearMonthOf(targetDate)]
  return (to.year - from.year) * 12 + (kind === 'year' ? 0 : to.month - from.month)
}

/** What `addGoal` or `addProject` makes the plan of. */
export const planFields = ({ title, description, targetDate, goalId }: PlanFormValues) =>
  ({
    title: title.trim(),
    description: description.trim(),
    targetDate,
    ...(goalId && { goalId }),
  }) satisfies Partial<Goal & Project>

export const withNewPlan = (
  planMeta: PlanMeta,
  id: string,
  { category, priority }: PlanFormValues,
  now: Date,
): PlanMeta => ({ ...planMeta, [id]: { category, priority, started: false, updatedAt: now.toISOString() } })

export const withStartedPlan = (planMeta: PlanMeta, id: string, now: Date, started = true): PlanMeta => ({
  ...planMeta,
  [id]: { ...planMeta[id], started, updatedAt: stampAfter(now, planMeta[id]?.updatedAt) },
})

/** The ids of the monthly plans that would leave with an archived goal. */
export const openPlansOf = (goalId: string, projects: Project[]): string[] =>
  projects.filter(plan => plan.goalId === goalId && plan.status !== 'archived').map(({ id }) => id)

/**
 * In the classic layout, the plans of an archived goal would appear nowhere: they go on alone. When undo brings the goal back,
 * so do those that are still alone.
 */
export function withPlansFreed(projects: Project[], ids: string[], goalId: string, isFree: boolean, now: Date) {
  const [from, to] = isFree ? [goalId, undefined] : [undefined, goalId]
  return projects
    .filter(plan => ids.includes(plan.id) && plan.goalId === from)
    .reduce((list, plan) => withPatch(list, plan.id, { goalId: to }, now), projects)
}

/** The category of a plan; those of other programs have none. */
export const categoryOf = (planMeta: PlanMeta, id: string) =>
  shellCategories.find(category => category.id === planMeta[id]?.category) ?? shellCategories[5]

export const withPeriodNote = (notes: PeriodNotes, period: string, text: string, now: Date): PeriodNotes => ({
  ...notes,
  [period]: { text, updatedAt: stampAfter(now, notes[period]?.updatedAt) },
})

/** The figures go below what was already written. */
export const withReview = (text: string, review: string) => (text ? `${text}\n\n${review}` : review)
