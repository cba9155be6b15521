/*
 * Checks how the text of a calendar becomes the planner's items: days and hours in several time
 * zones, lengths, repetitions, ids, ticks and notes. Most tests go through `itemsOf`, which fixes
 * the present moment, and many through `shown`, which turns items into short sorted lines that are
 * easy to compare. Tests that name a zone set `TZ` before the text is read, and it is taken back
 * after each test. The last two tests cover the check for a whole calendar and the date window.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'
import { type CalendarSource, calendarItems } from './calendarItems'
import { filterByDateWindow } from './dateWindow'
import { isWholeCalendar } from './wholeCalendar'
import { google, icloud, nextcloud, outlook } from './writtenCalendars.fixture'

/**
 * Repetitions are cut to a range around this moment, so the counts below hold for this date alone.
 */
const now = new Date('2026-03-10T12:00:00Z')

afterEach(() => void vi.unstubAllEnvs())

/**
 * `source` is spread last, so a test could also bring a `now` of its own.
 */
const itemsOf = (text: string, source?: Partial<CalendarSource>) => calendarItems(text, { now, ...source }).items

/** The first four months of the year. */
function shown(text: string, source?: Partial<CalendarSource>): string[] {
  // Dates are compared as text. '2026-01-01' is greater than its own beginning '2026', and
  // '2026-05-01' is not less than '2026-05', so January to April remain.
  const items = itemsOf(text, source).filter(({ date }) => date > '2026' && date < '2026-05')
  // A line reads '03-10 09:00 +60 A', or '03-10 all day A'. Sorted as text, the lines of one day
  // stand by their time, with whole days last, as letters come after digits.
  return items
    .map(({ date, isAllDay, startTime, duration, title }) =>
      [date.slice(5), isAllDay ? 'all day' : `${startTime} +${duration}`, title].join(' '),
    )
    .sort()
}

/**
 * One event with the UID 'a'. `lines` may hold several properties, parted by line feeds.
 */
const event = (lines: string) => `BEGIN:VCALENDAR\nBEGIN:VEVENT\nUID:a\nSUMMARY:A\n${lines}\nEND:VEVENT\nEND:VCALENDAR`

// The same texts are read in three zones whose clocks change on different days. The Google series
// stays at 00:30 in Berlin. In Auckland it is at 12:30 in March, at 11:30 on 2 April, after
// Berlin's change on 29 March, and at 10:30 on 16 April, after Auckland's own on 5 April.
describe.each([
  [
    'America/New_York',
    {
      google: ['03-04 18:30 +60', '03-20 09:00 +60', '03-25 19:30 +60', '04-01 18:30 +60', '04-15 18:30 +60'],
      outlook: [
        '01-13 04:00',
        '02-10 04:00',
        '03-06 20:00',
        '03-10 05:00',
        '03-15 20:00',
        '03-20 20:00',
        '04-14 04:00',
      ],
      icloud: ['03-25 15:30 +90', '04-02 17:00 +60', '04-15 16:30 +90'],
      nextcloud: ['03-27 12:00 +15'],
    },
  ],
  [
    'Europe/Berlin',
    {
      google: ['03-05 00:30 +60', '03-20 14:00 +60', '03-26 00:30 +60', '04-02 00:30 +60', '04-16 00:30 +60'],
      outlook: [
        '01-13 10:00',
        '02-10 10:00',
        '03-07 02:00',
        '03-10 10:00',
        '03-16 01:00',
        '03-21 01:00',
        '04-14 10:00',
      ],
      icloud: ['03-25 20:30 +90', '04-02 23:00 +60', '04-15 22:30 +90'],
      nextcloud: ['03-27 17:00 +15'],
    },
  ],
  [
    'Pacific/Auckland',
    {
      google: ['03-05 12:30 +60', '03-21 02:00 +60', '03-26 12:30 +60', '04-02 11:30 +60', '04-16 10:30 +60'],
      outlook: [
        '01-13 22:00',
        '02-10 22:00',
        '03-07 14:00',
        '03-10 22:00',
        '03-16 13:00',
        '03-21 13:00',
        '04-14 20:00',
      ],
      icloud: ['03-26 08:30 +90', '04-03 10:00 +60', '04-16 08:30 +90'],
      nextcloud: ['03-28 05:00 +15'],
    },
  ],
])('in %s', (zone, times) => {
  const timed = (items: string[]) => items.filter(item => !item.includes('all day'))
  // Cuts a line to its date and start, '01-13 04:00', so the lengths of the Outlook events are not
  // compared.
  const startsOf = (items: string[]) => timed(items).map(item => item.slice(0, 11))

  test('each event is on the day and hour at which its owner has it', () => {
    // Must come before the text is read, since the local hours are worked out then.
    vi.stubEnv('TZ', zone)
    expect(timed(shown(google)).map(item => item.slice(0, 15))).toEqual(times.google)
    expect(startsOf(shown(outlook))).toEqual(times.outlook)
    expect(timed(shown(icloud)).map(item => item.slice(0, 15))).toEqual(times.icloud)
    expect(timed(shown(nextcloud, { asTaskCalendar: true })).map(item => item.slice(0, 15))).toEqual(times.nextcloud)
  })

  test('whole days are the same everywhere', () => {
    vi.stubEnv('TZ', zone)
    // Lines are sorted within one calendar but not across them, so 28 March from the second
    // calendar follows 31 March from the first.
    expect([google, icloud, nextcloud].flatMap(text => shown(text).filter(item => item.includes('all day')))).toEqual([
      '03-30 all day Trip (Day 1/2)',
      '03-31 all day Trip (Day 2/2)',
      "03-28 all day Ada's birthday",
      '03-31 all day Pay the rent',
      '04-30 all day Pay the rent',
    ])
  })
})

