/*
 * Drives the four guards with made-up minutes in place of a clock and compares their answers with
 * the expected run. The counts and latches live in the module and outlast a test, so each test
 * keeps to a guard of its own; a second test of the same guard would need another id.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import {
  checkReconcileWarGuard,
  checkRetirementHealBreaker,
  clearGlitchHealAttempts,
  isDeletePropagationLatched,
  noteDeletePropagation,
  noteGlitchHealAttempt,
  takeDeleteLatchTrip,
  takeRetirementHealTrip,
  takeWarGuardTrip,
} from './rowGuards'

const minutes = (count: number) => count * 60_000
const [warn, error] = [vi.spyOn(console, 'warn'), vi.spyOn(console, 'error')]
beforeEach(() => {
  for (const log of [warn, error]) log.mockReset().mockReturnValue()
})

it('gives a vanished row up after three attempts in ten minutes', () => {
  const attempt = (minute: number) => noteGlitchHealAttempt('tasks:a', minutes(minute))
  // Minute 5 brings the third attempt, but only five minutes have passed; minute 10 meets both
  // conditions. Minute 11 is answered by the latch, without a second warning.
  expect([0, 2, 5, 10, 11].map(attempt)).toEqual([false, false, false, true, true])
  expect(warn.mock.calls).toEqual([
    [expect.stringMatching(/^\[push\] GUARD: glitch-heal latch — tasks:a .* 4 attempts over 10 min/)],
  ])
  clearGlitchHealAttempts('tasks:a')
  expect(attempt(12)).toBe(false)
})

it('leaves both copies of a task for ten minutes when they keep coming back', () => {
  const collide = (id: string) => (minute: number) => checkReconcileWarGuard(id, minutes(minute))
  // The third hit, at 9, suppresses until 19, so 18 isn't counted; 19, 20 and 21 are three new
  // hits.
  expect([0, 4, 9, 18, 19, 20, 21].map(collide('a'))).toEqual([false, false, true, true, false, false, true])
  // At 11 the hit of minute 0 has left the window, and two remain.
  expect([0, 6, 11].map(collide('b'))).toEqual([false, false, false])
  expect([takeWarGuardTrip(), takeWarGuardTrip()]).toEqual([true, false])
})

it('stops bringing back a row whose successor was deleted', () => {
  const heal = (minute: number) => checkRetirementHealBreaker('tasks:a', minute === 0 ? 'b' : null, minutes(minute))
  expect([0, 1, 2, 100].map(heal)).toEqual([false, false, true, true])
  // The successor was given at minute 0 only, so the message needs the remembered one.
  expect(error).toHaveBeenCalledWith(expect.stringContaining('successor b'))
  expect([takeRetirementHealTrip(), takeRetirementHealTrip()]).toEqual([true, false])
})

it('stops deleting a row that returns each time', () => {
  const latched = [0, 1, 2, 3].map(minute => {
    noteDeletePropagation('tasks:a', 'tombstoned', minutes(minute))
    return isDeletePropagationLatched('tasks:a')
  })
  expect(latched).toEqual([false, false, false, true])
  expect([takeDeleteLatchTrip(), takeDeleteLatchTrip()]).toEqual([true, false])
})
