/*
 * Checks how a fresh reading of the task calendar is merged into the tasks already present. Most
 * tests go through `refresh`, which parses a small calendar text and hands the result to
 * `withFreshTodos`; the tasks that come out are often fed into the next refresh, as on a device
 * that syncs repeatedly. What matters is which tasks keep their id and the user's additions, which
 * are reported as vanished, and that a refresh without news returns the very same array. Time is
 * fixed by `now`, and the time zone is stubbed where it plays a part.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { allOnOwnClock, type Task } from '../../tasks'
import { calendarItems } from '../calendarItems'
import { withFreshTodos } from './freshTodos'

const now = new Date('2026-03-10T08:00:00Z')

/**
 * Each to-do is written on one line and split at its spaces, so no value in it may contain a
 * space.
 */
const calendar = (...todos: string[]) =>
  ['BEGIN:VCALENDAR', ...todos.flatMap(todo => ['BEGIN:VTODO', ...todo.split(' '), 'END:VTODO']), 'END:VCALENDAR'].join(
    '\n',
  )
const milk = 'UID:milk SUMMARY:Milk DUE:20260310T100000'
/**
 * A weekly series of three: from the 10th it falls on the 10th, 17th and 24th.
 */
const water = (start: string) => `UID:water SUMMARY:Water DUE;VALUE=DATE:${start} RRULE:FREQ=WEEKLY;COUNT=3`

const own: Task = { id: 'mine', title: 'Mine', date: '2026-03-10' }
/**
 * From a file, not from the server, although it is marked as a task calendar: a refresh must leave
 * it alone.
 */
const fromFile: Task = {
  id: 'f',
  title: 'Old',
  date: '2026-03-01',
  imported: true,
  isTaskCalendar: true,
  importSource: 'file',
}

// A stubbed time zone would otherwise reach into the next test.
afterEach(() => void vi.unstubAllEnvs())

interface Refresh {
  ticks?: string[]
  tombstones?: Record<string, string>
}

function refresh(tasks: Task[], text: string, { ticks = [], tombstones = {} }: Refresh = {}) {
  const read = calendarItems(text, { now, asTaskCalendar: true })
  const options = { syncRetentionDays: 30, completedTaskUids: new Set(ticks), now }
  return withFreshTodos(tasks, read, { ...options, tombstoneOf: id => tombstones[id] })
}
const shown = (tasks: Task[]) =>
  tasks.map(({ title, date, completed }) => `${title} ${date} ${completed ? 'done' : ''}`.trim())
/**
 * The way through JSON drops undefined fields and makes new objects, so equality cannot rest on
 * identity.
 */
const stored = (tasks: Task[]): Task[] => JSON.parse(JSON.stringify(tasks))

test('a refresh without news changes nothing', () => {
  // The count covers what was read, one of milk and three of water. The two tasks that were there
  // before come first in the result, hence the slice.
  const { tasks, count } = refresh([own, fromFile], calendar(milk, water('20260310')), { ticks: ['milk::2026-03-10'] })
  expect(count).toBe(4)
  expect(shown(tasks).slice(2)).toEqual([
    'Milk 2026-03-10 done',
    'Water 2026-03-10',
    'Water 2026-03-17',
    'Water 2026-03-24',
  ])
  // Empty notes and subtasks, added as defaults, must not pass for a change.
  const present = stored(tasks).map(task => ({ notes: '', subtasks: [], ...task }))
  const again = refresh(present, calendar(milk, water('20260310')), { ticks: ['milk::2026-03-10'] })
  // `toBe` asks for the same array, not an equal one, so a caller can tell that nothing has to be
  // stored.
  expect(again.tasks).toBe(present)
  expect(again.vanished).toEqual([])
})

test('what is new or changed wins against earlier deletions and copies', () => {
  const deletedAt = '2027-01-01T00:00:00.000Z'
  const [before] = refresh([], calendar(milk)).tasks
  const id = String(before?.id)
  const [revived] = refresh([], calendar(milk), { tombstones: { [id]: deletedAt } }).tasks
  // The deletion lies after `now`, so the current time would lose against it; the to-do gets one
  // millisecond more than the deletion.
  expect(revived?.lastModified).toBe('2027-01-01T00:00:00.001Z')
  const [renamed] = refresh([revived as Task], calendar(milk.replace('Milk', 'Oats'))).tasks
  // Again one more than the copy, whose time also lies ahead of the clock.
  expect(renamed).toMatchObject({ id, title: 'Oats', lastModified: '2027-01-01T00:00:00.002Z' })
})

test('what the user has added to a to-do follows it to another day', () => {
  const subtasks = [{ id: 's', title: 'Ask', completed: false }]
  const [before] = refresh([], calendar(milk)).tasks
  // Moves the due date from the 10th to the 12th. The old day is reported as vanished, yet its
  // subtasks pass to the new one.
  const { tasks, vanished } = refresh([{ ...before, subtasks } as Task], calendar(milk.replace('0310T', '0312T')))
  expect(tasks).toMatchObject([{ date: '2026-03-12', subtasks }])
  expect(shown(vanished)).toEqual(['Milk 2026-03-10'])
})

test.each([
  ['without a UID', ''],
  ['with the UID of many', 'UID:list '],
])('what the user has added to a to-do %s stays with it alone', (_, uid) => {
  // The index is the last digit of the day: Milk is due on the 10th, Oats on the 11th.
  const [first, second] = ['Milk', 'Oats'].map((title, index) => `${uid}SUMMARY:${title} DUE:2026031${index}T100000`)
  const subtasks = [{ id: 's', title: 'Ask', completed: false }]
  const [before] = refresh([], calendar(first as string)).tasks
  const { tasks } = refresh([{ ...before, subtasks } as Task], calendar(first as string, second as string))
  expect(tasks.map(task => task.subtasks)).toEqual([subtasks, undefined])
})

