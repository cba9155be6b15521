/*
 * Feeds calendar texts to rewriteTodo and compares the whole text that comes back, so that a
 * change to a line which should have been left alone shows as well. The same helper wraps the
 * to-do lines of the input and of the expected output in a zone and alarms. Ticks are often
 * followed by a second tick, which must find nothing to write, or by a reopening, which must lead
 * back. The day-by-day test compares the dates that calendarItems reads from the text instead.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { calendarItems } from '../calendarItems'
import { rewriteTodo } from './rewriteTodo'

/**
 * Stamps drop the milliseconds: this becomes 20260310T083000Z.
 */
const now = new Date('2026-03-10T08:30:00.123Z')
/**
 * Its DTSTART and RRULE belong to the zone, and must stay as they are when a series moves.
 */
const zone = [
  'BEGIN:VTIMEZONE',
  'TZID:Home',
  'BEGIN:STANDARD',
  'DTSTART:19701025T030000',
  'RRULE:FREQ=YEARLY;BYMONTH=10',
  'TZOFFSETFROM:+0200',
  'TZOFFSETTO:+0100',
  'END:STANDARD',
  'END:VTIMEZONE',
]
/**
 * Sits inside each to-do with a DTSTART and a STATUS of its own, which must not be taken for those
 * of the to-do.
 */
const alarm = ['BEGIN:VALARM', 'DTSTART:19990101', 'STATUS:OWN', 'TRIGGER:-PT15M', 'END:VALARM']

/**
 * Added lines are expected before the alarm, since they follow the last line of the to-do's own.
 * The empty last entry gives the text its final line break.
 */
const calendarOf = (...todos: string[][]) =>
  [
    'BEGIN:VCALENDAR',
    ...zone,
    ...todos.flatMap(todo => ['BEGIN:VTODO', 'UID:a', ...todo, ...alarm, 'END:VTODO']),
    'END:VCALENDAR',
    '',
  ].join('\r\n')

afterEach(() => vi.unstubAllEnvs())

/**
 * In the order in which missing lines are added. A to-do that has some of them keeps those in
 * place and gets only the rest.
 */
const done = ['STATUS:COMPLETED', 'COMPLETED:20260310T083000Z', 'PERCENT-COMPLETE:100']
const folded = 'DESCRIPTION:One line that was cut in the mi\r\n ddle'

// Each row holds a name, then the lines before, when ticked and when reopened; an empty last list
// skips the reopening. LAST-MODIFIED is renewed only where it exists, and the colon within quotes
// must not end the parameters.
test.each<[string, string[], string[], string[]]>([
  ['bare', ['SUMMARY:Pay'], ['SUMMARY:Pay', ...done], []],
  [
    'with lines of its own',
    ['STATUS:IN-PROCESS', 'PERCENT-COMPLETE;X-BY="a:b":40', folded, 'LAST-MODIFIED:20260101T000000Z'],
    [
      'STATUS:COMPLETED',
      'PERCENT-COMPLETE;X-BY="a:b":100',
      folded,
      'LAST-MODIFIED:20260310T083000Z',
      'COMPLETED:20260310T083000Z',
    ],
    ['STATUS:NEEDS-ACTION', 'PERCENT-COMPLETE;X-BY="a:b":0', folded, 'LAST-MODIFIED:20260310T083000Z'],
  ],
])('a single to-do is done and opened again: %s', (_, before, ticked, reopened) => {
  const text = rewriteTodo(calendarOf(before), { completed: true, date: '2026-03-10', now })
  expect(text).toBe(calendarOf(ticked))
  expect(rewriteTodo(text ?? '', { completed: true, date: '2026-03-10', now })).toBeUndefined()
  if (reopened.length > 0)
    expect(rewriteTodo(text ?? '', { completed: false, date: '2026-03-10', now })).toBe(calendarOf(reopened))
})

/**
 * With COUNT=4 from the 9th, the series has the 9th to the 12th. The 10th and 11th are excluded
 * but still use up the count, so moving to the 12th passes three days and leaves COUNT=1.
 */
const moves: Record<string, { tz?: string; date: string; from: string[]; to: string[] }> = {
  'to the next of its weekdays': {
    date: '2026-03-09',
    from: ['DTSTART;TZID=Home:20260309T090000', 'DUE;TZID=Home:20260310T100000', 'RRULE:FREQ=WEEKLY;BYDAY=MO,TH'],
    to: ['DTSTART;TZID=Home:20260312T090000', 'DUE;TZID=Home:20260313T100000', 'RRULE:FREQ=WEEKLY;BYDAY=MO,TH'],
  },
  'by its own day, which is the day after on this device': {
    tz: 'America/New_York',
    date: '2026-03-09',
    from: ['DUE:20260310T013000Z', 'RRULE:FREQ=WEEKLY'],
    to: ['DUE:20260317T013000Z', 'RRULE:FREQ=WEEKLY'],
  },
  'past days that it leaves out, and they count': {
    date: '2026-03-09',
    from: ['DUE;VALUE=DATE:20260309', 'RRULE:FREQ=DAILY;COUNT=4', 'EXDATE;VALUE=DATE:20260310, 20260311'],
    to: ['DUE;VALUE=DATE:20260312', 'RRULE:FREQ=DAILY;COUNT=1', 'EXDATE;VALUE=DATE:20260310, 20260311'],
  },
  'to the end of a short month, and keeps its date': {
    date: '2026-01-31',
    from: ['DTSTART:20260131T090000', 'RRULE:FREQ=MONTHLY'],
    to: ['DTSTART:20260228T090000', 'RRULE:FREQ=MONTHLY;BYMONTHDAY=31'],
  },
}

