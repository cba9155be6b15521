// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useSharedState } from '../../core'
import type { FocusLog } from '../../routines'
import type { FocusRecords } from '../calmRecords'
import { useFocusLayers } from './useFocusLayers'

const day = '2025-03-03'
const entry = (totalMinutes: number, sessions: number) => ({ [day]: { totalMinutes, sessions } })
/**
 * A block of 25 minutes: counted on top of a base, it adds 25 minutes and one session to the day.
 */
const record = { a: { id: 'a', date: day, minutes: 25, updatedAt: '' } }

/**
 * Runs the hook on a real shared state, so that a log it sets comes back to it as input. The
 * records are props and change by a rerender.
 */
function openLayers(firstLog: FocusLog) {
  const { result, rerender } = renderHook(
    ({ focusRecords }: { focusRecords: FocusRecords }) => {
      const [focusLog, setFocusLog] = useSharedState(firstLog)
      useFocusLayers({ dataLoaded: true, focusLog, setFocusLog, focusRecords })
      return { focusLog, setFocusLog }
    },
    { initialProps: { focusRecords: {} } },
  )
  return {
    log: () => result.current.focusLog,
    setLog: (log: FocusLog) => act(() => result.current.setFocusLog(log)),
    setRecords: (focusRecords: FocusRecords) => rerender({ focusRecords }),
    // A second on the fake clock is enough for the log to count as rested.
    rest: () => act(() => vi.advanceTimersByTime(1000)),
  }
}
const storedBase = () => JSON.parse(localStorage.getItem('hush-focus-base') ?? 'null')

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers()
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

it('keeps a session of the classic layout and adds the blocks of its own', () => {
  const layers = openLayers(entry(10, 1))
  expect(storedBase()).toEqual(entry(10, 1))
  layers.setRecords(record)
  expect(layers.log()).toEqual(entry(35, 2))
  // Another 30 minutes and one session. At rest the base becomes what the record doesn't account
  // for: 65 − 25 = 40 minutes and 3 − 1 = 2 sessions.
  layers.setLog(entry(65, 3))
  layers.rest()
  expect(layers.log()).toEqual(entry(65, 3))
  expect(storedBase()).toEqual(entry(40, 2))
})

it('does not count a block twice whose log comes from another window before its record', () => {
  const layers = openLayers(entry(10, 1))
  layers.setLog(entry(35, 2))
  // Still short of the rest. A base settled now would be 35 minutes, and the record would then
  // raise the log to 60.
  act(() => vi.advanceTimersByTime(900))
  layers.setRecords(record)
  layers.rest()
  expect(layers.log()).toEqual(entry(35, 2))
  expect(storedBase()).toEqual(entry(10, 1))
})
