// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { focusEnding } from './focusBlock'

/**
 * Without a zone this is local time, so the recorded day is March 3 wherever the test runs.
 */
const start = new Date('2025-03-03T12:00:00')
const block = { id: 'a', minutes: 25, startsAt: start.getTime(), endsAt: start.getTime() + 25 * 60_000 }
const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? 'null')

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ now: start })
})
afterEach(() => vi.useRealTimers())

it('records a running block when its account leaves the device, from its first whole minute on', () => {
  expect(focusEnding.underWay?.()).toBeNull()
  localStorage.setItem('hush-focus-session', JSON.stringify(block))
  // The block has just begun: zero whole minutes leave nothing to record.
  expect(focusEnding.underWay?.()).toBeNull()
  vi.setSystemTime(block.startsAt + 10.9 * 60_000)
  // `underWay` only answers a function; calling that one ends the block. 10.9 minutes are floored
  // to 10.
  focusEnding.underWay?.()?.()
  expect(stored('hush-focus-records')).toMatchObject({ a: { date: '2025-03-03', minutes: 10 } })
  expect(stored('hush-focus-session')).toBeNull()
})