test('an item says what the event does, and nothing of its alarm', () => {
  // `first` is the occurrence on 5 March. `moved` stands on 20 March in place of the one on 19
  // March.
  const [first, moved] = itemsOf(google).filter(({ date }) => date === '2026-03-05' || date === '2026-03-20')
  // Compares the whole item: a further field with a value would make this fail, and has to be
  // added here.
  expect(first).toEqual({
    id: '4k2v@google.com-2026-03-05',
    title: 'Night call',
    date: '2026-03-05',
    startTime: '00:30',
    duration: 60,
    isAllDay: false,
    color: 'bg-gray-600',
    completed: false,
    imported: true,
    importSource: 'sync',
    isTaskCalendar: false,
    isRecurringSeries: true,
    icalUid: '4k2v@google.com',
    notes: 'Call with Auckland, then Boston.\nNotes: https://example.org/a;b\nBring tea',
  })
  // The id of a moved occurrence holds the new day and, after the tilde, the day it had in the
  // series.
  expect(moved).toMatchObject({
    id: '4k2v@google.com-2026-03-20~2026-03-19',
    title: 'Night call, by day',
    originalDate: '2026-03-19',
    isRecurringSeries: false,
  })
})

// Without an end or a length an event takes 60 minutes. The night of 29 March counts 300 minutes
// by the clock, though an hour of it is skipped, and 02:30, which does not exist that night,
// becomes 03:30. An unknown zone is read as local time. 30 February and a start cut short give no
// item, hence `undefined`.
test.each([
  ['a start and no end', 'DTSTART:20260310T090000', '03-10 09:00 +60 A'],
  ['no length', 'DTSTART:20260310T090000\nDTEND:20260310T090000', '03-10 09:00 +60 A'],
  ['past midnight', 'DTSTART:20260310T230000\nDTEND:20260311T010000', '03-10 23:00 +60 A'],
  ['the night on which the clocks change', 'DTSTART:20260329T000000\nDTEND:20260329T050000', '03-29 00:00 +300 A'],
  ['from midnight to midnight', 'DTSTART:20260310T000000\nDTEND:20260311T000000', '03-10 all day A'],
  ['a day by its length', 'DTSTART;VALUE=DATE:20260310\nDURATION:P1D', '03-10 all day A'],
  ['a time that was skipped', 'DTSTART;TZID=Europe/Berlin:20260329T023000', '03-29 03:30 +60 A'],
  ['a zone that nobody knows', 'DTSTART;TZID=Middle-earth:20260310T090000', '03-10 09:00 +60 A'],
  ['a start that is none', 'DTSTART:20260230T090000', undefined],
  ['half a start', 'DTSTART:20260310T09', undefined],
])('%s', (_, lines, item) => {
  vi.stubEnv('TZ', 'Europe/Berlin')
  expect(shown(event(lines))[0]).toBe(item)
})

// Yearly from 1990 to 2029 makes 40. Daily from 10 March 2025 to 10 March 2027 makes 365 + 365 + 1
// = 731, with both ends counted. A date left out still uses up one of the three in `COUNT`, so two
// remain and the first is 11 March.
test.each([
  ['since 1990, once a year and three years ahead', 'DTSTART;VALUE=DATE:19900310\nRRULE:FREQ=YEARLY', 40, '1990-03-10'],
  ['daily for years, from a year ago to a year ahead', 'DTSTART:20100310T090000\nRRULE:FREQ=DAILY', 731, '2025-03-10'],
  ['every hour, which is no day, once', 'DTSTART:20260310T090000\nRRULE:FREQ=HOURLY', 1, '2026-03-10'],
  [
    'three times, of which one is left out',
    'DTSTART:20260310T090000\nRRULE:FREQ=DAILY;COUNT=3\nEXDATE:20260310T090000',
    2,
    '2026-03-11',
  ],
])('%s', (_, lines, count, first) => {
  // Counts the items themselves and not those of `shown`, whose four months would hide how far a
  // series reaches.
  const items = itemsOf(event(lines))
  expect([items.length, items[0]?.date]).toEqual([count, first])
})

