/*
 * Checks how a focus session is credited to tasks and to the day's log. The session writes again
 * and again while it runs, so the functions get both what holds now and what was written before,
 * and the tests show that a second write replaces the first. The log cases also cover entries that
 * do not match what the session remembers having written.
 */
import { expect, it } from 'vitest'
import { giveNewIds, type Task } from '../../tasks'
import { withFocusMinutes, withFocusSession, withWork } from './focusCredits'

const nothing = new Map()
const task = (id: string, more: Partial<Task> = {}): Task => ({ id, title: id, ...more })

it('shares work among open tasks, and among those that were open when none is left', () => {
  const first = withWork(nothing, 25, ['a', 'b'], [])
  expect([...first]).toEqual([
    ['a', 12.5],
    ['b', 12.5],
  ])
  // No task is open now, so all 20 minutes go to 'b', which was open before: 12.5 + 20 = 32.5.
  expect([...withWork(first, 20, [], ['b'])]).toEqual([
    ['a', 12.5],
    ['b', 32.5],
  ])
  // With nobody to credit, the minutes are dropped.
  expect(withWork(nothing, 25, [], []).size).toBe(0)
})

it('writes the minutes of a task once, however often', () => {
  const tasks = [task('a', { focusMinutes: 10 }), task('b')]
  const early = new Map([['a', 5]])
  const once = withFocusMinutes(tasks, early, nothing)
  expect(once.map(({ focusMinutes }) => focusMinutes)).toEqual([15, undefined])
  // The difference is 5 - 5 = 0, so the very same list comes back and callers can tell by identity
  // that nothing changed.
  expect(withFocusMinutes(once, early, early)).toBe(once)
  // Ticked off since: the phase went to the other one.
  const late = new Map([['b', 25]])
  // 'a' loses the 5 it was given (15 - 5) and 'b' gains 25.
  expect(withFocusMinutes(once, late, early).map(({ focusMinutes }) => focusMinutes)).toEqual([10, 25])
})

it('counts each minute once for a task that has got another id', () => {
  const tasks = [task('line', { focusMinutes: 5 })]
  giveNewIds([{ id: 'former', successor: 'line' }], tasks)
  // The 5 written under 'former' count against 'line': 10 - 5 = 5 are new, and 5 + 5 = 10.
  const [credited] = withFocusMinutes(tasks, new Map([['line', 10]]), new Map([['former', 5]]))
  expect(credited?.focusMinutes).toBe(10)
})

const day = '2026-03-10'
/**
 * Ten minutes before midnight, so a span of 30 minutes ends at 1460, past 1440, and still belongs
 * to this day.
 */
const startedAt = { date: day, start: 1430 }
const share = (minutes: number, taskCount = 0) => ({ minutes, cycleCount: 1, taskCount })

it('logs a session on the day of its start, once', () => {
  const log = { [day]: { totalMinutes: 60, sessions: 2 }, '2026-03-11': { totalMinutes: 5, sessions: 1 } }
  const early = withFocusSession(log, startedAt, share(10), null)
  const late = withFocusSession(early, startedAt, share(30, 2), share(10))
  expect(late).toEqual({
    ...log,
    [day]: {
      totalMinutes: 90,
      sessions: 3,
      cyclesCompleted: 1,
      tasksCompleted: 2,
      spans: [{ start: 1430, end: 1460 }],
    },
  })
  expect(withFocusSession(log, startedAt, share(0), null)).toBe(log)
})

it('adds the whole session to a log of another device that does not have it', () => {
  const theirs = { [day]: { totalMinutes: 200, sessions: 4, spans: [{ start: 600, end: 800 }] } }
  // No span here starts at 1430, so the 10 written minutes are not subtracted: 200 + 30.
  const joined = withFocusSession(theirs, startedAt, share(30), share(10))[day]
  expect(joined).toMatchObject({ totalMinutes: 230, sessions: 5 })
  // An earlier state of the session came back with the account.
  const stale = withFocusSession({}, startedAt, share(10), null)
  // The span found lasts 10 minutes, not the 20 remembered. Its own length is subtracted: 10 + 30
  // - 10 = 30.
  expect(withFocusSession(stale, startedAt, share(30), share(20))[day]).toMatchObject({ totalMinutes: 30, sessions: 1 })
})

it('keeps sixty spans, and counts on', () => {
  const spans = Array.from({ length: 60 }, (_, start) => ({ start, end: start + 1 }))
  const log = { [day]: { totalMinutes: 60, sessions: 60, spans } }
  const entry = withFocusSession(log, startedAt, share(10), null)[day]
  expect(entry).toMatchObject({ totalMinutes: 70, sessions: 61 })
  // The span that starts at 0 has made room for the new one.
  expect([entry?.spans?.length, entry?.spans?.[0]?.start, entry?.spans?.at(-1)?.start]).toEqual([60, 1, 1430])
})
