/*
 * Checks the pure functions with which the pickers compare and change a rule of repetition. The
 * two sample rules differ in what has to survive a change: one has weekdays with a start and an
 * end date, the other a day of the month with a count. The cases follow what is kept, dropped or
 * filled in when a preset, an end, a weekday or an interval is chosen.
 */
import { expect, it } from 'vitest'
import type { Repetition } from '../tasks'
import {
  patternOf,
  readOccurrences,
  sameRule,
  toggleWeekday,
  withEnd,
  withInterval,
  withPreset,
} from './recurrenceRules'

/**
 * Weekday 3, counted from Sunday as 0. It stands in as the day of the task where a rule names no
 * weekday and no start date.
 */
const wednesday = '2026-03-11'
const tueThu: Repetition = { type: 'biweekly', daysOfWeek: [2, 4], startDate: '2026-03-01', endDate: '2026-06-30' }
const monthly: Repetition = { type: 'monthly', monthDay: 11, monthWeekday: null, maxOccurrences: 5 }

it('knows a chosen preset whatever the order of its fields, but not with an end', () => {
  const second: Repetition = { type: 'monthly', monthDay: null, monthWeekday: { week: 2, day: 3 } }
  const stored: Repetition = { startDate: '2026-03-01', monthWeekday: { day: 3, week: 2 }, type: 'monthly' }
  // The start date alone makes the two differ; patternOf takes it off, and then the order of the
  // fields has no effect.
  expect(sameRule(second, stored)).toBe(false)
  expect(sameRule(second, patternOf(stored))).toBe(true)
  expect(sameRule({ type: 'weekly', daysOfWeek: [0, 6] }, { type: 'weekly', daysOfWeek: [6, 0] })).toBe(true)
  expect(sameRule({ type: 'daily' }, { type: 'daily', endDate: '2026-04-01' })).toBe(false)
  expect(sameRule(null, undefined)).toBe(true)
  expect(sameRule(null, { type: 'daily' })).toBe(false)
})

it('keeps the end when another preset is chosen, and has one end at the most', () => {
  // Just the end crosses over from the old rule: the count of 5 stays, while monthDay and
  // monthWeekday go.
  expect(withPreset({ type: 'daily' }, monthly)).toEqual({ type: 'daily', maxOccurrences: 5 })
  expect(withPreset(null, monthly)).toBeNull()
  // Both kinds of end are removed before the new one is spread in, so the end date can't linger
  // beside the count.
  expect(withEnd(tueThu, { maxOccurrences: 10 })).toEqual({
    type: 'biweekly',
    daysOfWeek: [2, 4],
    startDate: '2026-03-01',
    maxOccurrences: 10,
  })
  expect(withEnd(monthly, {})).toEqual({ type: 'monthly', monthDay: 11, monthWeekday: null })
})

it.each<[string, Repetition | null, number, Partial<Repetition> | null]>([
  ['adds a day', tueThu, 1, { ...tueThu, daysOfWeek: [1, 2, 4] }],
  ['takes a day away', tueThu, 4, { ...tueThu, daysOfWeek: [2] }],
  ['leaves the last day', { type: 'weekly', daysOfWeek: [3] }, 3, { type: 'weekly', daysOfWeek: [3] }],
  ['counts the day of a rule that names none', { type: 'weekly' }, 5, { type: 'weekly', daysOfWeek: [3, 5] }],
  ['turns a monthly rule into a weekly one', monthly, 0, { type: 'weekly', daysOfWeek: [0], maxOccurrences: 5 }],
  ['begins a rule', null, 6, { type: 'weekly', daysOfWeek: [6] }],
])('%s when a weekday is pressed', (_, rule, weekday, expected) => {
  // Without weekdays, the rule's start date or else this Wednesday counts as pressed, which is how
  // pressing 5 on a bare weekly rule gives [3, 5]. A monthly rule has nothing pressed, so its list
  // begins with the new day.
  expect(toggleWeekday(rule, weekday, wednesday)).toEqual(expected)
})

it('changes the interval and keeps the days', () => {
  expect(withInterval(tueThu, 'weekly', wednesday)).toEqual({ ...tueThu, type: 'weekly' })
  // A monthly rule has no pressed days to keep, so the weekday of the base date, 3, is filled in.
  expect(withInterval(monthly, 'biweekly', wednesday)).toEqual({ type: 'biweekly', daysOfWeek: [3], maxOccurrences: 5 })
})

it.each([
  ['5', 5],
  ['12 times', 12],
  ['999', 999],
  ['', null],
  ['0', null],
  ['1000', null],
])('reads "%s" as the count %s', (text, count) => {
  expect(readOccurrences(text)).toBe(count)
})
