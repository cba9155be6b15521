/*
 * Checks what is cleared when a day ends, which stamps that leaves, and how long a local edit is
 * guarded.
 */
import { expect, it } from 'vitest'
import { localMidnightIso } from '../../lib/civilDate'
import {
  armLocalEditGuard,
  isLocalEditGuardActive,
  pruneRoutineCompletions,
  stampRemovedTodayRoutines,
} from './dayReset'

/**
 * Months count from 0, so this is 2 March 2026, at ten in the morning.
 */
const now = new Date(2026, 2, 2, 10, 0)
const midnight = localMidnightIso(now)
const at = (hour: number, day = 2) => new Date(2026, 2, day, hour).toISOString()

it('keeps only the completions of today, and stamps what is cleared at midnight', () => {
  const completions = { a: '2026-03-01', b: '2026-03-02', d: '2026-03-02' }
  // Of these, "c" has a stamp but no completion, and "d" was completed today with a stamp of
  // yesterday, which is raised to midnight.
  const timestamps = { a: at(12, 1), b: at(8), c: at(12, 1), d: at(12, 1) }
  expect(pruneRoutineCompletions(completions, timestamps, now)).toEqual({
    completions: { b: '2026-03-02', d: '2026-03-02' },
    timestamps: { a: midnight, b: at(8), c: midnight, d: midnight },
  })
})

it('stamps the routines that leave the day', () => {
  expect(stampRemovedTodayRoutines({ a: at(8, 1), b: at(8, 1) }, [{ id: 'a' }, { name: 'No id' }], midnight)).toEqual({
    a: midnight,
    b: at(8, 1),
  })
})

it('guards for two seconds from the last call', () => {
  const later = (ms: number) => new Date(now.getTime() + ms)
  armLocalEditGuard(now)
  armLocalEditGuard(later(1000))
  // The second call at 1000 ms moves the end from 2000 to 3000, which itself is no longer guarded.
  expect([2999, 3000].map(ms => isLocalEditGuardActive(later(ms)))).toEqual([true, false])
})
