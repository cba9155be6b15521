// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { useClock } from './useClock'

afterEach(() => {
  vi.useRealTimers()
})

it('begins each day at midnight, however its ticks fall', () => {
  // Eight seconds before midnight is less than a full tick of 15 seconds, so the first wait must
  // be cut short.
  vi.useFakeTimers({ now: new Date(2024, 4, 9, 23, 59, 52) })
  const { result } = renderHook(useClock)
  act(() => vi.advanceTimersByTime(8000))
  expect(result.current.today).toBe('2024-05-10')
  // One millisecond before the next midnight the old date must still stand.
  act(() => vi.advanceTimersByTime(24 * 3_600_000 - 1))
  expect(result.current.today).toBe('2024-05-10')
  act(() => vi.advanceTimersByTime(1))
  expect(result.current.today).toBe('2024-05-11')
})