test('a day of a series stays done when the server has moved on, and goes with the series', () => {
  const ticks = ['water::2026-03-10']
  const { tasks } = refresh([], calendar(water('20260310')), { ticks })
  // The server now begins at the 17th with two left. The ticked 10th is no longer in the calendar,
  // but stays as long as its series does.
  const later = refresh(tasks, calendar(milk, water('20260317').replace('=3', '=2')), { ticks })
  expect(shown(later.tasks)).toEqual([
    'Water 2026-03-10 done',
    'Water 2026-03-17',
    'Water 2026-03-24',
    'Milk 2026-03-10',
  ])
  expect(later.vanished).toEqual([])
  // Without the series, its three days vanish together, the ticked one included.
  expect(shown(refresh(later.tasks, calendar(milk), { ticks }).vanished)).toHaveLength(3)
})

test('of what vanishes, only days that are still kept are deleted elsewhere', () => {
  const old = { ...fromFile, id: 'old', importSource: 'sync' }
  // Thirty days before 10 March is 8 February, the last day that is kept. The 7th also leaves the
  // tasks, but is not reported.
  const recent = { ...old, id: 'recent', date: '2026-02-08' }
  const { tasks, vanished } = refresh([own, { ...old, date: '2026-02-07' }, recent, fromFile], calendar())
  expect(tasks).toEqual([own, fromFile])
  expect(vanished).toEqual([recent])
})

test('devices in several time zones have each to-do once, and none rewrites it', () => {
  // Berlin is one hour ahead of UTC on these days, so 01:00 on the 11th is midnight UTC and still
  // the evening of the 10th in New York.
  const due = (hour: string) => `DUE;TZID=Europe/Berlin:20260311T${hour}0000`
  const run = `UID:run SUMMARY:Run ${due('01')} RRULE:FREQ=DAILY`
  const text = calendar(
    `UID:pay SUMMARY:Pay ${due('03')}`,
    `UID:x SUMMARY:A ${due('09')}`,
    `UID:x SUMMARY:B ${due('09')}`,
    run,
  )
  const zones = ['America/New_York', 'Pacific/Auckland', 'Europe/Berlin']
  const readIn = (zone: string, tasks: Task[], day: number, ticks: string[] = []) => {
    vi.stubEnv('TZ', zone)
    const at = new Date(Date.UTC(2026, 2, 10 + day, 8))
    const read = calendarItems(text, { now: at, asTaskCalendar: true })
    return withFreshTodos(tasks, read, {
      syncRetentionDays: 30,
      completedTaskUids: new Set(ticks),
      tombstoneOf: () => undefined,
      now: at,
    })
  }
  for (const first of zones) {
    let { tasks } = readIn(first, [], 0)
    for (let day = 0; day < 3; day++) {
      // With each new day, another device is the first to read a new day of the series.
      const { tasks: fresh, vanished } = readIn(zones[day] as string, tasks, day)
      expect(vanished).toEqual([])
      // `Math.sign` gives 0 on the first day and 1 on the next two: each new day adds one day of
      // the endless series.
      expect(fresh).toHaveLength(tasks.length + Math.sign(day))
      expect(new Set(fresh.map(({ id }) => id)).size).toBe(fresh.length)
      // Whichever zone reads next, it finds nothing to change.
      for (const zone of zones) expect(readIn(zone, fresh, day).tasks).toBe(fresh)
      tasks = fresh
    }
    vi.stubEnv('TZ', 'America/New_York')
    const there = allOnOwnClock(tasks).map(({ title, date, startTime }) => `${title} ${date?.slice(8)} ${startTime}`)
    expect(there.slice(0, 5)).toEqual(['Pay 10 22:00', 'A 11 04:00', 'B 11 04:00', 'Run 10 20:00', 'Run 11 20:00'])
    // Each is ticked alone, by the same name everywhere.
    for (const zone of zones) {
      // The tick for 12 March hits the run at midnight UTC, though New York's clock still shows
      // the 11th. A and B share a UID and an hour, yet only A is ticked.
      const done = readIn(zone, tasks, 2, ['run::2026-03-12', 'x::2026-03-11']).tasks.filter(todo => todo.completed)
      expect(done.map(({ title, icalInstant }) => `${title} ${icalInstant?.slice(8, 13)}`)).toEqual([
        'A 11T08',
        'Run 12T00',
      ])
    }
  }
})

test('what earlier versions have named by the date of their clock keeps its name', () => {
  vi.stubEnv('TZ', 'Europe/Berlin')
  const subtasks = [{ id: 's', title: 'Ask', completed: false }]
  const earlier = { title: 'Pay', date: '2026-03-11', startTime: '00:30', imported: true, isTaskCalendar: true }
  const stored = { ...earlier, id: 'todo:pay-2026-03-11', importSource: 'sync', icalUid: 'pay', subtasks }
  // Two devices have quarrelled about its hour.
  const twin = { ...stored, id: 'todo:pay-2026-03-10', date: '2026-03-10', startTime: '18:30', subtasks: [] }
  // 23:30 UTC is 00:30 on the 11th in Berlin, the day and hour of `stored`. So that one keeps its
  // id and subtasks and gains the instant, although the twin comes first in the list.
  const { tasks, vanished } = refresh([twin, stored], calendar('UID:pay SUMMARY:Pay DUE:20260310T233000Z'))
  expect(tasks).toMatchObject([{ ...stored, icalInstant: '2026-03-10T23:30:00.000Z' }])
  expect(vanished).toEqual([twin])
})
