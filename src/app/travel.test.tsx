// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { i18n } from '../core'
import { startTranslation } from '../core/translation'
import { reminderSettingsDefaults } from '../reminders/reminderSettings'
import { usePhoneSchedule } from '../reminders/usePhoneSchedule'
import { usePlanner } from './App'

/**
 * Read when the module loads, before the test switches zones, so that afterEach has the starting
 * value to put back.
 */
const { TZ } = process.env

beforeAll(startTranslation)
afterEach(async () => {
  // In a phone shell, the planner fetches what answers its requests.
  await vi.dynamicImportSettled()
  process.env.TZ = TZ
  localStorage.clear()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

it('reminds by the clock of the place, also on a journey', async () => {
  vi.useFakeTimers({ now: new Date('2026-03-11T13:00:00+01:00') })
  const task = { id: 'a', title: 'a', date: '2026-03-11', startTime: '15:00', duration: 60 }
  localStorage.setItem('dar-adarave-tasks', JSON.stringify([task]))
  localStorage.setItem('dar-adarave-reminder-settings', JSON.stringify({ ...reminderSettingsDefaults, enabled: true }))
  const syncReminders = vi.fn<(list: string) => void>()
  vi.stubGlobal('TolvaneNative', { syncReminders })
  const { result, unmount } = renderHook(() => {
    const planner = usePlanner()
    usePhoneSchedule({ ...planner.app, ...planner.feature, language: 'en', t: i18n.t })
    return planner
  })
  // Reads only the latest list handed to the phone, or an empty one before the first call.
  // toISOString is always in UTC, so the expected times keep their meaning when TZ changes.
  const phoneRingsAt = () =>
    JSON.parse(syncReminders.mock.lastCall?.[0] ?? '[]').map(({ triggerAtMillis }: { triggerAtMillis: number }) =>
      new Date(triggerAtMillis).toISOString().slice(11, 16),
    )
  async function shownAt(moment: string) {
    vi.setSystemTime(new Date(moment))
    // Setting the system time fires no timers. Advancing it does, so the reminders are read 31
    // seconds after the given moment.
    await act(() => vi.advanceTimersByTimeAsync(31_000))
    return result.current.feature.activeReminders.now().map(({ type }) => type)
  }
  // The starting zone is an hour ahead of UTC: 15:00 there is 14:00Z, with an earlier reminder at
  // 13:45Z.
  await shownAt('2026-03-11T12:10:00Z')
  expect(phoneRingsAt()).toEqual(['13:45', '14:00'])
  // London is on UTC in March, so the same 15:00 task now starts at 15:00Z and both alarms move an
  // hour later.
  process.env.TZ = 'Europe/London'
  await shownAt('2026-03-11T13:00:00Z')
  expect(phoneRingsAt()).toEqual(['14:45', '15:00'])
  // 14:00Z was the start in the zone left behind, so nothing may show yet.
  expect(await shownAt('2026-03-11T14:00:00Z')).toEqual([])
  expect(await shownAt('2026-03-11T15:00:00Z')).toEqual(['start'])
  unmount()
})
