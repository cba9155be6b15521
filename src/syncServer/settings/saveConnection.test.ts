import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { getSyncPassphrase, setSyncPassphrase } from '../../sync'
import { openAccount } from '../account.fixture'
import { createVaultClient } from '../client/vaultClient'
import { readVaultConnection, saveVaultConnection } from '../connection'
import { ensureRootKey } from '../keys/ensureRootKey'
import { forgetDbRootKey, heldRootKey } from '../keys/heldRootKey'
import { readRootKey, removeRootKey } from '../keys/rootKeySlot'
import { syncServerEnding } from '../syncServerEnding'
import { saveConnection, tryPassphrase } from './saveConnection'

let account: Awaited<ReturnType<typeof openAccount>>
const texts = new Map<string, string>()
/**
 * Its presence shows whether the sync state was reset: a refusal leaves the value '180', while a
 * move removes it even if it is taken back later.
 */
const cursorKey = 'tolvane-vault-db-sync-hwm'
const former = { enabled: true, vaultUrl: 'https://former.example', vaultToken: 'token', accountId: 'home' }

/**
 * The stored keys live in the map and not on the object, so listing them needs both traps:
 * `ownKeys` names them, and the descriptor marks them enumerable, without which `Object.keys`
 * would skip them.
 */
const textStorage = () =>
  new Proxy(
    {
      getItem: (key: string) => texts.get(key) ?? null,
      setItem: (key: string, text: string) => texts.set(key, text),
      removeItem: (key: string) => texts.delete(key),
    },
    {
      ownKeys: () => [...texts.keys()],
      getOwnPropertyDescriptor: () => ({ enumerable: true, configurable: true }),
    },
  )

// The storage has to be replaced before the former connection is saved. The cursor is set last, so
// that nothing in the setup can clear it.
beforeEach(async () => {
  texts.clear()
  vi.stubGlobal('navigator', {})
  vi.stubGlobal('localStorage', textStorage())
  account = await openAccount()
  setSyncPassphrase('')
  await saveVaultConnection(former)
  texts.set(cursorKey, '180')
})
afterEach(async () => {
  await account.close()
  vi.unstubAllGlobals()
})

/** As the first round does. */
async function useAccount() {
  // Makes sure of a root key for the account with the passphrase held at that moment. The null at
  // the end is what `saveConnection` takes for a first round that worked.
  const { accountId, connection } = account
  await ensureRootKey({ client: createVaultClient(connection), accountId, hasCursor: false, startOver: async () => {} })
  return null
}

it('takes another server without what it knows of the former one', async () => {
  expect(await saveConnection({ connection: account.connection, passphrase: 'lighthouse' }, useAccount)).toBeNull()
  expect(await readVaultConnection()).toEqual(account.connection)
  // The cursor went with the reset. The key is there because the first round ran after the old one
  // was forgotten.
  expect([texts.has(cursorKey), await readRootKey()]).toEqual([false, expect.anything()])

  // The household's plans and the way to them leave with the account.
  await syncServerEnding.end()
  expect([await readVaultConnection(), await readRootKey()]).toEqual([null, null])
  expect([...texts.keys()].filter(key => key.startsWith('tolvane-vault'))).toEqual([])
})

it.each([
  ['no server answers', { vaultUrl: 'http://127.0.0.1:1' }, 'lighthouse', null],
  ['the token is wrong', { vaultToken: 'wrong' }, 'lighthouse', null],
  ['the account has another passphrase', {}, 'lamp post', 'KEY_MISMATCH'],
])('changes nothing when %s', async (_, changes, passphrase, code) => {
  // Gives the account a key under 'lighthouse' first, so that 'lamp post' is a mismatch in the
  // last case. The other two cases fail earlier, in the connection test, and `tryConnection`
  // reports those with a null code.
  setSyncPassphrase('lighthouse')
  await useAccount()
  const firstRound = vi.fn()
  const failure = await saveConnection({ connection: { ...account.connection, ...changes }, passphrase }, firstRound)
  expect(failure).toMatchObject({ code })
  expect([await readVaultConnection(), texts.get(cursorKey), firstRound.mock.calls.length]).toEqual([former, '180', 0])
})

it('tries a passphrase on the account, and takes over nothing', async () => {
  setSyncPassphrase('lighthouse')
  await useAccount()
  expect(await tryPassphrase(account.connection, 'lighthouse')).toBeNull()
  // One missing letter is enough for a mismatch.
  expect(await tryPassphrase(account.connection, 'lighthose')).toMatchObject({ code: 'KEY_MISMATCH' })
  const gone = { ...account.connection, vaultUrl: 'http://127.0.0.1:1' }
  expect(await tryPassphrase(gone, 'lighthouse')).toMatchObject({ code: null })
  expect(getSyncPassphrase()).toBe('lighthouse')
})

/**
 * Passes through `saveConnection` unchanged when returned. When thrown as an `Error`, only its
 * message is compared.
 */
const noRoom = { message: 'batch upsert failed: 413', code: 'QUOTA_EXCEEDED' }
const secureStore = () => {
  const slots = new Map<string, string | null>()
  return {
    getSyncKeyForSlot: (slot: string) => slots.get(slot) ?? null,
    storeSyncKeyForSlot: (slot: string, text: string | null) => void slots.set(slot, text),
  }
}

it.each([
  ['fails', 'the browser', async () => noRoom],
  ['throws', 'the browser', () => Promise.reject(new Error(noRoom.message))],
  ['fails', 'the secure store of a phone', async () => noRoom],
  ['fails', 'the memory of this page alone', async () => noRoom],
])('when the first round %s, the former server opens with the key in %s', async (_, place, fail) => {
  // Has to be in place before `openHome` makes the key, so that the key is kept there.
  if (place.includes('phone')) vi.stubGlobal('TolvaneNative', secureStore())
  const home = await openAccount()
  const openHome = () =>
    ensureRootKey({
      client: createVaultClient(home.connection),
      accountId: home.accountId,
      hasCursor: false,
      startOver: async () => {},
    })
  await saveVaultConnection(home.connection)
  setSyncPassphrase('lighthouse')
  await openHome()
  // Empties the slot, so the key is left in memory alone. Both salts compared below are then
  // undefined: going back must not write a key that wasn't stored before.
  if (place.includes('memory')) await removeRootKey()
  const storedKey = await readRootKey()
  // As after the next start.
  setSyncPassphrase('')

  // The new account's key is made before the round fails, so going back has to replace a key and
  // not merely keep the old one.
  const failure = await saveConnection({ connection: account.connection, passphrase: 'lamp post' }, async () => {
    await useAccount()
    return fail()
  })
  expect(failure?.message).toBe(noRoom.message)
  // The connection returns but the cursor doesn't, because the state is reset on the way there and
  // again on the way back.
  expect([await readVaultConnection(), getSyncPassphrase(), texts.has(cursorKey)]).toEqual([
    home.connection,
    null,
    false,
  ])
  expect((await readRootKey())?.salt).toEqual(storedKey?.salt)
  await openHome()
  await home.close()
})

it('leaves no key and no passphrase where the sync was off and stays so', async () => {
  await saveVaultConnection(null)
  await forgetDbRootKey()
  // `useAccount` answers null, so the round goes on to report `noRoom` after a key was made.
  const fail = async () => (await useAccount()) ?? noRoom
  expect(await saveConnection({ connection: account.connection, passphrase: 'lamp post' }, fail)).toEqual(noRoom)
  expect([await readVaultConnection(), heldRootKey(), await readRootKey(), getSyncPassphrase()]).toEqual(
    Array(4).fill(null),
  )
})
