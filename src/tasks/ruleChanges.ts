import { addDays } from '../lib/civilDate'
import type { RecurrenceRule, RecurringTask } from './records'
import { completedDatesOf, datesBefore, expandRecurrence, isOn, lastOccurrenceDate } from './recurrence'

// What becomes of a series when another rule or another end is chosen on one of its dates.

/** A rule as it is chosen, before it has the day on which it starts. */
export type Repetition = Omit<RecurrenceRule, 'startDate'> & { startDate?: string }
export type SeriesEnd = Pick<RecurrenceRule, 'endDate' | 'maxOccurrences'>

const patternOf = ({ type, daysOfWeek, monthDay, monthWeekday }: Repetition) =>
  JSON.stringify([type, daysOfWeek?.toSorted() ?? [], monthDay ?? null, monthWeekday ?? null])

const earlier = (one: string, other: string) => (one < other ? one : other)
const later = (one: string, other: string) => (one > other ? one : other)

/** The rule as one of its dates shows it: "after 10 times" means ten from there on. What is stored counts from the start. */
export function ruleSeenFrom(date: string, rule: RecurrenceRule): RecurrenceRule {
  const { maxOccurrences } = rule
  return maxOccurrences ? { ...rule, maxOccurrences: Math.max(1, maxOccurrences - datesBefore(rule, date)) } : rule
}

/** The series with an end that was chosen on one of its dates. Without either kind of end it goes on forever. */
export function changeEnd(template: RecurringTask, { endDate, maxOccurrences }: SeriesEnd, date: string) {
  const shown = ruleSeenFrom(date, template.recurrence)
  if (shown.endDate === endDate && shown.maxOccurrences === maxOccurrences) return template
  const { endDate: _, maxOccurrences: __, ...rule } = template.recurrence
  const count = maxOccurrences && datesBefore(template.recurrence, date) + maxOccurrences
  return { ...template, recurrence: { ...rule, ...(endDate && { endDate }), ...(count && { maxOccurrences: count }) } }
}

/** The first date that a chosen rule names from one on, which every other week counts from, but none before today. */
export function firstDateOf(chosen: Repetition, date: string, today = date): string {
  const { endDate, maxOccurrences, ...endless } = chosen
  const find = (rule: RecurrenceRule, from: string) =>
    expandRecurrence({ recurrence: rule }, from, addDays(from, 400), 1)[0] ?? from
  const first = find({ ...endless, startDate: date, type: chosen.type === 'biweekly' ? 'weekly' : chosen.type }, date)
  return first < today ? find({ ...endless, startDate: first }, today) : first
}

/** Another end alone is no new rule. One that was chosen together with another date always is. */
export const isNewRule = (rule: Repetition, chosen: Repetition, isMoved: boolean): boolean =>
  patternOf(chosen) !== patternOf(rule) || (isMoved && !chosen.startDate)

interface RuleChange {
  /** The date of the series on which the rule was chosen, and the one that was chosen with it. */
  date: string
  newDate?: string
  today: string
}

/**
 * The series with a rule that was chosen on one of its dates. It holds from there on, but never from before today; until
 * then the series keeps the rules that it had.
 */
export function changeRule(
  template: RecurringTask,
  chosen: Repetition,
  { date, newDate = date, today }: RuleChange,
): RecurringTask {
  const { recurrence: rule, earlierRules } = template
  if (!isNewRule(rule, chosen, newDate !== date)) return changeEnd(template, chosen, date)
  const until = addDays(later(date, today), -1)
  const held = [...(earlierRules ?? []), rule]
    .map(other => ({ ...other, endDate: earlier(other.endDate ?? until, until) }))
    .filter(other => other.startDate <= other.endDate)
  return {
    ...template,
    recurrence: { ...chosen, startDate: firstDateOf(chosen, newDate, today) },
    ...((held.length > 0 || earlierRules) && { earlierRules: held }),
  }
}

/**
 * The series without one of its dates and those that follow. What was done then stays, so that a longer series may end
 * later. Null when no date is left.
 */
export function endedBefore(template: RecurringTask, date: string): RecurringTask | null {
  const done = completedDatesOf(template)
  const following = [...done].filter(day => day > date && isOn(template, day))
  const endDate = following.reduce(later, addDays(date, -1))
  const dropped = expandRecurrence(template, date, later(date, endDate)).filter(day => day === date || !done.has(day))
  const exceptions = { ...template.exceptions }
  for (const day of dropped) exceptions[day] = { ...exceptions[day], skipped: true }
  const ended = { ...template, exceptions, recurrence: { ...template.recurrence, endDate } }
  return lastOccurrenceDate(ended, endDate) ? ended : null
}
