/*
 * Fills the budget to its limit twice, an hour apart on a faked clock, so that the first 300
 * samples lie in the future and must not count.
 */
import { expect, it, vi } from 'vitest'
import { recordVaultRequest } from './requestBudget'

it('counts the requests of one minute, also after the clock was set back', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 2, 10, 9) })
  const ask = (times: number) => Array.from({ length: times }, () => recordVaultRequest('list'))
  ask(300)
  vi.setSystemTime(Date.UTC(2026, 2, 10, 8))
  ask(300)
  expect(warn).not.toHaveBeenCalled()
  ask(1)
  expect(warn).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
