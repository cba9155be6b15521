// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'

const fetchLatest = vi.fn()
const publish = (tag: string) =>
  fetchLatest.mockImplementation(async () => Response.json({ tag_name: tag, html_url: 'https://code.example/release' }))

/** A page as the build and its shell make it. */
async function open({ search = '?layout=classic', feed = 'https://api.example', isMAS = false } = {}) {
  // The hook's module reads the three feed variables once, while it loads. They must therefore be
  // stubbed first and the module loaded afresh, or a later case would keep the feed of an earlier
  // one.
  vi.resetModules()
  vi.stubEnv('VITE_RELEASES_API_URL', feed)
  vi.stubEnv('VITE_RELEASES_WEB_URL', 'https://code.example')
  vi.stubEnv('VITE_RELEASES_REPOSITORY', 'us/planner')
  vi.stubGlobal('DesktopShellBridge', { isMAS })
  history.replaceState(null, '', `/${search}`)
  const { useUpdateCheck } = await import('./useUpdateCheck')
  const hook = renderHook(() => useUpdateCheck())
  const wait = (hours: number) => act(() => vi.advanceTimersByTimeAsync(hours * 3_600_000))
  // Moves no time, but lets the first check's promises settle within `act`.
  await wait(0)
  return { told: () => hook.result.current.updateInfo?.latestVersion, hook, wait }
}

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ now: new Date('2026-03-11T09:30:00Z') })
  vi.stubGlobal('fetch', fetchLatest)
  fetchLatest.mockReset()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

it('tells a new version until it is dismissed, and then only a newer one', async () => {
  publish('v2.0.1')
  const { told, hook, wait } = await open()
  expect(told()).toBe('2.0.1')
  act(() => hook.result.current.dismissUpdate())
  // Seven hours pass the six-hour timer and outlast the one-hour cache, so the feed is asked again
  // and still names the dismissed version.
  await wait(7)
  expect(told()).toBeUndefined()
  hook.unmount()

  // Loaded afresh, the hook knows of the dismissal only through what `dismissUpdate` left in the
  // store.
  const next = await open()
  expect(next.told()).toBeUndefined()
  publish('v2.0.2')
  await next.wait(7)
  expect(next.told()).toBe('2.0.2')
  next.hook.unmount()
})

// Each row breaks one condition of `isAsked` and leaves the others at the defaults of `open`, so
// it shows that this condition alone is enough.
it.each([
  ['the calm layout', { search: '' }],
  ['the tray', { search: '?layout=classic&tray' }],
  ['a store’s build', { isMAS: true }],
  ['a build without a feed', { feed: '' }],
])('asks nobody in %s', async (_, place) => {
  publish('v9.0.0')
  const { hook } = await open(place)
  expect(fetchLatest).not.toHaveBeenCalled()
  hook.unmount()
})
