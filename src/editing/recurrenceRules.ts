import { weekdayOfDate } from '../lib/civilDate'
import type { Repetition } from '../tasks'

// How the pickers change a rule of repetition.

export type RecurrenceEnd = Pick<Repetition, 'endDate' | 'maxOccurrences'>

const isWeekly = (rule: Repetition | null | undefined): rule is Repetition =>
  rule?.type === 'weekly' || rule?.type === 'biweekly'

const plainFields = ['type', 'startDate', 'endDate', 'maxOccurrences', 'monthDay'] as const

/** Field by field; a field that is null counts as absent. */
export function sameRule(one: Repetition | null | undefined, other: Repetition | null | undefined): boolean {
  if (!one || !other) return !one && !other
  return (
    plainFields.every(field => (one[field] ?? null) === (other[field] ?? null)) &&
    one.monthWeekday?.week === other.monthWeekday?.week &&
    one.monthWeekday?.day === other.monthWeekday?.day &&
    String(one.daysOfWeek?.toSorted() ?? '') === String(other.daysOfWeek?.toSorted() ?? '')
  )
}

/** On which days a series falls, whenever it begins and ends. */
export function patternOf({ startDate, endDate, maxOccurrences, ...pattern }: Repetition): Repetition {
  return pattern
}

/** The rule with this end in place of its own; an empty end is none. */
export function withEnd<Rule extends Repetition>({ endDate, maxOccurrences, ...rule }: Rule, end: RecurrenceEnd) {
  return { ...rule, ...end }
}

/** A chosen preset with the end that was set already. */
export function withPreset(preset: Repetition | null, rule: Repetition | null | undefined): Repetition | null {
  if (!preset || !rule) return preset
  const { endDate, maxOccurrences } = rule
  return withEnd(preset, { ...(endDate && { endDate }), ...(maxOccurrences && { maxOccurrences }) })
}

/** The weekdays that a picker shows as pressed. `baseDate`: the day of the task. */
export function pressedWeekdays(rule: Repetition | null | undefined, baseDate: string): number[] {
  if (!isWeekly(rule)) return []
  return rule.daysOfWeek ?? [weekdayOfDate(rule.startDate ?? baseDate) ?? 0]
}

const weeklyOn = (
  rule: Repetition | null | undefined,
  type: 'weekly' | 'biweekly',
  daysOfWeek: number[],
): Repetition => {
  const { monthDay, monthWeekday, ...rest } = rule ?? {}
  return { ...rest, type, daysOfWeek }
}

/** The last weekday can't be taken away. */
export function toggleWeekday(rule: Repetition | null | undefined, weekday: number, baseDate: string) {
  const pressed = pressedWeekdays(rule, baseDate)
  const days = pressed.includes(weekday) ? pressed.filter(day => day !== weekday) : [...pressed, weekday].sort()
  return days.length ? weeklyOn(rule, rule?.type === 'biweekly' ? 'biweekly' : 'weekly', days) : rule
}

/** Every week, or every other. */
export function withInterval(
  rule: Repetition | null | undefined,
  type: 'weekly' | 'biweekly',
  baseDate: string,
): Repetition {
  const pressed = pressedWeekdays(rule, baseDate)
  return weeklyOn(rule, type, pressed.length ? pressed : [weekdayOfDate(baseDate) ?? 0])
}

export const mostOccurrences = 999

/** The count that a typed text begins with; null where it can't be one. */
export function readOccurrences(text: string): number | null {
  const count = Number.parseInt(text, 10)
  return count >= 1 && count <= mostOccurrences ? count : null
}
