/*
 * Feeds calendarItems with broken, hostile and oversized calendars and checks that it ends with
 * usable items or fails as too large. The property test harms written calendars at random, while
 * the later tests build theirs from `events` and `on`, so that each one aims at a single limit or
 * clash. The dates built here count from the fixed `now`, which also goes to calendarItems, so the
 * results do not depend on the day of the run.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { isValidCivilDate } from '../lib/civilDate'
import { calendarItems } from './calendarItems'
import { idApart } from './itemNames'
import { google, icloud, nextcloud, outlook } from './writtenCalendars.fixture'

const now = new Date('2026-03-10T12:00:00Z')

/**
 * Each stands after `RRULE:FREQ=` and so begins with the frequency. They go out of range on
 * purpose: a step of 0 would never leave its first day, the count is beyond what a number holds
 * exactly, and 30 February never comes.
 */
const rules = [
  'DAILY;INTERVAL=0',
  'DAILY;COUNT=99999999999999999999',
  'DAILY;INTERVAL=-1;UNTIL=99991231',
  'WEEKLY;BYDAY=,,;WKST=XX',
  'MONTHLY;BYMONTHDAY=0,99,-99',
  'MONTHLY;BYDAY=9MO;BYSETPOS=0',
  'YEARLY;BYMONTH=0,13',
  'YEARLY;BYDAY=SU,MO,TU,WE,TH,FR,SA;BYWEEKNO=54',
  'YEARLY;BYMONTH=2;BYMONTHDAY=30',
  '',
]

type Damage = (text: string) => string
/**
 * Both ends are possible: a share of 1 gives the length of the text, where a cut takes away
 * nothing or everything.
 */
const place = fc.double({ min: 0, max: 1, noNaN: true })
const at = (text: string, share: number) => Math.floor(share * text.length)

const damage: fc.Arbitrary<Damage> = fc.oneof(
  place.map(share => (text: string) => text.slice(0, at(text, share))),
  place.map(share => (text: string) => text.slice(at(text, share))),
  fc.tuple(place, fc.string()).map(([share, added]) => (text: string) => {
    // One character gives way to the added string, which may be empty, so that a character can
    // also just vanish.
    const index = at(text, share)
    return text.slice(0, index) + added + text.slice(index + 1)
  }),
  fc.tuple(place, fc.constantFrom('9', '0')).map(([share, digit]) => (text: string) => {
    const index = at(text, share)
    // The first run of digits from there on keeps its length, so the value still looks like a date
    // or number. Within a run only the rest changes: 20260310 hit at its fifth digit becomes
    // 20269999.
    return text.slice(0, index) + text.slice(index).replace(/\d+/, digits => digit.repeat(digits.length))
  }),
  fc.constantFrom(...rules).map(rule => (text: string) => text.replaceAll(/RRULE:.*/g, `RRULE:FREQ=${rule}`)),
  fc.infiniteStream(place).map(places => (text: string) => {
    // Each line draws its order once, before sorting. Drawn within the comparison, it would be
    // inconsistent.
    const lines = text.split('\n').map(line => ({ line, order: places.next().value ?? 0 }))
    return lines
      .sort((one, other) => one.order - other.order)
      .map(({ line }) => line)
      .join('\n')
  }),
)

test('a thousand damaged calendars give sound items, and not without end', () => {
  const text = fc.constantFrom(google, outlook, icloud, nextcloud)
  fc.assert(
    fc.property(text, fc.array(damage, { minLength: 1, maxLength: 4 }), (whole, damages) => {
      // The damages add up, each harming what the one before has left. An exception fails the run
      // as well, so even these texts have to be read without one.
      const { items } = calendarItems(
        damages.reduce((text, harm) => harm(text), whole),
        { now },
      )
      expect(items.length).toBeLessThan(30_000)
      const isSound = items.every(
        ({ date, startTime, duration }) =>
          isValidCivilDate(date) &&
          /^([01]\d|2[0-3]):[0-5]\d$/.test(startTime) &&
          Number(duration) > 0 &&
          Number.isFinite(duration),
      )
      expect(isSound).toBe(true)
    }),
    { numRuns: 1000 },
  )
})

