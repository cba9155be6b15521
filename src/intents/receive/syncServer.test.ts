/*
 * Runs drainSyncServer against accounts from the server fixture, and against a stubbed list where
 * a certain answer has to be forced. join points the fake localStorage at an account and sets up
 * its events key, send delivers one event, and openDevice builds a receiver whose drain fetches
 * what has come. The connection and the key are shared by the whole process, while each device
 * keeps its cursor in its own store, so two devices can stand side by side. The accounts outlive a
 * single test, so events sent by one test can still be listed in a later one.
 */
import 'fake-indexeddb/auto'
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { importRootKey, passphraseBytes, randomBytes } from '../../lib/sealing'
import { setSyncPassphrase } from '../../sync'
// biome-ignore lint/style/noRestrictedImports: a store for tests.
import { memoryStore } from '../../sync/payload/slices.fixture'
import { createVaultClient, type VaultClient, vaultConnectionKey } from '../../syncServer'
// biome-ignore lint/style/noRestrictedImports: the real server, as the sync's own tests start it.
import { openAccount } from '../../syncServer/account.fixture'
// biome-ignore lint/style/noRestrictedImports: as the sync of rows stores it.
import { storeRootKey } from '../../syncServer/keys/rootKeySlot'
import { deliverIntentToVault } from '../deliver/syncServer'
import { newIntentEventId } from '../event/eventIds'
import { saveVaultIntentsConfig } from '../intentConfig'
import { deriveVaultIntentsKey, loadVaultIntentsKey, setupVaultIntentsKey } from '../keys/intentKeys'
import { openReceiver } from './receiver.fixture'
import { drainSyncServer } from './syncServer'

type Account = Awaited<ReturnType<typeof openAccount>>

/**
 * The tests share the first two. A test may push one more, which afterAll closes too, because it
 * reads the array only when it runs.
 */
let accounts: Account[]
const texts = new Map<string, string>()

beforeAll(async () => {
  vi.stubGlobal('navigator', {})
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
    removeItem: (key: string) => texts.delete(key),
  })
  accounts = [await openAccount(), await openAccount()]
  saveVaultIntentsConfig({ enabled: true, pollIntervalMinutes: 2, ttlMs: 86_400_000 })
})
afterAll(() => Promise.all(accounts.map(account => account.close())))
// restoreAllMocks undoes the spy on console.warn, so it is set again for each test. The stubbed
// globals stay.
beforeEach(() => {
  vi.restoreAllMocks()
  vi.spyOn(console, 'warn').mockReturnValue()
})

/** This device turns to an account whose devices know the passphrase. */
async function join({ connection }: Account, passphrase: string) {
  // The stored connection decides whose key is set up, so it and the passphrase come before
  // setupVaultIntentsKey. The answer of the setup is ignored: with an empty passphrase it is a
  // refusal, and the caller checks that itself.
  texts.set(vaultConnectionKey, JSON.stringify(connection))
  const client = createVaultClient(connection)
  await client.putSalt(connection.accountId, randomBytes(16))
  setSyncPassphrase(passphrase)
  await setupVaultIntentsKey()
  return client
}

async function send(title: string): Promise<void> {
  const intent = { event_id: newIntentEventId(), action: 'create', emitted_by: 'app.lifezelvo', payload: { title } }
  // Checked here so that a failed delivery shows as such, and not later as a missing title.
  expect(await deliverIntentToVault(intent)).toEqual({ status: 'delivered' })
}

/**
 * A stub needs only intentsList, the one call that a drain makes to the client. The account's id
 * also serves as the place, so a cursor counts for this account alone.
 */
function openDevice({ connection }: Account, client: Pick<VaultClient, 'intentsList'> = createVaultClient(connection)) {
  const { world, titles, log } = openReceiver()
  const store = memoryStore()
  const { accountId } = connection
  const mailbox = { client, accountId, place: accountId, store, loadKey: loadVaultIntentsKey }
  return { log, titles, store, drain: () => drainSyncServer(mailbox, world) }
}

