// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { act, renderHook } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { useSharedState } from '../core'
import type { CalendarConfigByUser } from './perUser'
import { useCalendarSyncState } from './useCalendarSyncState'
import { useCalendarsByUser } from './useCalendarsByUser'

interface User {
  meUserSyncId: string | null
  isMeUnknown?: boolean
  isEverybodys?: boolean
  multiUserEnabled?: boolean
}

/** Another device of the same user. */
function openDevice(user: User = { meUserSyncId: 'ann' }, mayTravel = true) {
  const { result, rerender } = renderHook(
    ({ meUserSyncId, isMeUnknown, isEverybodys, multiUserEnabled = true }: User) => {
      const settings = useCalendarSyncState()
      const [syncCalendarCreds, setSyncCalendarCreds] = useSharedState(mayTravel)
      const household = {
        dataLoaded: true,
        multiUserEnabled,
        meUserSyncId,
        isMeUnknown,
        isEverybodys,
        setTasks: settings.setSyncUrl,
      }
      const wasTwin = (removed: string, other: string) => removed === 'ann-again' && other === 'ann'
      const input = { ...household, wasTwin, syncCalendarCreds, setSyncCalendarCreds } as never
      return { settings, mayTravel: syncCalendarCreds, byUser: useCalendarsByUser(input, settings) }
    },
    { initialProps: user },
  )
  const slice = () => result.current.byUser.slices[0]
  return {
    result,
    mayTravel: () => result.current.mayTravel,
    config: () => slice()?.now() as CalendarConfigByUser,
    changeUser: (meUserSyncId: string) => act(async () => rerender({ meUserSyncId })),
    rerender,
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

test('what has travelled unasked is taken back once by each device, and stays on it', async () => {
  const entry = {
    updatedAt: '2026-03-01T00:00:00.000Z',
    icsCalendars: [{ id: 'school', url: 'https://school.example/a.ics', username: 'ann', password: 'sealed:one' }],
    auth: { username: 'ann', appPassword: 'sealed:two', caldavBaseUrl: '' },
  }
  localStorage.clear()
  const phone = openDevice({ meUserSyncId: null }, false)
  await phone.take({ ann: entry, bo: entry })
  await phone.changeUser('ann')
  expect(JSON.stringify(phone.config().ann)).not.toContain('sealed:')
  expect(phone.config().bo).toBe(entry)
  const { icsCalendars, auth: taskCalendarAuth } = entry
  expect(phone.result.current.settings).toMatchObject({ icsCalendars, taskCalendarAuth })

  // At another device, the user has agreed since.
  const agreed = { ann: { ...phone.config().ann, ...entry, updatedAt: '2026-03-02T00:00:00.000Z' } }
  await phone.take(agreed)
  expect(phone.config()).toBe(agreed)
})

test('whoever takes over the device finds their own calendars, and takes none away', async () => {
  const device = openDevice()
  const feed = { id: 'school', url: 'https://school.example/a.ics', username: 'ann', password: 'sealed:one' }
  const auth = { username: 'ann', appPassword: 'sealed:two', caldavBaseUrl: '' }
  await act(async () => {
    device.result.current.byUser.changeSyncCalendarCreds(false)
    device.result.current.settings.setIcsCalendars([{ ...feed, passwordHost: 'school.example' }])
    device.result.current.settings.setTaskCalendarAuth(auth)
  })
  const bobs = { syncUrl: 'https://football.example/b.ics', updatedAt: '2026-03-01T00:00:00.000Z' }
  await device.take({ ...device.config(), bob: bobs })

  await device.changeUser('bob')
  expect(device.result.current.settings).toMatchObject({ syncUrl: bobs.syncUrl, icsCalendars: [] })
  expect(device.result.current.settings.taskCalendarAuth.appPassword).toBe('')
  expect(device.config()).toMatchObject({ bob: bobs, ann: { icsCalendars: [{ id: 'school' }] } })

  await device.changeUser('ann')
  expect(device.result.current.settings).toMatchObject({ syncUrl: '', icsCalendars: [feed], taskCalendarAuth: auth })
  expect(device.config()).toMatchObject({ bob: bobs })
})

test('what a device had before it joined others comes back once it is known whose it is', async () => {
  localStorage.clear()
  const device = openDevice({ meUserSyncId: null })
  const address = () => device.result.current.settings.syncUrl
  await act(async () => device.result.current.settings.setSyncUrl('https://bo.example/b.ics'))
  await act(async () => {
    device.result.current.settings.slices[0]?.take('https://ann.example/a.ics')
    device.rerender({ meUserSyncId: null, isMeUnknown: true })
  })
  await device.take({ ann: { syncUrl: 'https://ann.example/a.ics', updatedAt: '2026-03-01T00:00:00.000Z' } })
  expect(address()).toBe('https://ann.example/a.ics')
  await device.changeUser('bo')
  expect(address()).toBe('https://bo.example/b.ics')
  expect(device.config()).toMatchObject({ ann: { syncUrl: 'https://ann.example/a.ics' }, bo: { syncUrl: address() } })
})

test('a device that is nobody’s own goes back to its own calendars, and keeps none of a former user', async () => {
  localStorage.clear()
  const device = openDevice({ meUserSyncId: null })
  const address = () => device.result.current.settings.syncUrl
  await act(async () => device.result.current.settings.setSyncUrl('https://kitchen.example/k.ics'))
  await act(async () => {
    device.result.current.settings.slices[0]?.take('https://ann.example/a.ics')
    device.rerender({ meUserSyncId: null, isMeUnknown: true })
  })
  await act(async () => device.rerender({ meUserSyncId: null, isMeUnknown: true, isEverybodys: true }))
  expect(address()).toBe('https://kitchen.example/k.ics')
  await act(async () => device.rerender({ meUserSyncId: null, isEverybodys: true }))
  expect(address()).toBe('https://kitchen.example/k.ics')

  await device.changeUser('ann')
  expect(device.config()).toMatchObject({ ann: { syncUrl: address() } })
  await act(async () => device.rerender({ meUserSyncId: null, isEverybodys: true }))
  expect(address()).toBe('https://kitchen.example/k.ics')
  expect(device.config()).toMatchObject({ ann: { syncUrl: 'https://kitchen.example/k.ics' } })
})

test('while somebody has the tablet that is everybody’s, its calendars wait with their logins', async () => {
  localStorage.clear()
  const tablet = openDevice({ meUserSyncId: null, isEverybodys: true })
  const settings = () => tablet.result.current.settings
  const family = { id: 'family', url: 'https://family.example/f.ics', username: 'all', password: 'sealed:one' }
  const auth = { username: 'all', appPassword: 'sealed:two', caldavBaseUrl: '' }
  const stamp = { updatedAt: '2026-03-01T00:00:00.000Z' }
  await act(async () => {
    settings().setSyncUrl('https://kitchen.example/k.ics')
    settings().setIcsCalendars([family])
    settings().setTaskCalendarAuth(auth)
  })
  await tablet.take({ bo: { syncUrl: 'https://school.example/b.ics', ...stamp }, ann: stamp })
  // The switch is off before somebody says who they are.
  await act(async () => tablet.rerender({ meUserSyncId: null }))
  await tablet.changeUser('bo')
  expect(settings()).toMatchObject({ syncUrl: 'https://school.example/b.ics', icsCalendars: [] })
  expect(settings().taskCalendarAuth.appPassword).toBe('')
  await tablet.changeUser('ann')
  expect(settings()).toMatchObject({ syncUrl: '', icsCalendars: [] })
  expect(JSON.stringify(tablet.config())).not.toMatch(/kitchen|family/)
  await act(async () => tablet.rerender({ meUserSyncId: null, isEverybodys: true }))
  const { syncUrl, icsCalendars, taskCalendarAuth } = settings()
  expect([syncUrl, icsCalendars, taskCalendarAuth]).toMatchObject(['https://kitchen.example/k.ics', [family], auth])

  localStorage.clear()
  const phone = openDevice()
  await act(async () => phone.result.current.settings.setSyncUrl('https://ann.example/a.ics'))
  await act(async () => phone.rerender({ meUserSyncId: null, isEverybodys: true }))
  expect(phone.result.current.settings.syncUrl).toBe('')
})

test('after a slip to "everybody", logins travel on, and nobody types them again; for anybody else they rest', async () => {
  const feed = { id: 'school', url: 'https://school.example/a.ics', username: 'ann', password: 'sealed:one' }
  const auth = { username: 'ann', appPassword: 'sealed:two', caldavBaseUrl: '', passwordHost: '' }
  const stamp = { updatedAt: '2026-03-01T00:00:00.000Z' }
  const slip = async (mayTravel: boolean, next: string) => {
    localStorage.clear()
    const phone = openDevice({ meUserSyncId: 'ann' }, mayTravel)
    await act(async () => {
      phone.result.current.settings.setIcsCalendars([{ ...feed, passwordHost: 'school.example' }])
      phone.result.current.settings.setTaskCalendarAuth(auth)
    })
    await phone.take({ ...phone.config(), bo: { syncUrl: 'https://school.example/b.ics', ...stamp } })
    await act(async () => phone.rerender({ meUserSyncId: null, isEverybodys: true }))
    expect(JSON.stringify(phone.result.current.settings)).not.toContain('sealed:')
    await phone.changeUser(next)
    return phone
  }
  for (const mayTravel of [true, false]) {
    const phone = await slip(mayTravel, 'ann')
    expect(phone.mayTravel()).toBe(mayTravel)
    expect(phone.result.current.settings).toMatchObject({ icsCalendars: [feed], taskCalendarAuth: auth })
    expect(JSON.stringify(phone.config()).includes('sealed:')).toBe(mayTravel)
  }
  for (const other of ['bo', 'eve, who has no calendars']) {
    const phone = await slip(true, other)
    expect([other, phone.mayTravel()]).toEqual([other, false])
    expect(JSON.stringify(phone.result.current.settings)).not.toContain('sealed:')
  }
})

test('ten minutes after a device has become everybody’s, no name opens calendars that have a password', async () => {
  const login = (host: string) => ({ username: 'ann', password: 'sealed:one', passwordHost: host })
  const school = { id: 'school', url: 'https://school.example/a.ics', ...login('school.example') }
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  for (const [minutes, isKnown] of [
    [9, true],
    [11, false],
  ] as const) {
    localStorage.clear()
    const tablet = openDevice({ meUserSyncId: 'ann' }, false)
    const settings = () => tablet.result.current.settings
    await act(async () => {
      settings().setSyncUrl('https://work.example/a.ics')
      settings().setCalendarUrlAuth(login('work.example'))
      settings().setIcsCalendars([school])
    })
    await tablet.take({ ...tablet.config(), bo: { updatedAt: '2026-03-01T00:00:00.000Z' } })
    await tablet.changeUser('bo')
    await tablet.changeUser('ann')
    expect(settings()).toMatchObject({ calendarUrlAuth: login('work.example'), icsCalendars: [school] })

    await act(async () => tablet.rerender({ meUserSyncId: null, isEverybodys: true }))
    expect(JSON.stringify(settings())).not.toContain('sealed:')
    vi.setSystemTime(Date.now() + minutes * 60_000)
    // Whoever has it for a moment makes the others no younger.
    await tablet.changeUser('bo')
    await tablet.changeUser('ann')
    expect(settings()).toMatchObject({ syncUrl: 'https://work.example/a.ics', icsCalendars: [{ id: 'school' }] })
    expect([minutes, JSON.stringify(settings()).includes('sealed:')]).toEqual([minutes, isKnown])
  }
})

test('what waits for a tablet gives way to what it was given while nobody shared the planner', async () => {
  localStorage.clear()
  const tablet = openDevice({ meUserSyncId: null, isEverybodys: true })
  const settings = () => tablet.result.current.settings
  await act(async () => settings().setSyncUrl('https://kitchen.example/k.ics'))
  await tablet.take({ bo: { syncUrl: 'https://school.example/b.ics', updatedAt: '2026-03-01T00:00:00.000Z' } })
  await tablet.changeUser('bo')
  await act(async () => tablet.rerender({ meUserSyncId: 'bo', multiUserEnabled: false }))
  await act(async () => settings().setSyncUrl('https://family.example/f.ics'))
  await act(async () => tablet.rerender({ meUserSyncId: null, isEverybodys: true }))
  expect(settings().syncUrl).toBe('https://family.example/f.ics')
})

test('a login that leaves an address makes the calendars of its user no younger than what others have changed', async () => {
  localStorage.clear()
  const updatedAt = '2026-03-01T00:00:00.000Z'
  const feed = { id: 'school', url: 'https://ann:s3cret@school.example/a.ics', color: 'bg-blue-600', enabled: true }
  const laptop = openDevice()
  await act(async () => {
    laptop.result.current.settings.slices.find(({ key }) => key.endsWith('ics-calendars'))?.take([feed])
    laptop.result.current.byUser.slices[0]?.take({ ann: { icsCalendars: [feed], updatedAt } })
  })
  await vi.waitFor(() =>
    expect(laptop.config().ann?.icsCalendars?.[0]).toMatchObject({ password: expect.stringMatching(/^sealed:/) }),
  )
  expect(laptop.config().ann?.updatedAt).toBe('2026-03-01T00:00:00.001Z')
  expect(laptop.config().ann?.icsCalendars?.[0]?.url).toBe('https://school.example/a.ics')
})

test('who stood in the list twice keeps the calendars when one of both is removed', async () => {
  localStorage.clear()
  const device = openDevice({ meUserSyncId: 'ann-again' })
  await act(async () => device.result.current.settings.setSyncUrl('https://ann.example/a.ics'))
  await device.changeUser('ann')
  expect(device.result.current.settings.syncUrl).toBe('https://ann.example/a.ics')
})

test('what others had while nobody shared the planner takes the place of nobody’s calendars', async () => {
  localStorage.clear()
  const device = openDevice({ meUserSyncId: 'bo' })
  const address = () => device.result.current.settings.syncUrl
  await device.take({ ann: { syncUrl: 'https://ann.example/a.ics', updatedAt: '2026-03-01T00:00:00.000Z' } })
  await act(async () => device.result.current.settings.setSyncUrl('https://bo.example/b.ics'))
  await act(async () => device.rerender({ meUserSyncId: 'bo', multiUserEnabled: false }))
  await act(async () => device.result.current.settings.slices[0]?.take('https://ann.example/a.ics'))
  await act(async () => device.rerender({ meUserSyncId: 'bo' }))
  expect(address()).toBe('https://bo.example/b.ics')
  expect(device.config()).toMatchObject({ ann: { syncUrl: 'https://ann.example/a.ics' }, bo: { syncUrl: address() } })
})

test('who comes back under another id after a restore keeps the calendars', async () => {
  localStorage.clear()
  const device = openDevice({ meUserSyncId: 'ann', multiUserEnabled: false })
  const calendars = { syncUrl: 'https://ann.example/a.ics', updatedAt: '2026-03-01T00:00:00.000Z' }
  await act(async () => device.result.current.settings.setSyncUrl(calendars.syncUrl))
  await device.take({ 'ann-again': calendars })
  await device.changeUser('ann')
  expect(device.result.current.settings.syncUrl).toBe(calendars.syncUrl)
})
