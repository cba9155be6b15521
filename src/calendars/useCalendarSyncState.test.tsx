// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { recentCompletions, useCalendarSyncState } from './useCalendarSyncState'

test.each([
  [30, ['a::2024-04-10', 'bare', 'x::y']],
  [0, ['a::2024-04-10', 'b::2020-01-01', 'bare', 'x::y']],
])('with a retention of %d days', (days, kept) => {
  const uids = ['a::2024-04-10', 'b::2020-01-01', 'bare', 'x::y']
  expect(recentCompletions(uids, days, new Date('2024-05-10T00:00:00Z'))).toEqual(kept)
})

test('addresses of older versions are read, and completions are kept as a set', () => {
  const { result } = renderHook(() => useCalendarSyncState())
  const slice = (name: string) => result.current.slices.find(({ key }) => key === `dar-adarave-${name}`)
  act(() => {
    slice('sync-url')?.load('"https://example.org/a.ics"')
    slice('task-calendar-url')?.load('https://example.org/b')
    slice('task-completed-uids')?.load('["bare"]')
    slice('primary-cal-meta')?.load('{"name":"Work"}')
  })
  expect(result.current).toMatchObject({
    syncUrl: 'https://example.org/a.ics',
    taskCalendarUrl: 'https://example.org/b',
    completedTaskUids: new Set(['bare']),
    primaryCalendarMeta: { name: 'Work', color: 'bg-gray-600', enabled: true },
  })
  expect(slice('sync-url')?.text()).toBe('https://example.org/a.ics')
  expect(slice('task-completed-uids')?.text()).toBe('["bare"]')
})
