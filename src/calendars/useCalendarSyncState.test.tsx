// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useCalendarSyncState } from './useCalendarSyncState'

test('addresses of older versions are read', () => {
  const { result } = renderHook(() => useCalendarSyncState())
  const slice = (name: string) => result.current.slices.find(({ key }) => key === `dar-adarave-${name}`)
  act(() => {
    slice('sync-url')?.load('"https://example.org/a.ics"')
    slice('task-calendar-url')?.load('https://example.org/b')
    slice('primary-cal-meta')?.load('{"name":"Work"}')
  })
  expect(result.current).toMatchObject({
    syncUrl: 'https://example.org/a.ics',
    taskCalendarUrl: 'https://example.org/b',
    primaryCalendarMeta: { name: 'Work', color: 'bg-gray-600', enabled: true },
  })
  expect(slice('sync-url')?.text()).toBe('https://example.org/a.ics')
})
