// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { act, renderHook, waitFor } from '@testing-library/react'
import { IDBFactory } from 'fake-indexeddb'
import type { TFunction } from 'i18next'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

/** What each address answers: a text, a status, or nothing. */
let web: Record<string, string | number>
let asked: { address: string; login: string | null }[]
/** Without it, the page's own server asks no other. */
let relayKey: string | undefined

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.stubGlobal('indexedDB', new IDBFactory())
  vi.stubGlobal('navigator', { onLine: true, locks: { request: (_: string, work: () => unknown) => work() } })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  localStorage.clear()
  web = {}
  asked = []
  relayKey = undefined
  vi.stubGlobal('fetch', async (path: string, { headers }: { headers: Record<string, string> }) => {
    if (relayKey && headers['X-Relay-Key'] !== relayKey) {
      const refusal = { 'X-Relay-Refusal': 'A key, please', 'X-Relay-Missing': 'password' }
      return new Response('', { status: 401, headers: refusal })
    }
    const address = new URL(path, 'http://page').searchParams.get('url') ?? ''
    asked.push({ address, login: headers['X-Calendar-Auth'] ?? null })
    const answer = web[address]
    if (answer === undefined) throw new TypeError(`Failed to fetch ${address}`)
    return typeof answer === 'number' ? new Response('', { status: answer }) : new Response(answer)
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

const day = new Date(Date.now() + 2 * 86_400_000).toISOString().slice(0, 10).replaceAll('-', '')
const calendar = (...titles: string[]) => {
  const events = titles.map(title => `BEGIN:VEVENT\nUID:${title}\nSUMMARY:${title}\nDTSTART:${day}T090000\nEND:VEVENT`)
  return ['BEGIN:VCALENDAR', ...events, 'END:VCALENDAR'].join('\n')
}
const work = 'https://work.example/secret-token.ics'
const home = 'https://home.example/dav/home'

/** A window has the modules' memory for itself. */
async function openWindow() {
  vi.resetModules()
  const { useSharedState } = await import('../../core')
  const { useCalendars } = await import('../useCalendars')
  const setSyncNotification = vi.fn()
  const t = ((key: string, values = {}) => [key, ...Object.values(values)].join(' ')) as unknown as TFunction
  const { result, unmount, rerender } = renderHook(() => {
    const [tasks, setTasks] = useSharedState<{ id: string; title: string }[]>([{ id: 'own', title: 'Own' }])
    const parts = { t, language: 'en', dataLoaded: true, setSyncNotification, pushUndo() {}, markOnboardingStep() {} }
    return { tasks, ...useCalendars({ ...parts, setTasks } as unknown as Parameters<typeof useCalendars>[0]) }
  })
  return {
    result,
    unmount,
    rerender,
    titles: () => result.current.tasks.map(({ title }) => title).sort(),
    told: () => setSyncNotification.mock.lastCall?.[0],
    syncAll: () => act(() => result.current.syncAll()),
  }
}
type Window = Awaited<ReturnType<typeof openWindow>>

const addFeeds = (window: Window) =>
  act(async () => {
    window.result.current.setSyncUrl(work)
    window.result.current.setIcsCalendars([{ id: 'h', url: home, name: 'Home', username: 'ann', password: 'pass' }])
  })

test('whatever goes wrong with one calendar, its events stay and the message names it', async () => {
  web = { [work]: calendar('Meeting'), [home]: '<html>Nice calendar</html>', [`${home}?export`]: calendar('Dinner') }
  const window = await openWindow()
  await addFeeds(window)
  await window.syncAll()
  expect(window.titles()).toEqual(['Dinner', 'Meeting', 'Own'])
  expect(window.result.current.icsCalendars[0]?.url).toBe(`${home}?export`)

  const present = window.result.current.tasks
  const stamp = localStorage.getItem('dar-adarave-ics-calendars-updated-at')
  await window.syncAll()
  expect(window.result.current.tasks).toBe(present)
  expect(localStorage.getItem('dar-adarave-ics-calendars-updated-at')).toBe(stamp)

  const whole = calendar('Tea')
  for (const fault of [401, 500, '<html>Sign in</html>', whole.slice(0, -14), undefined]) {
    if (fault === undefined) delete web[`${home}?export`]
    else web[`${home}?export`] = fault
    await window.syncAll()
    expect(window.result.current.tasks).toBe(present)
    expect(window.told()).toMatchObject({
      type: 'error',
      message: expect.stringMatching(/^sync.syncPartial .*sync.calendarNamed Home/),
    })
  }
  expect(JSON.stringify(vi.mocked(console.error).mock.calls)).not.toMatch(/secret-token|dav|pass/)
  window.unmount()

  // Without a network, the next start shows the same.
  web = {}
  const next = await openWindow()
  await addFeeds(next)
  await waitFor(() => expect(next.titles()).toEqual(['Dinner', 'Meeting', 'Own']))
  await next.syncAll()
  expect(next.told()).toMatchObject({ message: expect.stringContaining('work.example') })
  act(() => next.result.current.setIcsCalendars([]))
  expect(next.titles()).toEqual(['Meeting', 'Own'])
  // What another address has is nothing of this one.
  act(() => next.result.current.setSyncUrl('https://other.example/'))
  await waitFor(() => expect(next.titles()).toEqual(['Own']))
  next.unmount()
})

test('what fails in a silent run is told until it is back, and without a network nobody is to blame', async () => {
  const network = { ...navigator }
  vi.stubGlobal('navigator', network)
  const all = { [work]: calendar('Meeting'), [home]: calendar('Dinner') }
  web = all
  const window = await openWindow()
  await addFeeds(window)
  const stateAfter = async (answers: typeof web) => {
    web = answers
    await act(() => window.result.current.syncAll({ silent: true }))
    return [window.result.current.calSyncStatus, window.result.current.calSyncFailure]
  }
  const sound = ['success', null]
  const page = '<html>Sign in</html>'
  expect(await stateAfter(all)).toEqual(sound)
  const one = ['error', 'sync.syncPartial sync.eventsCount 1 sync.calendarNamed Home']
  expect(await stateAfter({ ...all, [home]: 401 })).toEqual(one)
  expect(await stateAfter({ ...all, [home]: page })).toEqual(one)
  expect(await stateAfter(all)).toEqual(sound)
  const neither = ['error', 'work.example and Homecommon.colonsync.notIcalError']
  expect(await stateAfter({ [work]: page, [home]: page })).toEqual(neither)
  const both = 'sync.syncFailedWith sync.calendarNamed work.example and sync.calendarNamed Home'
  expect(await stateAfter({ [work]: page, [home]: 401 })).toEqual(['error', both])
  const large = calendar(...Array.from({ length: 1001 }, (_, index) => `Spam ${index}`))
  const tooLarge = ['error', 'work.example and Homecommon.colonsync.calendarTooLarge']
  expect(await stateAfter({ [work]: large, [home]: large })).toEqual(tooLarge)
  network.onLine = false
  expect(await stateAfter({})).toEqual(['error', null])
  expect(window.told()).toBeUndefined()
  await window.syncAll()
  expect(window.told()).toMatchObject({ type: 'error', message: 'sync.errors.NETWORK_ERROR' })
  network.onLine = true
  expect(await stateAfter(all)).toEqual(sound)

  await stateAfter({})
  await act(async () => {
    window.result.current.setSyncUrl('')
    window.result.current.setIcsCalendars([])
  })
  expect(window.result.current.calSyncFailure).toBeNull()
  window.unmount()
})

test('in another time zone, events stand at the hours of its clock, also without a network', async () => {
  vi.stubEnv('TZ', 'Europe/London')
  web = { [work]: calendar('Meeting').replace(/T090000/, '$&Z') }
  const window = await openWindow()
  await act(async () => window.result.current.setSyncUrl(work))
  await window.syncAll()
  const startTime = () => window.result.current.tasks.map(task => Reflect.get(task, 'startTime'))[1]
  const atHome = startTime()
  web = {}
  vi.stubEnv('TZ', 'Asia/Tokyo')
  window.rerender()
  await waitFor(() => expect([atHome, startTime()]).toEqual([expect.stringMatching(/^(09|10):00$/), '18:00']))
  window.unmount()
  vi.unstubAllEnvs()
})

test('a password opens the host for which it was typed, and lies sealed', async () => {
  web = { [home]: calendar('Dinner') }
  const window = await openWindow()
  await addFeeds(window)
  await waitFor(() => expect(window.result.current.icsCalendars[0]?.password).toMatch(/^sealed:/))
  await window.syncAll()
  expect(asked).toContainEqual({ address: work, login: null })
  expect(asked.filter(({ address }) => address === home).at(-1)?.login).toBe(`Basic ${btoa('ann:pass')}`)

  const elsewhere = 'https://evil.example/dav/home'
  act(() => window.result.current.setIcsCalendars(feeds => feeds.map(feed => ({ ...feed, url: elsewhere }))))
  await window.syncAll()
  const logins = asked.filter(({ address }) => address.startsWith(elsewhere)).map(({ login }) => login)
  expect(new Set(logins)).toEqual(new Set([null]))
  window.unmount()
})

test('a request during a run makes one more follow', async () => {
  const window = await openWindow()
  web = { [work]: calendar('Old') }
  await act(async () => window.result.current.setSyncUrl(work))
  await window.syncAll()
  asked = []
  await act(async () => {
    const run = window.result.current.syncAll()
    web = { [work]: calendar('New') }
    window.result.current.syncAll()
    window.result.current.syncAll()
    await run
  })
  expect(asked.length).toBe(2)
  expect(window.titles()).toEqual(['New', 'Own'])
  window.unmount()
})

test('a calendar that is too large costs no other, and its last good events stay', async () => {
  const window = await openWindow()
  web = { [work]: calendar('Meeting'), [home]: calendar('Dinner') }
  await addFeeds(window)
  await window.syncAll()
  const whatever = Array.from({ length: 1001 }, (_, index) => `Spam ${index}`)
  web = { [work]: calendar('Stand-up'), [home]: calendar(...whatever) }
  await window.syncAll()
  expect(window.titles()).toEqual(['Dinner', 'Own', 'Stand-up'])
  expect(window.result.current.largeCalendars).toEqual([home])
  web[home] = calendar('Lunch')
  await window.syncAll()
  expect(window.titles()).toEqual(['Lunch', 'Own', 'Stand-up'])
  expect(window.result.current.largeCalendars).toEqual([])
  window.unmount()
})

test('without the key of the own server the user reads why, and once it is typed the calendars come', async () => {
  web = { [work]: calendar('Meeting') }
  relayKey = 'open sesame'
  const window = await openWindow()
  await act(async () => window.result.current.setSyncUrl(work))
  await window.syncAll()
  expect(window.told()).toMatchObject({ type: 'error', message: 'sync.errors.RELAY_PASSWORD' })
  const { keepRelayKey } = await import('../../platform/ownRelay')
  await act(() => keepRelayKey('open sesame'))
  await waitFor(() => expect(window.titles()).toEqual(['Meeting', 'Own']))
  expect(JSON.stringify(localStorage)).not.toContain('sesame')
  window.unmount()
})