test.each(Object.entries(moves))('a series moves on %s', (_, { tz = 'UTC', date, from, to }) => {
  vi.stubEnv('TZ', tz)
  const state = ['STATUS:NEEDS-ACTION']
  const text = rewriteTodo(calendarOf([...from, ...state]), { completed: true, date, now }) ?? ''
  expect(text).toBe(calendarOf([...to, ...state]))
  // Ticked on another device as well, it stays there.
  expect(rewriteTodo(text, { completed: true, date, now })).toBeUndefined()
  // The series now starts after this date, which counts as done, so reopening moves it back and
  // adds the passed days to COUNT again.
  const reopened = rewriteTodo(text, { completed: false, date, now })
  // The added BYMONTHDAY=31 stays in the rule after reopening, so it is cut before comparing.
  expect(reopened?.replace(';BYMONTHDAY=31', '')).toBe(calendarOf([...from, ...state]))
})

// No day follows, so the to-do itself is marked as completed while its start and rule stay.
test.each(['COUNT=1', 'UNTIL=20260310'])('a series ends with its last day: %s', end => {
  const lines = ['DTSTART;VALUE=DATE:20260310', `RRULE:FREQ=DAILY;${end}`]
  const text = rewriteTodo(calendarOf(lines), { completed: true, date: '2026-03-10', now })
  expect(text).toBe(calendarOf([...lines, ...done]))
})

test.each([
  'FREQ=DAILY;INTERVAL=3;COUNT=9',
  'FREQ=WEEKLY;INTERVAL=2;WKST=SU;BYDAY=SU,TU,SA;COUNT=9',
  'FREQ=MONTHLY',
  'FREQ=MONTHLY;BYDAY=-1FR',
  'FREQ=MONTHLY;BYDAY=MO,TU,WE,TH,FR;BYSETPOS=-1,1',
  'FREQ=YEARLY;BYMONTH=4,10;BYDAY=2SU;UNTIL=20261231T000000Z',
])('day by day, a series is done on the days that were shown: %s', rule => {
  const datesOf = (text: string) => calendarItems(text, { now, asTaskCalendar: true }).items.map(({ date }) => date)
  const exceptions = ['EXDATE;TZID=America/New_York:20260519T230000', 'EXDATE;TZID=America/New_York:20260321T230000']
  const lines = ['SUMMARY:Run', 'DTSTART;TZID=America/New_York:20260131T230000', `RRULE:${rule}`, ...exceptions]
  let text: string | undefined = calendarOf(lines)
  const shown = datesOf(text)
  const texts = new Map<string, string>()
  for (const date of shown.slice(0, 12)) {
    // The first day still shown has to be the one ticked next, or the two readings of the rule
    // have drifted apart.
    expect(datesOf(text ?? '')[0]).toBe(date)
    texts.set(date, text ?? '')
    text = rewriteTodo(text ?? '', { completed: true, date, now })
  }
  // Up to twelve days, the loop has ticked them all, and the last tick must have completed the
  // to-do.
  expect(text).toMatch(shown.length > 12 ? 'RRULE' : 'STATUS:COMPLETED')
  // Goes back from the latest day. Dates are compared, not texts, because a monthly series from
  // the 31st gains a BYMONTHDAY on the way.
  for (const [date] of [...texts].reverse()) {
    text = rewriteTodo(text ?? '', { completed: false, date, now })
    expect(datesOf(text ?? '').slice(0, 12)).toEqual(datesOf(texts.get(date) ?? '').slice(0, 12))
  }
})

// The series itself is found although a changed day stands before it. Ticking the 10th removes the
// changed 8th and 10th, alarms included, and keeps the 20th.
test('of the days that somebody has changed, only the passed ones go', () => {
  const master = ['DTSTART:20260309T090000', 'RRULE:FREQ=DAILY']
  const changed = (day: string) => [`RECURRENCE-ID:${day}T090000`, `SUMMARY:Another on ${day}`]
  const text = calendarOf(changed('20260308'), master, changed('20260310'), changed('20260320'))
  const moved = ['DTSTART:20260311T090000', 'RRULE:FREQ=DAILY']
  expect(rewriteTodo(text, { completed: true, date: '2026-03-10', now })).toBe(calendarOf(moved, changed('20260320')))
})

test('an event is left alone', () => {
  const text = 'BEGIN:VCALENDAR\nBEGIN:VEVENT\nUID:a\nDTSTART:20260310\nEND:VEVENT\nEND:VCALENDAR\n'
  expect(rewriteTodo(text, { completed: true, date: '2026-03-10', now })).toBeUndefined()
})
