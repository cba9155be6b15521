/*
 * Changes the rule or the end of small series and mostly compares the dates that then show in
 * March 2026, so that the old rule's past, the new rule and skipped days are checked together.
 * `today` is fixed, because a new rule holds from that day at the earliest.
 */
import { describe, expect, it } from 'vitest'
import type { RecurrenceRule, RecurringTask } from './records'
import { expandRecurrence } from './recurrence'
import { changeEnd, changeRule, endedBefore, firstDateOf, type Repetition, ruleSeenFrom } from './ruleChanges'

const today = '2026-03-11' // a Wednesday

const series = (recurrence: RecurrenceRule, more: Partial<RecurringTask> = {}): RecurringTask => ({
  id: 'series',
  title: 'Swim',
  recurrence,
  ...more,
})
/** Its dates in March, as days of the month. */
const march = (template: RecurringTask | null) =>
  template && expandRecurrence(template, '2026-03-01', '2026-03-31').map(date => Number(date.slice(8)))

/**
 * In March this names 4, 11, 18 and 25.
 */
const wednesdays: RecurrenceRule = { type: 'weekly', startDate: '2026-02-04', daysOfWeek: [3] }

describe('a new rule', () => {
  // Each row has the chosen rule, the date on which it was chosen, the date chosen with it, and
  // the days of March. In "not before today" the old rule ends on the 10th, which keeps the 4th;
  // the first Thursday found is the 5th, already past, so the new rule starts on the 12th.
  it.each<[string, Repetition, string, string, number[]]>([
    [
      'daily from a day to come',
      { type: 'daily' },
      '2026-03-25',
      '2026-03-25',
      [4, 11, 18, 25, 26, 27, 28, 29, 30, 31],
    ],
    ['not before today', { type: 'weekly', daysOfWeek: [4] }, '2026-03-04', '2026-03-04', [4, 12, 19, 26]],
    ['on another day', { type: 'weekly', daysOfWeek: [5] }, '2026-03-18', '2026-03-20', [4, 11, 20, 27]],
    ['in another rhythm', { type: 'biweekly', daysOfWeek: [3] }, '2026-03-04', '2026-03-04', [4, 18]],
    ['with a count of its own', { type: 'daily', maxOccurrences: 2 }, '2026-03-18', '2026-03-18', [4, 11, 18, 19]],
    ['on the same weekday, moved', { type: 'weekly', daysOfWeek: [3] }, '2026-03-11', '2026-03-25', [4, 25]],
    ['once a year', { type: 'yearly' }, '2026-03-04', '2026-03-04', [4]],
  ])('holds %s', (_, chosen, date, newDate, dates) => {
    expect(march(changeRule(series(wednesdays), chosen, { date, newDate, today }))).toEqual(dates)
  })

  it('takes the place of one that was chosen a moment before, and of one that was to come', () => {
    const daily = changeRule(series(wednesdays), { type: 'daily' }, { date: '2026-03-25', today })
    const fridays = changeRule(daily, { type: 'weekly', daysOfWeek: [5] }, { date: '2026-03-25', today })
    expect(march(fridays)).toEqual([4, 11, 18, 27])
    // The Wednesdays now end on the 17th. The Fridays start on the 27th, after that end, and are
    // dropped, which leaves one earlier rule.
    const earlier = changeRule(fridays, { type: 'weekly', daysOfWeek: [1] }, { date: '2026-03-18', today })
    expect(march(earlier)).toEqual([4, 11, 23, 30])
    expect(earlier.earlierRules).toHaveLength(1)
  })

  it('leaves a series that began today without a past', () => {
    const begun = series({ type: 'daily', startDate: today })
    expect(changeRule(begun, { type: 'yearly' }, { date: today, today })).toEqual(
      series({ type: 'yearly', startDate: today }),
    )
  })
})

it('counts the times after which a series ends from the day on which they were chosen', () => {
  const pills = series({ type: 'daily', startDate: '2026-01-01' }, { exceptions: { '2026-01-05': { deleted: true } } })
  const ended = changeEnd(pills, { maxOccurrences: 10 }, today)
  // 1 January to 10 March are 31 + 28 + 10 = 69 days, the deleted one included. The 79th is 20
  // March, from where one is left.
  expect(ended.recurrence.maxOccurrences).toBe(69 + 10)
  expect(march(ended)?.at(-1)).toBe(20)
  expect(ruleSeenFrom(today, ended.recurrence).maxOccurrences).toBe(10)
  expect(ruleSeenFrom('2026-03-20', ended.recurrence).maxOccurrences).toBe(1)
  // Seen from that date the end is unchanged, so the very same object comes back.
  expect(changeEnd(ended, ruleSeenFrom('2026-03-20', ended.recurrence), '2026-03-20')).toBe(ended)
  expect(changeEnd(ended, {}, today)).toEqual(pills)
})

describe('a series that ends before one of its days', () => {
  it('keeps what was before, and all that was done', () => {
    const swim = series(wednesdays, { completedDates: ['2026-03-25', '2026-03-04'] })
    // The 25th was done, so the series ends there, and the 11th and 18th are marked as skipped.
    expect(march(endedBefore(swim, '2026-03-11'))).toEqual([4, 25])
    // The chosen day itself goes, even though it was done.
    expect(march(endedBefore(swim, '2026-03-25'))).toEqual([4, 11, 18])
  })

  it('is nothing without earlier days', () => {
    expect(endedBefore(series(wednesdays), '2026-02-04')).toBeNull()
    // The only day before the 11th is deleted, so nothing is left to show.
    const deleted = series(wednesdays, { exceptions: { '2026-02-04': { deleted: true } } })
    expect(endedBefore(deleted, '2026-02-11')).toBeNull()
  })
})

// A biweekly rule looks for its first day as a weekly one; in two-week steps from Wednesday the
// 11th, Tuesday the 17th would be passed over for the 24th. The search ignores the end, so 5 April
// is found despite an end on 20 March.
it.each<[Repetition, string]>([
  [{ type: 'biweekly', daysOfWeek: [2] }, '2026-03-17'],
  [{ type: 'biweekly', daysOfWeek: [2, 4] }, '2026-03-12'],
  [{ type: 'weekly' }, today],
  [{ type: 'monthly', monthDay: 5, monthWeekday: null, endDate: '2026-03-20' }, '2026-04-05'],
  [{ type: 'yearly' }, today],
])('%o begins on %s', (rule, date) => {
  expect(firstDateOf(rule, today)).toBe(date)
})
