// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { useSharedState } from '../../core'
import type { Task } from '../../tasks'
import { useDeviceEvents } from './useDeviceEvents'

const today = '2026-03-11'

it('tells the notes vault no more of a calendar that is hidden, also of days that nobody looks at now', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${today}T12:00`) })
  vi.stubGlobal('TolvaneNative', {
    getCalendars: () => '[{"id":"work"},{"id":"private"}]',
    getEvents: (date: string) =>
      JSON.stringify([{ id: `secret-${date}`, title: 'Secret', start: `${date}T10:00`, calendarId: 'private' }]),
  })
  const { result, rerender, unmount } = renderHook(
    ({ selected }) => {
      const [calendarFilter, setCalendarFilter] = useSharedState<string[]>([])
      const [, setTasks] = useSharedState<Task[]>([])
      const shown = { today, selectedDate: new Date(`${selected}T12:00`), visibleDays: 1, weekStartDay: 1 }
      const view = { effectiveViewMode: 'day', weekViewMode: 'week', schedViewActive: false, schedDaysShown: 7 }
      useDeviceEvents({
        ...{ ...shown, ...view, monthViewRange: null, dataLoaded: true },
        ...{ calendarFilter, setCalendarFilter, setTasks },
      })
      return setCalendarFilter
    },
    { initialProps: { selected: '2026-02-20' } },
  )
  const told = () => localStorage.getItem('tolvane-calendar-projection-cache') ?? ''
  await vi.waitFor(() => expect(told()).toContain('secret-2026-02-20'))
  rerender({ selected: today })
  await vi.waitFor(() => expect(told()).toContain(`secret-${today}`))
  result.current(['work'])
  await vi.waitFor(() => expect(told()).not.toContain(`secret-${today}`))
  expect(told()).not.toContain('Secret')
  unmount()
})
