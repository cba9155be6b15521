/*
 * Checks which words and RFC 5545 rules become a recurrence rule of the planner, and that others
 * are turned down instead of being approximated.
 */
import { expect, it } from 'vitest'
import { recurringToRrule, rruleToRecurrence } from './repetition'

/**
 * The yearly case depends on this date: BYMONTH=3 and BYMONTHDAY=12 pass only because they name
 * the start itself.
 */
const startDate = '2026-03-12'
const workdays = [1, 2, 3, 4, 5]

// An UNTIL with a time in UTC becomes a day: 22:00 on 1 September gives the 2nd only in a zone at
// least two hours ahead.
it.each([
  ['daily', { type: 'daily' }],
  ['Weekdays', { type: 'weekly', daysOfWeek: workdays }],
  ['monthly', { type: 'monthly' }],
  ['FREQ=DAILY;BYDAY=MO,TU,WE,TH,FR', { type: 'weekly', daysOfWeek: workdays }],
  ['FREQ=WEEKLY;INTERVAL=2;BYDAY=TH;WKST=MO', { type: 'biweekly', daysOfWeek: [4] }],
  ['FREQ=WEEKLY;COUNT=5', { type: 'weekly', maxOccurrences: 5 }],
  [
    'FREQ=MONTHLY;BYDAY=2TU;UNTIL=20260901',
    { type: 'monthly', monthWeekday: { week: 2, day: 2 }, endDate: '2026-09-01' },
  ],
  ['FREQ=DAILY;UNTIL=20260901T220000Z', { type: 'daily', endDate: '2026-09-02' }],
  ['FREQ=MONTHLY;BYMONTHDAY=-1', { type: 'monthly', monthDay: 31 }],
  ['FREQ=YEARLY;BYMONTH=3;BYMONTHDAY=12', { type: 'yearly' }],
])('takes over %s', (recurring, rule) => {
  expect(rruleToRecurrence(recurringToRrule(recurring) ?? '', startDate)).toEqual({ ...rule, startDate })
})

// Each fails at its own check: "WEEKLY 3" has no type, BYSETPOS is not an understood part, June is
// not the month of the start, and a COUNT must be at least 1.
it.each([
  'FREQ=WEEKLY;INTERVAL=3',
  'FREQ=HOURLY',
  'FREQ=MONTHLY;BYDAY=-1FR',
  'FREQ=MONTHLY;BYMONTHDAY=1,15',
  'FREQ=MONTHLY;BYDAY=MO,TU;BYSETPOS=1',
  'FREQ=YEARLY;BYMONTH=6',
  'FREQ=DAILY;UNTIL=soon',
  'FREQ=DAILY;COUNT=0',
])('does not pretend to know %s', rrule => {
  expect(rruleToRecurrence(rrule, startDate)).toBeNull()
})

it('refuses other words', () => expect(() => recurringToRrule('often')).toThrow('Invalid recurring value: often'))
