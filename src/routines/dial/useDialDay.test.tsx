// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { useDialDay } from './useDialDay'

const date = '2025-03-03'
const appointment = { id: 'dentist', title: 'Dentist', date, startTime: '10:00', duration: 60 }
const planner = {
  dialLayers: { frames: true },
  getFrameInstancesForDate: () => [{ frameId: 'deep', date, start: '09:00', end: '12:00', bufferMinutes: 0 }],
  // The second argument decides what comes back: with the filter on, as when it is left out, the
  // date is empty; with false the appointment is there. So dayTasks stays empty while the frame
  // still loses the hour.
  getTasksForDate: (_date: string, applyTagFilter = true) => (applyTagFilter ? [] : [appointment]),
  getDayWindow: () => null,
}
vi.mock('../../core', async load => ({
  ...(await load<object>()),
  useAppContext: () => planner,
  useFeatureContext: () => planner,
}))

it('leaves no time free in a frame that a hidden appointment takes', () => {
  const { result } = renderHook(() => useDialDay(date, false))
  expect(result.current.dayTasks).toEqual([])
  // 09:00 to 12:00 less 10:00 to 11:00 leaves an hour on either side.
  expect(result.current.frames[0]?.slots.map(({ start, end }) => [start, end])).toEqual([
    ['09:00', '10:00'],
    ['11:00', '12:00'],
  ])
})
