/*
 * Saves connections and reads them back over a Map in place of `localStorage` and a faked
 * IndexedDB. Tests also write to the Map directly, or empty it, to set up what a browser may have
 * kept or lost.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, it, vi } from 'vitest'
import {
  credentialHaltKey,
  getVaultConnection,
  isVaultSyncEnabled,
  ownServerToken,
  readVaultConnection,
  saveVaultConnection,
  vaultConnectionKey,
} from './connection'

const texts = new Map<string, string>()
beforeEach(() => {
  texts.clear()
  vi.unstubAllGlobals()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
    removeItem: (key: string) => texts.delete(key),
  })
})

const connection = { enabled: true, vaultUrl: 'https://plans.example', vaultToken: 'secret', accountId: 'home' }

it('keeps the token sealed, and asks a server that has refused it once more', async () => {
  await saveVaultConnection(connection)
  expect(texts.get(vaultConnectionKey)).not.toContain('secret')
  expect([await readVaultConnection(), isVaultSyncEnabled()]).toEqual([connection, true])
  // Saving the very same connection has to lift the halt too.
  texts.set(credentialHaltKey, '{}')
  await saveVaultConnection(connection)
  expect(texts.has(credentialHaltKey)).toBe(false)
  await saveVaultConnection(null)
  expect([await readVaultConnection(), isVaultSyncEnabled()]).toEqual([null, false])
})

it('shows its token to the server of the page alone', async () => {
  await saveVaultConnection(connection)
  // The whole origin has to match: another scheme gets no token, nor does a host that merely
  // begins with the same name.
  for (const [origin, token] of [
    ['https://plans.example', 'secret'],
    ['http://plans.example', ''],
    ['https://plans.example.evil.example', ''],
  ]) {
    vi.stubGlobal('location', { origin })
    expect(await ownServerToken()).toBe(token)
  }
})

// The columns are what is stored, whether the planner's data sync, and whether there is a
// connection to use. A complete one that is switched off can still be used.
it.each([
  [{ ...connection, enabled: false }, false, true],
  [{ ...connection, accountId: '' }, false, false],
  [{ enabled: true, vaultUrl: 5 }, false, false],
  ['no record', false, false],
])('knows what it can sync with %o', async (stored, isEnabled, isReachable) => {
  texts.set(vaultConnectionKey, JSON.stringify(stored))
  expect([isVaultSyncEnabled(), (await getVaultConnection()) !== null]).toEqual([isEnabled, isReachable])
})

it('asks for the token again when the browser has lost the key to it', async () => {
  await saveVaultConnection(connection)
  // A new factory has no databases, so the key is gone while the sealed text still lies in the
  // store.
  vi.stubGlobal('indexedDB', new IDBFactory())
  expect(await readVaultConnection()).toEqual({ ...connection, vaultToken: '' })
  expect(await getVaultConnection()).toBeNull()
})

it('outlives the storage of the page in the iOS shell', async () => {
  const slots = new Map<string, string | null>()
  vi.stubGlobal('TolvaneIOS', true)
  vi.stubGlobal('TolvaneNative', {
    secureGet: (slot: string) => slots.get(slot) ?? '',
    // `Map.set` returns the map, so this reports success as the text 'true'.
    secureSet: (slot: string, text: string | null) => String(Boolean(slots.set(slot, text))),
  })
  await saveVaultConnection(connection)
  texts.clear()
  expect([await readVaultConnection(), isVaultSyncEnabled()]).toEqual([connection, true])
  const vaultToken = expect.stringMatching(/^sealed:/)
  // Reading doesn't wait for the sealed copy to be written back. Until it is there, parsing the
  // empty text throws and `waitFor` tries again.
  await vi.waitFor(() => expect(JSON.parse(texts.get(vaultConnectionKey) ?? '')).toEqual({ ...connection, vaultToken }))
  texts.clear()
  // The reading is still under way when the connection is forgotten, and its late write must not
  // bring it back.
  const reading = readVaultConnection()
  await saveVaultConnection(null)
  await reading
  expect(await readVaultConnection()).toBeNull()
})
