// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { isPageBusy, reportBusy, whenIdle } from './pageBusy'

// The fake clock must be in place before `whenIdle` starts its interval.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('is busy while a field has the focus', () => {
  document.body.innerHTML = '<textarea></textarea><button></button>'
  document.querySelector('textarea')?.focus()
  expect(isPageBusy()).toBe(true)
  document.querySelector('button')?.focus()
  expect(isPageBusy()).toBe(false)
})

it('runs an action once the page has been idle for five seconds, unless it is called off', () => {
  const action = vi.fn()
  let isBusy = true
  const stop = reportBusy(() => isBusy)
  whenIdle(action)
  const callOff = whenIdle(action)
  vi.advanceTimersByTime(60_000)
  callOff()
  isBusy = false
  // Eight checks of 500 ms bring the count to 4000; the busy second after them sets it back to 0.
  vi.advanceTimersByTime(4000)
  isBusy = true
  vi.advanceTimersByTime(1000)
  isBusy = false
  vi.advanceTimersByTime(4500)
  // The count stands at 4500, one check short, and a press alone clears it though nothing reports
  // busy.
  document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  vi.advanceTimersByTime(4500)
  expect(action).not.toHaveBeenCalled()
  vi.advanceTimersByTime(500)
  expect(action).toHaveBeenCalledOnce()
  // The checks are kept in the module, so this one would outlast the test.
  stop()
})
