// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useSharedState } from '../../core'
import type { Task } from '../../tasks'
import { useDeviceEvents } from './useDeviceEvents'

const today = '2026-03-11'

beforeEach(() => {
  // Only the date stands still. Timeouts run on, as the reading of a phone pauses with one between
  // its turns.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${today}T12:00`) })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

/**
 * The filter and the tasks are real shared state, so what the hook sets comes back to it as in the
 * app. Rendering again with another `selected` moves the view.
 */
const open = (selected: string) =>
  renderHook(
    ({ selected }) => {
      const [calendarFilter, setCalendarFilter] = useSharedState<string[]>([])
      const [tasks, setTasks] = useSharedState<Task[]>([])
      const shown = { today, selectedDate: new Date(`${selected}T12:00`), visibleDays: 1, weekStartDay: 1 }
      const view = { effectiveViewMode: 'day', weekViewMode: 'week', schedViewActive: false, schedDaysShown: 7 }
      useDeviceEvents({
        ...{ ...shown, ...view, monthViewRange: null, dataLoaded: true },
        ...{ calendarFilter, setCalendarFilter, setTasks },
      })
      return { tasks, setCalendarFilter }
    },
    { initialProps: { selected } },
  )

it('tells the notes vault no more of a calendar that is hidden, also of days that nobody looks at now', async () => {
  vi.stubGlobal('TolvaneNative', {
    getCalendars: () => '[{"id":"work"},{"id":"private"}]',
    // Each day has one event whose id bears the date, so the stored text shows which days it
    // holds.
    getEvents: (date: string) =>
      JSON.stringify([{ id: `secret-${date}`, title: 'Secret', start: `${date}T10:00`, calendarId: 'private' }]),
  })
  const { result, rerender, unmount } = open('2026-02-20')
  const told = () => localStorage.getItem('tolvane-calendar-projection-cache') ?? ''
  await vi.waitFor(() => expect(told()).toContain('secret-2026-02-20'))
  rerender({ selected: today })
  await vi.waitFor(() => expect(told()).toContain(`secret-${today}`))
  result.current.setCalendarFilter(['work'])
  await vi.waitFor(() => expect(told()).not.toContain(`secret-${today}`))
  // All events share this title, so this covers February too, which was stored first and is no
  // longer in view.
  expect(told()).not.toContain('Secret')
  unmount()
})

it('shows events by the clock of a device that has just travelled', async () => {
  vi.stubGlobal('TolvaneNative', {
    getCalendars: () => '[{"id":"work"}]',
    getEvents: (date: string) => {
      // Noon UTC as the local hour, without a zone: "13" in Berlin and "12" in London, where
      // summer time has not begun on 11 March.
      const hour = String(new Date('2026-03-11T12:00:00Z').getHours()).padStart(2, '0')
      return JSON.stringify(date === today ? [{ id: 'call', start: `${date}T${hour}:00`, calendarId: 'work' }] : [])
    },
  })
  vi.stubEnv('TZ', 'Europe/Berlin')
  const { result, rerender, unmount } = open(today)
  const times = () => result.current.tasks.map(task => task.startTime)
  await vi.waitFor(() => expect(times()).toEqual(['13:00']))
  vi.stubEnv('TZ', 'Europe/London')
  // The selected day is the same as before; only the zone differs, and that has to be enough for
  // the events to be read again.
  rerender({ selected: today })
  await vi.waitFor(() => expect(times()).toEqual(['12:00']))
  unmount()
})