test('hours that pass midnight stand on each of their days, and the first one keeps the id', () => {
  const items = itemsOf(event('DTSTART:20260310T180000\nDTEND:20260312T120000'))
  // From 18:00 to midnight are 360 minutes, then a full day of 1440, then 720 until noon.
  expect(items.map(({ id, startTime, duration }) => [id, startTime, duration])).toEqual([
    ['a-2026-03-10', '18:00', 360],
    ['a-2026-03-11-day2', '00:00', 1440],
    ['a-2026-03-12-day3', '00:00', 720],
  ])
  // An end at exactly midnight belongs to the day before and adds no empty item on the next.
  expect(itemsOf(event('DTSTART:20260310T180000\nDTEND:20260311T000000'))).toHaveLength(1)
})

test('all kinds of line ends are the same', () => {
  // The fixture is written with '\r\n', so the first round leaves it as it is and serves as the
  // measure for the other two.
  const lineEnds = ['\r\n', '\n', '\r'].map(lineEnd => itemsOf(google.replaceAll('\r\n', lineEnd)))
  expect(lineEnds).toEqual([lineEnds[0], lineEnds[0], lineEnds[0]])
})

test('what seems to last for ever takes up the days that one may look at', () => {
  const items = itemsOf(event('DTSTART;VALUE=DATE:19000101\nDTEND;VALUE=DATE:99991231'))
  expect(items).toHaveLength(732)
  // The number alone would also fit days cut from the start in 1900. This shows that they lie
  // around the present.
  expect(items.some(({ date }) => date === '2026-03-10')).toBe(true)
})

test('no two items share an id', () => {
  // Makes five items: three daily ones, of which that of 9 March is moved to the 10th, another
  // event with the same UID, and one with no UID. Four of them fall on 10 March at 09:00, where
  // ids made of UID and date alone would clash.
  const daily = `${event('DTSTART:20260309T090000\nRRULE:FREQ=DAILY;COUNT=3')}
BEGIN:VEVENT
UID:a
SUMMARY:A
RECURRENCE-ID:20260309T090000
DTSTART:20260310T090000
END:VEVENT
BEGIN:VEVENT
UID:a
SUMMARY:Another with the same UID
DTSTART:20260310T090000
END:VEVENT
BEGIN:VEVENT
SUMMARY:Without one
DTSTART:20260310T090000
END:VEVENT`
  // The same text under five origins, whose items may stand side by side in one planner and so
  // need different ids, too.
  const sources: Partial<CalendarSource>[] = [
    { feedId: 'primary' },
    { feedId: 'ics-1' },
    { asTaskCalendar: true },
    { importSource: 'file' },
    { importSource: 'file', asTaskCalendar: true },
  ]
  const ids = sources.flatMap(source => itemsOf(daily, source)).map(({ id }) => id)
  // Five sources with five items each. A set drops duplicates, so a single shared id would make it
  // smaller than 25.
  expect(new Set(ids).size).toBe(5 * 5)
  // Notes and ticks hang on them.
  expect(sources.flatMap(source => itemsOf(daily, source)).map(({ id }) => id)).toEqual(ids)
})

test('a to-do is done on the dates that were ticked', () => {
  // A tick is written as the UID, two colons and the date, so it counts for one date of a repeated
  // to-do and leaves the others open.
  const source = { asTaskCalendar: true, freshCompletedUids: new Set(['5f0a-bill::2026-03-31']) }
  const done = itemsOf(nextcloud, source).filter(({ completed }) => completed)
  expect(done.map(({ date }) => date)).toEqual(['2026-03-31'])
})

test('a description in HTML is read as text; that of a to-do travels as it is', () => {
  // As an event's note the `<br>` becomes a line break and the bold tags go. As a to-do's note the
  // text must come out unchanged.
  const html = 'Bring tea<br>and <b>cake</b>'
  const text = event(`DTSTART:20260310T090000\nDESCRIPTION:${html}`)
  expect(itemsOf(text).map(({ notes }) => notes)).toEqual(['Bring tea\nand cake'])
  expect(itemsOf(text, { asTaskCalendar: true }).map(({ notes }) => notes)).toEqual([html])
})

test('half a calendar, a web page and an empty text are no calendar', () => {
  // The third text has lost its last 30 characters and with them its proper end. The fourth
  // contains the opening words of a calendar, but inside a page.
  const texts = [google, icloud, google.slice(0, -30), '<html>BEGIN:VCALENDAR</html>', '']
  expect(texts.map(isWholeCalendar)).toEqual([true, true, false, false, false])
})

test('the window holds the last days and all later ones', () => {
  const dates = ['2026-02-28', '2026-03-01', '2027-01-01'].map(date => ({ date }))
  // Months count from 0, so this is 31 March at noon, local time. Thirty days earlier is 1 March,
  // which is still kept, while 28 February falls out.
  const monthEnd = new Date(2026, 2, 31, 12)
  expect(filterByDateWindow(dates, 30, monthEnd)).toEqual(dates.slice(1))
  // A window of 0 days means no limit, not an empty list.
  expect(filterByDateWindow(dates, 0, monthEnd)).toEqual(dates)
})
