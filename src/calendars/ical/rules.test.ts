/*
 * Checks which days `readRule` and `daysOfRule` give for a rule and a start. Random rules are
 * compared with what the rrule library finds for the same text. The generators therefore keep to
 * rules that both sides read alike, and fixed cases cover what is read otherwise here, along with
 * the edges of UNTIL, INTERVAL and week numbers.
 */
import fc from 'fast-check'
import { RRule } from 'rrule'
import { expect, test } from 'vitest'
import { dateOfDayNumber, dayNumber } from '../../lib/civilDate'
import { readProperty } from './properties'
import { daysOfRule, readRule } from './rules'
import { type IcsTime, readTime } from './times'

/**
 * The default range is the one that rrule is asked for below, so the two must change together. A
 * rule that can't be read gives no dates, just like one that fits no day.
 */
function dates(rule: string, start: string, from = '2024-01-01', to = '2026-12-31'): string[] {
  const read = readRule(rule, readTime(readProperty(`DTSTART:${start}`)) as IcsTime)
  return read ? [...daysOfRule(read, dayNumber(from), dayNumber(to))].map(dateOfDayNumber) : []
}

const weekday = fc.constantFrom('SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA')
/**
 * Never 0: places count from 1, or from -1 backwards, and the reader drops a 0.
 */
const place = (most: number) => fc.oneof(fc.integer({ min: 1, max: most }), fc.integer({ min: -most, max: -1 }))
const few = <T>(entry: fc.Arbitrary<T>, minLength = 1) => fc.uniqueArray(entry, { minLength, maxLength: 3 })
/**
 * Joined without a comma, as in "-2MO". Every month has at least four of each weekday, so up to 4
 * there is always such a day.
 */
const nthWeekday = fc.tuple(place(4), weekday).map(pair => pair.join(''))

const months = few(fc.integer({ min: 1, max: 12 }))
/** Later ones may never come, and rrule looks for them until the year 9999. */
const monthDays = few(place(28))
/**
 * At least two, because by month or year `withStart` takes a single plain weekday for the first
 * one only. Weekly rules may have one, as there it means each.
 */
const weekdays = few(weekday, 2)
const nthWeekdays = few(nthWeekday)
const positions = fc.oneof(few(fc.integer({ min: 1, max: 3 })), few(fc.integer({ min: -3, max: -1 })))
/** By rrule, the second last of one day is that day. */
const end = fc.constantFrom(1, -1)
/** Beside one another as RFC 5545 allows, but for what is meant otherwise here: see the next test. */
const parts: Record<string, fc.Arbitrary<Record<string, unknown>>[]> = {
  DAILY: [fc.record({ BYMONTH: months, BYDAY: weekdays, BYMONTHDAY: monthDays }, { requiredKeys: [] })],
  WEEKLY: [fc.record({ BYMONTH: months, BYDAY: few(weekday) }, { requiredKeys: [] })],
  MONTHLY: [
    fc.record({ BYMONTH: months, BYMONTHDAY: monthDays, BYSETPOS: end }, { requiredKeys: ['BYMONTHDAY'] }),
    fc.record({ BYDAY: weekdays, BYMONTHDAY: few(place(31)), BYSETPOS: end }, { requiredKeys: ['BYDAY'] }),
    fc.record({ BYMONTH: months, BYDAY: nthWeekdays }, { requiredKeys: ['BYDAY'] }),
  ],
  YEARLY: [
    fc.record({ BYMONTH: months, BYMONTHDAY: monthDays, BYSETPOS: end }, { requiredKeys: ['BYMONTHDAY'] }),
    fc.record({ BYMONTH: months, BYDAY: weekdays, BYSETPOS: positions }, { requiredKeys: ['BYDAY'] }),
    fc.record({ BYMONTH: months, BYDAY: nthWeekdays }),
    fc.record({ BYYEARDAY: few(place(365)), BYDAY: weekdays }, { requiredKeys: ['BYYEARDAY'] }),
    // Of weeks that lie in two years, rrule forgets days.
    fc.record({ BYWEEKNO: few(fc.integer({ min: 2, max: 51 })), BYDAY: few(weekday) }),
    fc.constant({}),
  ],
}
const frequency = fc.constantFrom(...Object.keys(parts))
/**
 * The frequency is drawn first, since it decides which parts may stand beside it. The common parts
 * other than FREQ may be missing. Lists turn into text with commas, which gives rules such as
 * "FREQ=WEEKLY;INTERVAL=2;BYDAY=MO,FR".
 */
