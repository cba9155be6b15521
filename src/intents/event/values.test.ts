/*
 * Checks how the values of events are taken apart and put together: tags in titles, due values in
 * both directions, and priorities. The offsets expected for local times are fixed, so those cases
 * hold only in a zone that has them.
 */
import { expect, it } from 'vitest'
import { dueToSchedule, intentDueOf, normaliseIntentPriority, parseIntentDue, splitTitleTags } from './values'

// In the first case "#Home" and "#home" become one tag, and the empty entry after the last comma
// falls away.
it.each([
  [{ title: 'Buy milk #Home', tags: '#home, Errands,' }, 'Buy milk', ['home', 'errands']],
  [{ title: 'Call #work/home  at 5' }, 'Call at 5', ['work/home']],
  [{ title: 'Read https://a.org/#top' }, 'Read https://a.org/#top', []],
])('divides %o', (given, title, tags) => {
  expect(splitTitleTags(given)).toEqual({ title, tags })
})

// Null marks a value that must be refused. The last two have a valid date of their own, but in UTC
// they fall on 1 January 10000 and on 31 December of the year 0.
it.each([
  [undefined, {}],
  ['2026-03-12', { due: '2026-03-12', all_day: true }],
  ['2026-03-12T17:00:00+0100', { due: '2026-03-12T17:00:00+0100', all_day: false }],
  ['2026-02-30', null],
  ['2026-02-30T17:00:00Z', null],
  ['2026-03-12T25:00:00Z', null],
  // There, the next year has come.
  ['9999-12-31T23:59:59-12:00', null],
  ['0001-01-01T00:00:00+14:00', null],
])('reads the due value %s', (due, read) => {
  if (read) expect(parseIntentDue(due)).toEqual(read)
  else expect(() => parseIntentDue(due)).toThrow(`invalid due: ${due}`)
})

// In a zone with summer time: one hour east of UTC in March, two in July.
it.each([
  ['2026-03-12T17:00:00+01:00', '2026-03-12', '17:00'],
  ['2026-07-12T17:00:00+02:00', '2026-07-12', '17:00'],
])('writes and reads %s by the clock of its own day', (due, date, startTime) => {
  expect(intentDueOf({ date, startTime })).toBe(due)
  // Turns "+01:00" into "+0100", so that the offset without a colon is read too.
  expect(dueToSchedule(due.replace(/:00$/, '00'), false)).toEqual({ date, startTime, isAllDay: false })
  expect(intentDueOf({ date, startTime, isAllDay: true })).toBe(date)
  // All-day wins over the time in the text, and the date is taken as written.
  expect(dueToSchedule(due, true)).toEqual({ date, startTime: null, isAllDay: true })
})

it('has no due value for a task without a date', () => expect(intentDueOf({ date: null })).toBeUndefined())

it('reads priorities', () => {
  expect([undefined, 2, 'None', 'low', 'MEDIUM', 'high'].map(normaliseIntentPriority)).toEqual([
    undefined,
    2,
    0,
    1,
    2,
    3,
  ])
  expect(() => normaliseIntentPriority(1.5)).toThrow('invalid priority: 1.5')
})
