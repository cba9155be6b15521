// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { askOwnRelay, askWhetherOpen, keepRelayKey, lendOwnToken } from './ownRelay'

let sent: (string | undefined)[]
/**
 * Notes the key of each request and answers 204 to 'right' alone. X-Relay-Missing on the 401 is
 * what makes askOwnRelay go on to its next key.
 */
const relay = vi.fn(async (_path: string, { headers }: { headers: Record<string, string> }) => {
  sent.push(headers['X-Relay-Key'])
  if (headers['X-Relay-Key'] === 'right') return new Response(null, { status: 204 })
  return new Response('', {
    status: 401,
    headers: { 'X-Relay-Missing': 'token', 'X-Relay-Refusal': 'A token, please' },
  })
})
beforeEach(() => {
  sent = []
  localStorage.clear()
  vi.stubGlobal('fetch', relay)
})
afterEach(() => {
  vi.unstubAllGlobals()
  // The lent function is kept in the module, so unstubbing the globals doesn't reset it.
  lendOwnToken(async () => '')
})

it('sends the key that was typed, and the token of the own sync server where that no longer fits', async () => {
  expect(await askWhetherOpen()).toEqual({ missing: 'token', refusal: 'A token, please' })
  lendOwnToken(async () => 'right')
  await keepRelayKey('withdrawn')
  expect((await askOwnRelay('/api/webdav-proxy/?url=x', {})).status).toBe(204)
  await keepRelayKey('right')
  expect(await askWhetherOpen()).toEqual({ missing: null, refusal: null })
  // No key was known at first; then the typed one was refused and the lent token fitted. The last
  // call stops at the typed 'right', so the token isn't tried as well.
  expect(sent).toEqual([undefined, 'withdrawn', 'right', 'right'])
})

it.each([
  ['no network', () => Promise.reject(new TypeError('Failed to fetch'))],
  ['no relay', async () => new Response('There is no such page.', { status: 404 })],
  ['a proxy alone', async () => new Response('', { status: 502 })],
])('takes %s for no sign that a key fits', async (_, answer) => {
  vi.stubGlobal('fetch', answer)
  // A rejected fetch is caught; 404 and 502 come without X-Relay-Refusal, and neither is 204.
  expect(await askWhetherOpen()).toBeNull()
})