const randomRule = frequency.chain(name =>
  fc
    .record(
      {
        FREQ: fc.constant(name),
        INTERVAL: fc.integer({ min: 1, max: 5 }),
        COUNT: fc.integer({ min: 1, max: 60 }),
        WKST: weekday,
        more: fc.oneof(...(parts[name] ?? [])),
      },
      { requiredKeys: ['FREQ', 'more'] },
    )
    .map(({ more, ...common }) =>
      Object.entries({ ...common, ...more })
        .map(([key, value]) => `${key}=${value}`)
        .join(';'),
    ),
)

test('a rule names the same days as by rrule', { timeout: 120_000 }, () => {
  // Starts lie up to five years before the range, so that rules without a count skip periods, and
  // those with one use up days that are not yielded.
  const firstDay = fc.integer({ min: dayNumber('2019-01-01'), max: dayNumber('2024-12-31') }).map(dateOfDayNumber)
  fc.assert(
    fc.property(randomRule, firstDay, (rule, first) => {
      // A yearly event of 29 February has no other day, and a monthly one is on the last day of shorter months.
      const start = `${first.slice(0, 8)}${first.slice(8) > '28' ? '28' : first.slice(8)}`.replaceAll('-', '')
      const theirs = RRule.fromString(`DTSTART:${start}T000000Z\nRRULE:${rule}`)
      // With both ends included, as in `daysOfRule`.
      const between = theirs.between(new Date('2024-01-01'), new Date('2026-12-31'), true)
      expect(dates(rule, start)).toEqual(between.map(day => day.toISOString().slice(0, 10)))
    }),
    { numRuns: 2000 },
  )
})

// UNTIL at 08:59:59 is minute 539, before the start at 540, so the 3rd is taken off; midnight is
// minute 0 and takes off nothing. With the huge interval the second period has no valid date, its
// comparison with the last day is false, and the walk ends. Monday 30 December 2024 is found while
// walking 2024, though its week is the first of 2025.
test.each([
  [
    'the 31st is the last day of shorter months',
    'MONTHLY;BYMONTHDAY=31',
    '20240131',
    '2024-01-31 2024-02-29 2024-03-31',
  ],
  ['the day of the start as well', 'MONTHLY', '20240130', '2024-01-30 2024-02-29 2024-03-30'],
  ['one weekday alone is the first', 'MONTHLY;BYDAY=MO', '20240101', '2024-01-01 2024-02-05 2024-03-04'],
  ['which Outlook names otherwise', 'MONTHLY;BYDAY=TU;BYSETPOS=2', '20240109', '2024-01-09 2024-02-13 2024-03-12'],
  ['no fifth Friday, no date', 'MONTHLY;BYDAY=5FR', '20240101', '2024-03-29 2024-05-31 2024-08-30'],
  ['29 February', 'YEARLY', '20160229', '2024-02-29'],
  [
    'a weekday of the year is one of the month of its start',
    'YEARLY;BYDAY=2SU',
    '20240512',
    '2024-05-12 2025-05-11 2026-05-10',
  ],
  ['beside a counted weekday, each one', 'MONTHLY;BYDAY=MO,3MO', '20240101', '2024-01-01 2024-01-08 2024-01-15'],
  ['an interval of 0 is 1', 'DAILY;INTERVAL=0;COUNT=2', '20240101', '2024-01-01 2024-01-02'],
  ['a whole day is the last', 'DAILY;UNTIL=20240102', '20240101T090000', '2024-01-01 2024-01-02'],
  ['the same, as midnight', 'DAILY;UNTIL=20240102T000000', '20240101T090000', '2024-01-01 2024-01-02'],
  ['a series that goes on otherwise', 'DAILY;UNTIL=20240103T085959Z', '20240101T090000Z', '2024-01-01 2024-01-02'],
  ['a year that nobody reaches', 'YEARLY;INTERVAL=99999999999999999999', '20240101', '2024-01-01'],
  ['days that there are not', 'YEARLY;BYMONTH=13,2;BYMONTHDAY=30', '20240101', ''],
  [
    'a first week that begins in the old year',
    'YEARLY;BYWEEKNO=1;BYDAY=MO',
    '20240101',
    '2024-01-01 2024-12-30 2025-12-29',
  ],
  ['hours', 'HOURLY', '20240101', ''],
])('%s', (_, rule, start, first) => {
  // Three dates at most, as many of these rules go on to the end of the range.
  expect(dates(`FREQ=${rule}`, start).slice(0, 3).join(' ')).toBe(first)
})

test('a series in the evening ends on the day that its owner sees', () => {
  const start = readTime(readProperty('DTSTART;TZID=America/New_York:20240501T200000')) as IcsTime
  // 03:59 UTC on the 3rd is 23:59 on the 2nd in New York. That is after 20:00, so no further day
  // is taken off.
  expect(readRule('FREQ=DAILY;UNTIL=20240503T035959Z', start)?.last).toBe(dayNumber('2024-05-02'))
})
