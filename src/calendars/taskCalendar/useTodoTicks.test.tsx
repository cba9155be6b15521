// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useTodoTicks } from './useTodoTicks'

beforeEach(() => vi.useFakeTimers({ now: new Date('2024-05-10T12:00:00Z') }))
afterEach(() => vi.useRealTimers())

test.each([
  [30, ['a::2024-04-10', 'bare', 'x::y']],
  [0, ['a::2024-04-10', 'b::2020-01-01', 'bare', 'x::y']],
])('ticks and their times are stored for %d days', (days, kept) => {
  const { result } = renderHook(() => useTodoTicks(() => days))
  const ticks = ['a::2024-04-10', 'b::2020-01-01', 'bare', 'x::y']
  const [uids, times] = result.current.slices
  act(() => {
    uids?.load(JSON.stringify(ticks))
    times?.load(JSON.stringify(Object.fromEntries(ticks.map(tick => [tick, '2024-05-01']))))
  })
  expect(JSON.parse(uids?.text() ?? '')).toEqual(kept)
  expect(Object.keys(JSON.parse(times?.text() ?? ''))).toEqual(kept)
})

test('a reopened to-do has the time of that, later than that of its tick', () => {
  const { result } = renderHook(() => useTodoTicks(() => 30))
  act(() => result.current.noteTick('a::2024-05-10', true))
  expect(result.current.completedTaskUids).toEqual(new Set(['a::2024-05-10']))
  act(() => result.current.noteTick('a::2024-05-10', false))
  expect(result.current.completedTaskUids).toEqual(new Set())
  expect(result.current.slices[1]?.text()).toBe('{"a::2024-05-10":"2024-05-10T12:00:00.001Z"}')
})
