/*
 * Checks how the iCloud transport answers while a phone keeps fetching, and how it reads the
 * stored switch.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { createIcloudTransport } from './icloud'

afterEach(() => vi.unstubAllGlobals())

it('takes the copy that an iPhone has fetched last when fetching goes on for two minutes', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  let minutes = 0
  let isFetching = true
  vi.stubGlobal('TolvaneIOS', true)
  vi.stubGlobal('TolvaneNative', {
    readICloudSync: (last?: boolean) => (last ? 'last copy' : isFetching ? '{"downloading": true}' : 'new file'),
  })
  const transport = createIcloudTransport({ now: () => minutes * 60_000 })
  const texts: (string | null)[] = []
  // The loop sets the outer variable that now() reads. At 0 and 1 minutes the wait is too short;
  // at 2 it reaches 120,000 ms and the last copy is taken.
  for (minutes of [0, 1, 2]) texts.push(await transport.read())
  isFetching = false
  // A real file ends the wait, so the next fetching answer counts from zero again.
  texts.push(await transport.read())
  isFetching = true
  texts.push(await transport.read())
  const downloading = '{"downloading":true}'
  expect(texts).toEqual([downloading, downloading, 'last copy', 'new file', downloading])
  expect(warn.mock.calls).toEqual([['[icloud] download stalled for 120 s; merging into the last downloaded copy']])
})

// 'yes' is neither 'true' nor 'false': it leaves sync on, but undecided.
it.each([
  ['yes', true, false],
  ['true', true, true],
  ['false', false, true],
])('the stored switch "%s" means on: %s, decided: %s', (stored, isOn, isDecided) => {
  vi.stubGlobal('localStorage', { getItem: () => stored })
  const transport = createIcloudTransport({ now: Date.now })
  expect([transport.isEnabled(), transport.firstRunDecided()]).toEqual([isOn, isDecided])
})
