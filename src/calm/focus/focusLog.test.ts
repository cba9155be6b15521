/*
 * Checks how focus records and a base make up the focus log, and how the log is raised or the base
 * settled when they differ. Several tests use `toBe` on purpose: when nothing has to change, the
 * functions must hand back the very same object, by which a caller can tell that there is nothing
 * to write.
 */
import { expect, it } from 'vitest'
import { focusMinutesIn, raisedFocusLog, rebuildFocusLog, settledFocusBase, withFocusRecord } from './focusLog'

const noon = new Date('2025-03-03T12:00:00')
const day = '2025-03-03'
/**
 * Answers an object keyed by id, so that several records can be spread into one.
 */
const record = (id: string, minutes: number, date = day) => ({ [id]: { id, date, minutes, updatedAt: '' } })

it('records a block once', () => {
  const records = withFocusRecord({}, 'a', 25, noon)
  expect(records.a).toMatchObject({ id: 'a', date: day, minutes: 25 })
  // The second call brings 45 minutes for a known id; the first 25 stay.
  expect(withFocusRecord(records, 'a', 45, noon)).toBe(records)
})

it('adds a session a record to the base', () => {
  const base = { [day]: { totalMinutes: 10, sessions: 1, cyclesCompleted: 2 } }
  // Only `a` and `b` count: 10 + 25 + 15 = 50 minutes in 1 + 2 = 3 sessions. `c` has no minutes,
  // and February 30 is no day.
  const records = { ...record('a', 25), ...record('b', 15), ...record('c', 0), ...record('d', 5, '2025-02-30') }
  const log = rebuildFocusLog(base, records)
  expect(log).toEqual({ [day]: { totalMinutes: 50, sessions: 3, cyclesCompleted: 2 } })
  expect(focusMinutesIn({ ...log, '2025-04-01': { totalMinutes: 7, sessions: 1 } }, '2025-03')).toBe(50)
})

it('never takes minutes from the log', () => {
  const log = { [day]: { totalMinutes: 60, sessions: 2 } }
  expect(raisedFocusLog(log, {}, record('a', 25))).toBe(log)
  const spans = [{ start: 600, end: 620 }]
  // The record's 25 minutes exceed the log's 20, so the total rises to 25 rather than 45. The
  // spans, which only the log knows, are kept.
  expect(raisedFocusLog({ [day]: { totalMinutes: 20, sessions: 1, spans } }, {}, record('a', 25))).toEqual({
    [day]: { totalMinutes: 25, sessions: 1, spans },
  })
})

it('takes into the base what others have added', () => {
  const log = { [day]: { totalMinutes: 70, sessions: 3, tasksCompleted: 4 } }
  const records = record('a', 25)
  // Base and record explain 10 + 25 = 35 of the 70 minutes. The new base is the log less the
  // record: 70 - 25 = 45 minutes and 3 - 1 = 2 sessions, so that rebuilding gives 70 and 3 again.
  const base = settledFocusBase(log, { [day]: { totalMinutes: 10, sessions: 1 } }, records)
  expect(base).toEqual({ [day]: { totalMinutes: 45, sessions: 2, tasksCompleted: 4 } })
  expect(rebuildFocusLog(base, records)).toEqual(log)
  expect(settledFocusBase(log, base, records)).toBe(base)
})

it('passes over an empty entry of the base', () => {
  // The null entry must be filtered out before anything reads its minutes.
  const log = raisedFocusLog({}, { '2025-03-02': null as never }, record('a', 25))
  expect(log).toEqual({ [day]: { totalMinutes: 25, sessions: 1 } })
})
