/*
 * Puts a stub in place of each shell's bridge and checks that `vaultFetch` makes the same kind of
 * response from both. The phone's bridge takes its headers and gives its answer as JSON text, at
 * once; the desktop's takes and gives objects, by a promise.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { vaultFetch } from './vaultFetch'

// `vaultFetch` looks for the phone first, so a phone stub left standing would answer in the
// desktop's test.
afterEach(() => vi.unstubAllGlobals())

const address = 'https://plans.example/sync'
const request = { method: 'POST', headers: { Authorization: 'Bearer secret' }, body: '{"rows":[]}' }

const shells = {
  phone(answer: unknown) {
    const httpRequest = vi.fn(() => JSON.stringify(answer))
    vi.stubGlobal('TolvaneNative', { httpRequest })
    return { asked: httpRequest, headers: JSON.stringify(request.headers) }
  },
  desktop(answer: unknown) {
    const proxyFetch = vi.fn(async () => answer)
    vi.stubGlobal('DesktopShellBridge', { proxyFetch })
    return { asked: proxyFetch, headers: request.headers }
  },
}

it.each(Object.entries(shells))('asks by the network of the %s shell', async (_, openShell) => {
  const { asked, headers } = openShell({ status: 409, ok: false, body: '{"error":"busy"}' })
  const response = await vaultFetch(address, request)
  expect(asked).toHaveBeenCalledWith('POST', address, headers, request.body)
  expect([response.ok, response.status, await response.json()]).toEqual([false, 409, { error: 'busy' }])
  // No answer at all and a status of 0 both have to end like a failed `fetch` of the browser.
  for (const failure of [null, { status: 0, ok: false, error: 'offline' }]) {
    openShell(failure)
    await expect(vaultFetch(address, request)).rejects.toThrow(new TypeError('Failed to fetch'))
  }
})

it('takes a page for no answer, also when it comes with a good status', async () => {
  shells.phone({ status: 200, ok: true, body: '<html>' })
  const { json } = await vaultFetch(address, request)
  await expect(json()).rejects.toThrow(SyntaxError)
})
