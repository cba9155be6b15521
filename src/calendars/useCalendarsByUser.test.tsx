// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useSharedState } from '../core'
import type { CalendarConfigByUser } from './perUser'
import { useCalendarSyncState } from './useCalendarSyncState'
import { useCalendarsByUser } from './useCalendarsByUser'

/** Another device of the same user. */
function openDevice() {
  const { result } = renderHook(() => {
    const settings = useCalendarSyncState()
    const [syncCalendarCreds, setSyncCalendarCreds] = useSharedState(true)
    const household = { dataLoaded: true, multiUserEnabled: true, meUserSyncId: 'ann', setTasks: settings.setSyncUrl }
    const input = { ...household, syncCalendarCreds, setSyncCalendarCreds } as never
    return { settings, byUser: useCalendarsByUser(input, settings) }
  })
  const slice = () => result.current.byUser.slices[0]
  return {
    result,
    config: () => slice()?.now() as CalendarConfigByUser,
    take: (config: CalendarConfigByUser) => act(async () => slice()?.take(config)),
  }
}

test('a login reaches the other devices of its user, and rests there', async () => {
  const [laptop, phone] = [openDevice(), openDevice()]
  const { setIcsCalendars, setTaskCalendarAuth } = laptop.result.current.settings
  const login = { username: 'ann', password: 'sealed:one', passwordHost: 'school.example' }
  const auth = { username: 'ann', appPassword: 'sealed:two', caldavBaseUrl: '', passwordHost: '' }
  await act(async () => {
    setIcsCalendars([{ id: 'school', url: 'https://school.example/a.ics', ...login }])
    setTaskCalendarAuth(auth)
  })
  const sent = laptop.config()
  await phone.take(sent)
  expect(phone.result.current.settings).toMatchObject({ icsCalendars: [login], taskCalendarAuth: auth })
  expect(phone.config()).toBe(sent)

  await act(async () => phone.result.current.byUser.changeSyncCalendarCreds(false))
  expect(JSON.stringify(phone.config())).not.toContain('sealed:')
  expect(phone.result.current.settings).toMatchObject({ icsCalendars: [login], taskCalendarAuth: auth })

  // The laptop still wants them to travel; the phone leaves it at that.
  await laptop.take(phone.config())
  expect(laptop.config()).toMatchObject({ ann: { updatedAt: phone.config().ann?.updatedAt, auth } })
  const settled = laptop.config()
  await phone.take(settled)
  expect(phone.config()).toBe(settled)
})
