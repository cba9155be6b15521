/*
 * Feeds small calendar texts to the parser, mostly by way of `calendarItems`, and compares what
 * comes out. Each call of `event` builds one block, and `shown` cuts the resulting items down to
 * sorted strings of date, start, length and title. Covered are dates named one by one, versions of
 * an event, and places.
 */
import { expect, test } from 'vitest'
import { calendarItems } from '../calendarItems'
import { parseICS } from './parseICS'

const now = new Date('2026-03-10T12:00:00Z')

/**
 * An item without a summary is dropped, so each one gets it here.
 */
const event = (...lines: string[]) => ['BEGIN:VEVENT', 'SUMMARY:A', ...lines, 'END:VEVENT']
const shown = (...events: string[][]) =>
  calendarItems(['BEGIN:VCALENDAR', ...events.flat(), 'END:VCALENDAR'].join('\n'), { now })
    .items.map(({ date, startTime, duration, title }) => `${date.slice(5)} ${startTime} +${duration} ${title}`)
    .sort()

const nine = ['UID:a', 'DTSTART;TZID=Europe/Berlin:20260310T090000', 'DTEND;TZID=Europe/Berlin:20260310T093000']

test.each<[string, string[], string[]]>([
  [
    'and nothing else',
    ['RDATE;TZID=Europe/Berlin:20260312T090000,20260313T143000'],
    ['10 09:00', '12 09:00', '13 14:30'],
  ],
  [
    'in UTC, and as mere days',
    ['RDATE:20260312T080000Z', 'RDATE;VALUE=DATE:20260314'],
    ['10 09:00', '12 09:00', '14 09:00'],
  ],
  [
    'beside a rule, of which one day falls together, and two are called off',
    [
      'RRULE:FREQ=DAILY;COUNT=3',
      'RDATE;TZID=Europe/Berlin:20260311T090000,20260311T180000,20260315T090000',
      'EXDATE;TZID=Europe/Berlin:20260311T090000',
      'EXDATE:20260315',
    ],
    ['10 09:00', '11 18:00', '12 09:00'],
  ],
])('a series has the dates that are named one by one: %s', (_, lines, expected) => {
  // In the last case the rule already gives the 11th at 09:00, so that RDATE falls away and the
  // EXDATE takes the rule's day; 18:00 is another time and stays.
  expect(shown(event(...nine, ...lines))).toEqual(expected.map(start => `03-${start} +30 A`))
})

test('of several versions of an event the last one counts', () => {
  const at = (hour: string, ...lines: string[]) => event('UID:a', `DTSTART:20260310T${hour}0000`, ...lines)
  const series = event('UID:b', 'DTSTART:20260311T090000', 'RRULE:FREQ=DAILY;COUNT=2')
  const day = (hour: string, sequence: number) =>
    event('UID:b', 'RECURRENCE-ID:20260312T090000', `DTSTART:20260312T${hour}0000`, `SEQUENCE:${sequence}`)
  // Sequence 1 beats the unnumbered 09:00, which counts as 0. The versions of the 12th are matched
  // by RECURRENCE-ID, and 2 beats 1 though it stands first.
  expect(shown(at('10', 'SEQUENCE:1'), at('09'), series, day('15', 2), day('14', 1))).toEqual([
    '03-10 10:00 +60 A',
    '03-11 09:00 +60 A',
    '03-12 15:00 +60 A',
  ])
  // A cancelled version still outranks the older one, and is then not shown itself.
  expect(shown(at('09', 'SEQUENCE:1'), at('10', 'SEQUENCE:2', 'STATUS:CANCELLED'))).toEqual([])
  // Some programs give many events one UID.
  expect(shown(at('09'), at('10'))).toHaveLength(2)
  // Both have the highest number, so neither is old.
  expect(shown(at('09', 'SEQUENCE:3'), at('10', 'SEQUENCE:3'))).toHaveLength(2)
})

test.each([
  ['Café\\nMain St 12\\, Bonn', 'Café, Main St 12, Bonn'],
  ['Main St 12\\,\\N\\n 53111 Bonn\\n', 'Main St 12, 53111 Bonn'],
  ['x'.repeat(5000), 'x'.repeat(1000)],
])('a place is one line, and no book: %.30s', (written, place) => {
  const { events } = parseICS(event('DTSTART:20260311T090000', `LOCATION;LANGUAGE=de:${written}`).join('\n'), now)
  expect(events).toMatchObject([{ location: place }])
})

test('only what is neither stored nor travels has a place', () => {
  const text = event('DTSTART:20260311T090000', 'LOCATION:Bonn').join('\n')
  const placeFrom = (source: object) => calendarItems(text, { now, ...source }).items[0]?.location
  expect(placeFrom({ feedId: 'primary' })).toBe('Bonn')
  expect(placeFrom({ importSource: 'file' })).toBeUndefined()
  expect(placeFrom({ asTaskCalendar: true })).toBeUndefined()
})
