// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { unseal } from '../platform/secrets'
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

test('a login in an address moves to where it is sealed, and the address counts as barely changed', async () => {
  const stored = '2026-03-01T00:00:00.000Z'
  localStorage.setItem('dar-adarave-ics-calendars-updated-at', stored)
  const { result } = renderHook(() => useCalendarSyncState())
  const address = (host: string) => `https://ann:${host}-secret@${host}.example/a`
  await act(async () => {
    const take = (name: string, value: unknown) =>
      result.current.slices.find(({ key }) => key === `dar-adarave-${name}`)?.take(value)
    take('sync-url', address('work'))
    take('ics-calendars', [{ id: 'school', url: address('school'), username: 'old', passwordHost: 'old.example' }])
    take('task-calendar-url', 'https://todo.example/?export')
    take('task-calendar-auth', { username: '', appPassword: '', caldavBaseUrl: address('todo') })
  })
  const passwords = () => {
    const { calendarUrlAuth, icsCalendars, taskCalendarAuth } = result.current
    return [calendarUrlAuth.password, icsCalendars[0]?.password, taskCalendarAuth.appPassword]
  }
  await vi.waitFor(async () => {
    expect(passwords()).toEqual([1, 2, 3].map(() => expect.stringMatching(/^sealed:/)))
    expect(await Promise.all(passwords().map(password => unseal(password ?? '')))).toEqual([
      'work-secret',
      'school-secret',
      'todo-secret',
    ])
  })
  expect(result.current).toMatchObject({
    syncUrl: 'https://work.example/a',
    calendarUrlAuth: { username: 'ann', passwordHost: 'work.example' },
    icsCalendars: [{ url: 'https://school.example/a', username: 'ann', passwordHost: 'school.example' }],
    taskCalendarAuth: { username: 'ann', passwordHost: 'todo.example', caldavBaseUrl: 'https://todo.example/a' },
  })
  const stampOf = (name: string) => localStorage.getItem(`dar-adarave-${name}-updated-at`)
  expect([stampOf('ics-calendars'), stampOf('sync-url')]).toEqual([
    '2026-03-01T00:00:00.001Z',
    // Later than none.
    '1970-01-01T00:00:00.001Z',
  ])

  // The server of the task calendar must not hear the login of another.
  await act(async () =>
    result.current.setTaskCalendarAuth({ username: '', appPassword: '', caldavBaseUrl: address('other') }),
  )
  expect(result.current.taskCalendarAuth).toMatchObject({ appPassword: '', caldavBaseUrl: 'https://other.example/a' })

  await act(async () => result.current.setTaskCalendarUrl(address('lists')))
  expect(result.current).toMatchObject({
    taskCalendarUrl: 'https://lists.example/a',
    taskCalendarAuth: { username: 'ann' },
  })
  expect(Date.parse(stampOf('task-calendar-url') ?? '')).toBeGreaterThan(Date.parse(stored))
  // The page still seals the password: it must not be gone by then.
  await vi.waitFor(() => expect(result.current.taskCalendarAuth.appPassword).toMatch(/^sealed:/))
})
