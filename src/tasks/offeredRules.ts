import { weekdayOfDate } from '../lib/civilDate'
import { isNewRule, type Repetition } from './ruleChanges'

/** The rules that a picker offers for a date. */
export function offeredRules(date: string) {
  const day = weekdayOfDate(date) ?? 0
  const monthDay = Number(date.slice(8))
  return {
    daily: { type: 'daily' },
    partOfWeek: { type: 'weekly', daysOfWeek: day === 0 || day === 6 ? [0, 6] : [1, 2, 3, 4, 5] },
    weekly: { type: 'weekly', daysOfWeek: [day] },
    biweekly: { type: 'biweekly', daysOfWeek: [day] },
    monthlyOnDate: { type: 'monthly', monthDay, monthWeekday: null },
    monthlyOnWeekday: { type: 'monthly', monthDay: null, monthWeekday: { week: Math.ceil(monthDay / 7), day } },
    yearly: { type: 'yearly' },
  } satisfies Record<string, Repetition>
}

/** The rule for a task that moves to another date: what a picker offers for the old one becomes the same for the new. */
export function ruleForDate(rule: Repetition, date: string, oldDate: string): Repetition {
  const { type, daysOfWeek, monthDay, monthWeekday, ...rest } = rule
  const place = Object.values(offeredRules(oldDate)).findIndex(offered => !isNewRule(offered, rule, false))
  const pattern = Object.values(offeredRules(date))[place]
  // The weekdays, or the weekend, are the same for every date.
  return pattern && (daysOfWeek ?? []).length < 2 ? { ...pattern, ...rest } : rule
}
