/*
 * Feeds made-up device answers through the code that turns them into tasks, and checks what the
 * planner would show, keep or write back. Events are given by the date for which the device
 * answered them, which need not be the day they begin. The items that come out are then used for
 * the merge into a task list, the choice of one day of a series and the edit form. Switching a
 * calendar in the filter is checked by itself at the end.
 */
import { expect, it, test } from 'vitest'
import type { Task } from '../../tasks'
import { toggledFilter } from './calendarFilter'
import { closestOfEach, type DeviceEvent, nativeEventsToTasks, withDeviceItems } from './deviceItems'
import { datesMovedFrom } from './deviceOverrides'
import { timesToWrite, whatChanged } from './eventForm'

/**
 * Without another id all events share 7, so they count as days of one series; their items differ
 * by date alone.
 */
const event = (more: Partial<DeviceEvent>): DeviceEvent => ({
  id: 7,
  title: 'Standup',
  start: '2026-03-09T10:00',
  end: '2026-03-09T10:30',
  ...more,
})
const itemsOf = (events: Record<string, DeviceEvent[]>, overrides = {}, filter: string[] = []) =>
  nativeEventsToTasks(new Map(Object.entries(events)), filter, overrides)
/**
 * The end date counts as a day of the event: this one covers the 9th, 10th and 11th.
 */
const fair = event({ allDay: true, start: '2026-03-09', end: '2026-03-11' })
const [monday, tuesday] = ['2026-03-09', '2026-03-10']

// The instant 23:00-05:00 is 04:00 UTC on the 9th, hence Monday. Five minutes are raised to 15.
// The two hours past midnight are split, and the part on the 8th falls away because the device has
// answered for Monday only.
test.each([
  ['of whole days', event({ allDay: true, start: '2026-03-08T23:00:00-05:00', end: monday }), [monday, null, 60]],
  ['shorter than can be seen', event({ end: '2026-03-09T10:05' }), [monday, '10:00', 15]],
  ['past midnight', event({ start: '2026-03-08T23:00', end: '2026-03-09T01:00' }), [monday, '00:00', 60]],
  ['without an end', event({ end: undefined }), [monday, '10:00', 60]],
])('an event %s', (_, answered, expected) => {
  expect(itemsOf({ [monday]: [answered] }).map(({ date, startTime, duration }) => [date, startTime, duration])).toEqual(
    [expected],
  )
})

// Answers for 1 and 20 March are drawn to the nearest day of the event, the 9th and the 11th. The
// 9th then comes up twice and is kept once.
it('shows an event of several days on each of them, and on no other', () => {
  const shown = itemsOf({ '2026-03-01': [fair], [monday]: [fair], [tuesday]: [fair], '2026-03-20': [fair] })
  expect(shown.map(({ date }) => date)).toEqual([monday, tuesday, '2026-03-11'])
})

it('shows the hours of a night shift on both days, also where the next one begins', () => {
  const shift = (start: string, end: string) =>
    event({ start: `${start}T22:00`, end: `${end}T06:00`, color: undefined })
  const [first, second] = [shift(monday, tuesday), shift(tuesday, '2026-03-11')]
  const shown = itemsOf({ [monday]: [first], [tuesday]: [first, second] })
  expect(shown.map(({ date, startTime, duration }) => [date, startTime, duration])).toEqual([
    [monday, '22:00', 120],
    [tuesday, '00:00', 360],
    [tuesday, '22:00', 120],
  ])
  // Tuesday's part of the first shift ends in "-day2", so it does not clash with the shift that
  // begins on Tuesday.
  expect(new Set(shown.map(({ id }) => id)).size).toBe(3)
  // White text stands on it.
  expect(shown[0]?.nativeCalendarColor).toMatch(/^#[0-9a-f]{6}$/)
})

it('lays texts over all days of a series, and times over the day that was changed', () => {
  const days = { [monday]: [event({})], [tuesday]: [event({ start: '2026-03-10T10:00', end: '2026-03-10T10:30' })] }
  const overrides = {
    7: { title: 'Coffee', startTime: '08:00', date: '2026-04-01' },
    'native-cal-7-2026-03-10': { date: '2026-03-12', startTime: '11:00' },
  }
  // The date and time under 7 have no effect, since those fields count only under the id of an
  // item.
  const shown = itemsOf(days, overrides).map(({ title, date, startTime }) => [title, date, startTime])
  expect(shown).toEqual([
    ['Coffee', monday, '10:00'],
    ['Coffee', '2026-03-12', '11:00'],
  ])
  expect(datesMovedFrom(['2026-03-12'], overrides)).toEqual([tuesday])
})

it('takes what was answered in place of what was there, and changes no list for nothing', () => {
  const own: Task = { id: 'own', title: 'Own', date: monday }
  const [first, second] = [itemsOf({ [monday]: [event({})] }), itemsOf({ [tuesday]: [fair] })]
  const answer = (...dates: string[]) => ({ dates: new Map(dates.map(date => [date, []])), isWanted: () => true })
  const both = withDeviceItems(withDeviceItems([own], first, answer(monday)), second, answer(tuesday))
  expect(both).toHaveLength(3)
  // The item is built anew, yet its content is equal, so the present object and the very same list
  // must come back.
  expect(withDeviceItems(both, itemsOf({ [monday]: [event({})] }), answer(monday))).toBe(both)
  // An empty answer removes Monday's item; Tuesday was not asked about and stays.
  expect(withDeviceItems(both, [], answer(monday))).toEqual([own, ...second])
  expect(withDeviceItems(both, [], { ...answer(), isWanted: () => false })).toEqual([own])
})

it('finds of a series the day that is closest', () => {
  // From Tuesday the 10th these are 8, 1 and 6 days away.
  const series = ['2026-03-02', monday, '2026-03-16'].map(date => event({ start: `${date}T10:00`, end: undefined }))
  expect(closestOfEach(itemsOf({ [monday]: series }), tuesday).map(({ date }) => date)).toEqual([monday])
})

it('writes the times that an event has, and moves all days of a long one', () => {
  const [, second] = itemsOf({ [monday]: [fair], [tuesday]: [fair] }) as [Task, Task]
  const form = {
    title: ' ',
    date: tuesday,
    startTime: '09:00',
    duration: 60,
    isAllDay: true,
    color: '',
    notes: 'Tickets',
  }
  expect(whatChanged(second, form)).toEqual({ texts: { notes: 'Tickets', color: undefined } })
  expect(timesToWrite(second, form)).toEqual({ start: monday, end: '2026-03-11', allDay: true })
  // Two days later than the item's own date, so the whole event shifts by two: 9–11 becomes 11–13.
  const later = { ...form, date: '2026-03-12' }
  expect(timesToWrite(second, later)).toEqual({ start: '2026-03-11', end: '2026-03-13', allDay: true })
  expect(timesToWrite(second, { ...later, isAllDay: false, startTime: '23:30' })).toEqual({
    start: '2026-03-12T23:30:00',
    end: '2026-03-13T00:30:00',
    allDay: false,
  })
})

// An empty filter shows all. Adding "a" to "b" and "c" would name all three, so the list becomes
// empty again.
test.each([
  [[], ['b', 'c']],
  [['a', 'b'], ['b']],
  [['b', 'c'], []],
])('switching the first of three calendars while %j are shown', (filter, shown) => {
  expect(toggledFilter(filter, 'a', [{ id: 'a' }, { id: 'b' }, { id: 'c' }])).toEqual(shown)
})