test('an event that cannot be read costs no other', () => {
  const torn = google.replace('DTSTART;VALUE=DATE:20260330', 'DTSTART;VALUE=DATE:2026')
  // Four letters leave out endings such as " (Day 1/3)", and the set drops the repeats of a
  // series.
  const titles = (text: string) => new Set(calendarItems(text, { now }).items.map(({ title }) => title.slice(0, 4)))
  expect(titles(google)).toEqual(new Set(['Nigh', 'Trip']))
  expect(titles(torn)).toEqual(new Set(['Nigh']))
})

const events = (count: number, linesOf: (index: number) => string[]) => {
  // The UIDs count from 0 in each call, so two calls give entries that share theirs. The start has
  // to come from `linesOf`.
  const each = Array.from({ length: count }, (_, index) =>
    ['BEGIN:VEVENT', `UID:${index}`, 'SUMMARY:A', ...linesOf(index), 'END:VEVENT'].join('\n'),
  )
  return `BEGIN:VCALENDAR\n${each.join('\n')}\nEND:VCALENDAR`
}
/**
 * `now` is noon in UTC, and so is every step of 24 hours from it: `on(1)` gives 20260311.
 */
const dayAfter = (days: number) => new Date(now.getTime() + days * 86_400_000).toISOString().slice(0, 10)
const on = (days: number) => `DTSTART;VALUE=DATE:${dayAfter(days).replaceAll('-', '')}`

// Each row aims at another limit. 50,001 events over 999 days put only about 50 on each, so the
// 1000 of a day are not what stops them. 200,000 letters a day reach the 50 million after some 250
// days, and 1001 events on one day are one too many.
test.each<[string, string]>([
  ['events of two years, each day anew', events(60, () => [on(0), 'DURATION:P730D', 'RRULE:FREQ=DAILY'])],
  ['events without number', events(50_001, index => [on(index % 999)])],
  ['rules that fit no day', events(80, () => ['DTSTART:00010101T000000', 'RRULE:FREQ=DAILY;COUNT=9999;BYMONTH=13'])],
  ['a novel for each day', events(1, () => [on(0), 'RRULE:FREQ=DAILY', `DESCRIPTION:${'x'.repeat(200_000)}`])],
  ['a day that nobody could draw', events(1001, () => [on(0)])],
])('a calendar is too large with %s', (_, text) => {
  expect(() => calendarItems(text, { now })).toThrow('too-large')
})

test.each([
  ['before our era', 'a--001900-01', 'DTSTART;TZID=Europe/Berlin:00010101T'],
  ['after the year 9999', 'a-+010000-01-day2', 'DURATION:P2D\nDTSTART:99991231T'],
])('two entries with one UID %s are told apart', (_, id, start) => {
  // Else it would be sought for ever.
  expect(idApart(id, 'A')).not.toBe(id)
  // Both entries have the UID 0 and the same day, and differ by two hours. That is a clash for
  // which calendarItems asks idApart for another id until one is free.
  const { items } = calendarItems(`${events(1, () => [`${start}000000`])}\n${events(1, () => [`${start}020000`])}`, {
    now,
  })
  expect(new Set(items.map(item => item.id)).size).toBe(items.length)
  // An entry under a taken id would replace the other in the map. In the first row each entry
  // makes one item, so more than one means that both were kept.
  expect(items.length).toBeGreaterThan(1)
})

test('that of a busy firm is not', () => {
  // About seven events start on a day. At most 19,750 items come from single events, so the 250
  // weekly series have to add more than 21 each.
  const text = events(20_000, index => [on(index % 3000), ...(index < 250 ? ['RRULE:FREQ=WEEKLY'] : [])])
  expect(calendarItems(text, { now }).items.length).toBeGreaterThan(25_000)
})