it('brings what a sibling sends to every device, once', async () => {
  const [account] = accounts as [Account]
  await join(account, 'correct horse')
  const pair = [openDevice(account), openDevice(account)]
  await send('Milk')
  for (const device of pair) await device.drain()
  await send('Bread')
  // Each device drains twice. The first round brings "Bread" from behind the cursor that "Milk"
  // has left; the second must add nothing, or a third title would show up.
  for (const device of [...pair, ...pair]) await device.drain()
  expect(pair.map(device => device.titles())).toEqual([
    ['Milk', 'Bread'],
    ['Milk', 'Bread'],
  ])
})

it('needs no passphrase where the rows of the account are synced', async () => {
  const account = await openAccount()
  accounts.push(account)
  const client = await join(account, '')
  expect(await setupVaultIntentsKey()).toEqual({ ok: false, needsPassphrase: true })
  // The root key has to be made with the salt that the account already has; random bytes only
  // stand in if the server returns none.
  const salt = (await client.getSalt(account.accountId)) ?? randomBytes(16)
  const bytes = await passphraseBytes('correct horse', salt)
  await storeRootKey(bytes, { key: await importRootKey(bytes), salt })
  expect(await setupVaultIntentsKey()).toEqual({ ok: true })
  await send('Milk')
  // "Milk" was sealed with the key that came from the stored root key. The passphrase derives a
  // key between sending and draining, and the event must still open afterwards.
  await deriveVaultIntentsKey('correct horse')
  const device = openDevice(account)
  await device.drain()
  expect(device.titles()).toEqual(['Milk'])
})

it('takes nothing that the server could have read, and goes on', async () => {
  const [account] = accounts as [Account]
  const client = await join(account, 'correct horse')
  const device = openDevice(account)
  await device.drain()
  // Valid base64 and valid JSON, so the row decodes and is refused only because it isn't sealed.
  // The "…" below fails earlier, in decoding, which gives the other log entry.
  const plain = btoa(JSON.stringify({ emitted_by: 'app.lifezelvo', action: 'create', payload: { title: 'Plain' } }))
  const expiresAt = new Date(Date.now() + 60_000).toISOString()
  for (const envelope of [plain, '…']) {
    await client.intentsBatch(account.accountId, [{ eventId: newIntentEventId(), envelope, expiresAt }])
  }
  // Sent after the two bad rows, so it arrives only if they don't hold up what follows them.
  await send('Sealed')
  await device.drain()
  expect(device.titles()).toContain('Sealed')
  expect(device.titles()).not.toContain('Plain')
  expect(device.log).toEqual(expect.arrayContaining(['plaintext_rejected', 'row_parse_error']))
})

it('begins anew with another account, also with the key', async () => {
  const [first, second] = accounts as [Account, Account]
  await join(first, 'correct horse')
  const device = openDevice(first)
  await device.drain()
  // Only the connection changes, without a new setup: the key of the first account must not be
  // handed out for the second.
  texts.set(vaultConnectionKey, JSON.stringify(second.connection))
  expect(await loadVaultIntentsKey()).toBeNull()
  const list = vi.fn(async () => ({ rows: [], hasMore: false }))
  const moved = openDevice(second, { intentsList: list })
  // The new device inherits the cursor together with the place it belongs to. That place is the
  // first account, so readCursor falls back to 0 and the list is asked with since: 0.
  for (const key of device.store.texts.keys()) moved.store.write(key, device.store.read(key) ?? '')
  await moved.drain()
  expect(list).toHaveBeenCalledWith(second.accountId, { since: 0, limit: 500 })
})

it('asks a server that counts no further only once', async () => {
  const [account] = accounts as [Account]
  // No rows, yet more is promised: since stays at 0, and 0 > 0 is false, so the loop ends after
  // one page. Without that comparison this test would never finish.
  const list = vi.fn(async () => ({ rows: [], hasMore: true }))
  await openDevice(account, { intentsList: list }).drain()
  expect(list).toHaveBeenCalledTimes(1)
})
