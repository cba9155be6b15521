/*
 * Checks the pauses and the reset of `createCycleBreaker` with a clock set by hand.
 */
import { expect, it } from 'vitest'
import { createCycleBreaker } from './cycleBreaker'

it('waits longer with each failure, longest when the server counts requests', () => {
  let now = 0
  // With `random` at 0 each pause is half its longest value.
  const breaker = createCycleBreaker({ now: () => now, random: () => 0 })
  const failures = [new Error('No network'), new Error('No network'), { status: 429 }, new Error('HTTP 429'), 'odd']
  // Both kinds share one count: the third failure gives 15,000 * 2^2 / 2 = 30,000, the fifth 2000
  // * 2^4 / 2 = 16,000.
  expect(failures.map(breaker.onFailure)).toEqual([1000, 2000, 30_000, 60_000, 16_000])
  // The last, shorter pause doesn't shorten the earlier one, but gives the reason.
  expect(breaker.beforeCycle()).toEqual({ allowed: false, waitMs: 60_000, reason: 'error' })
  now = 60_000
  expect(breaker.beforeCycle()).toEqual({ allowed: true })
  breaker.onSuccess()
  expect(breaker.onFailure(new Error('id 4290'))).toBe(1000)
})
