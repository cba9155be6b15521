/*
 * Runs the whole way to the root key, from passphrase and salt through the key check to storage,
 * as the pages of several devices would go it. A page is a fresh set of modules over a browser
 * that outlives it, so a restart is a second page on the same browser. The globals and the
 * remembered passphrase are those of the page opened last, so the order of opening and joining
 * matters. Rows are sealed and opened with the key that a join has left in the page.
 */
import 'fake-indexeddb/auto'
import { afterAll, beforeEach, expect, it, vi } from 'vitest'
import { openAccount } from '../account.fixture'
import type { VaultClient } from '../client/vaultClient'

/** What the page remembers of it. The room that does takes its time to load, for each page anew. */
let passphrase: string | null = null
vi.mock('../../sync', () => ({
  getSyncPassphrase: () => passphrase,
  setSyncPassphrase: (text: string) => {
    passphrase = text || null
  },
}))

const accounts: Awaited<ReturnType<typeof openAccount>>[] = []
async function newAccount() {
  const account = await openAccount()
  accounts.push(account)
  return account.connection
}
type Connection = Awaited<ReturnType<typeof newAccount>>
afterAll(() => Promise.all(accounts.map(account => account.close())))

beforeEach(() => {
  // Takes away the phone bridges of an earlier test, which would otherwise decide where the next
  // key is stored.
  vi.unstubAllGlobals()
  vi.spyOn(console, 'info').mockReturnValue()
})

const newBrowser = () => ({ database: new IDBFactory(), texts: new Map<string, string>() })

/** A page of its own, in a browser of its own. Only one page at a time reads and writes what its browser keeps. */
async function openPage(browser = newBrowser()) {
  const { database, texts } = browser
  vi.stubGlobal('indexedDB', database)
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
    removeItem: (key: string) => texts.delete(key),
  })
  // The held key and the client checked last live in module variables. Without this a restarted
  // page would still hold its key, and the test would tell nothing about storage.
  vi.resetModules()
  const { ensureRootKey, isAccountPassphrase } = await import('./ensureRootKey')
  const { createVaultClient } = await import('../client/vaultClient')
  passphrase = null
  const startOver = vi.fn(async () => {})
  return {
    browser,
    startOver,
    ...(await import('./rowEnvelope')),
    ...(await import('./heldRootKey')),
    ...(await import('./rootKeySlot')),
    isPassphrase: ({ accountId, ...connection }: Connection, text: string) =>
      isAccountPassphrase({ client: createVaultClient(connection), accountId }, text),
    /** With a passphrase as if it had just been typed. */
    async join({ accountId, ...connection }: Connection, typed?: string, hasCursor = false, change = {}) {
      passphrase = typed ?? passphrase
      // A new client for each join, so the shortcut for a client already checked doesn't apply and
      // the key is tried again.
      const client: VaultClient = { ...createVaultClient(connection), ...change }
      await ensureRootKey({ client, accountId, hasCursor, startOver })
    },
  }
}

const task = { _kind: 'tasks', value: { title: 'Zähne putzen 🪥' } }

it('lets in whoever has the passphrase, also after one typing error', async () => {
  const home = await newAccount()
  const laptop = await openPage()
  await laptop.join(home, 'correct horse')
  const envelope = await laptop.encryptRowEnvelope(task, 'tasks:1')

  const phone = await openPage()
  await expect(phone.join(home)).rejects.toMatchObject({ code: 'PASSPHRASE_REQUIRED' })
  expect([await phone.isPassphrase(home, 'corect horse'), await phone.isPassphrase(home, 'correct horse')]).toEqual([
    false,
    true,
  ])
  await expect(phone.join(home, 'corect horse')).rejects.toMatchObject({ code: 'KEY_MISMATCH' })
  expect([passphrase, await phone.readRootKey()]).toEqual([null, null])
  // No key is held, so this fails before anything is opened, with another code than a damaged
  // envelope.
  await expect(phone.decryptRowEnvelope(envelope, 'tasks:1')).rejects.toMatchObject({ code: 'PASSPHRASE_REQUIRED' })
  await phone.join(home, ' correct horse ')
  expect(await phone.decryptRowEnvelope(envelope, 'tasks:1')).toEqual(task)

  // After a restart the stored key is enough.
  const restarted = await openPage(phone.browser)
  // The remembered passphrase is null again, so only the stored key can open the check. The
  // check's number is the noted one, hence no new start despite the cursor.
  await restarted.join(home, undefined, true)
  expect(await restarted.decryptRowEnvelope(envelope, 'tasks:1')).toEqual(task)
  expect(restarted.startOver).not.toHaveBeenCalled()
  await restarted.forgetDbRootKey()
  const forgotten = await openPage(phone.browser)
  await expect(forgotten.join(home)).rejects.toMatchObject({ code: 'PASSPHRASE_REQUIRED' })
})

it('seals each row for itself', async () => {
  const page = await openPage()
  await page.join(await newAccount(), 'correct horse')
  const [first, second] = await Promise.all([1, 2].map(() => page.encryptRowEnvelope(task, 'tasks:1')))
  expect(first).not.toBe(second)
  // Another id derives another key, the second envelope has its first three bytes (four base64
  // characters) replaced, and the third isn't base64. All must end in the same code.
  for (const [envelope, id] of [
    [first, 'tasks:2'],
    [`AAAA${first?.slice(4)}`, 'tasks:1'],
    ['no envelope!', 'tasks:1'],
  ] as const) {
    await expect(page.decryptRowEnvelope(envelope ?? '', id)).rejects.toMatchObject({ code: 'ROW_DECRYPT_FAILED' })
  }
})

it('lets in only one of two devices that begin together with different passphrases', async () => {
  const home = await newAccount()
  const laptop = await openPage()
  const phone = await openPage()
  // Each join reads its passphrase before its first wait, so the second one typed doesn't replace
  // the first. The check is written insert-only, and the device that comes second is given the
  // other's row, which its key can't open.
  const joined = await Promise.allSettled([laptop.join(home, 'correct horse'), phone.join(home, 'battery staple')])
  expect(joined.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  expect(joined.find(({ status }) => status === 'rejected')).toMatchObject({ reason: { code: 'KEY_MISMATCH' } })
})

it('fills a server anew that has lost its data, and lets new devices in', async () => {
  const home = await newAccount()
  const laptop = await openPage()
  await laptop.join(home, 'correct horse')
  const phone = await openPage()
  await phone.join(home, 'correct horse')

  const emptied = await newAccount()
  for (const { browser } of [laptop, phone]) {
    const page = await openPage(browser)
    // The laptop puts its old salt back and writes a new check; the phone finds that check, and
    // its key opens it. For both the number differs from the noted one, so each starts over once,
    // and the later page finds the new number noted.
    await page.join(emptied, undefined, true)
    expect(page.startOver).toHaveBeenCalledTimes(1)
    const later = await openPage(browser)
    await later.join(emptied, undefined, true)
    expect(later.startOver).not.toHaveBeenCalled()
  }
  await (await openPage()).join(emptied, 'correct horse')
})

it('takes a new salt over when another device was first on an emptied server', async () => {
  const laptop = await openPage()
  await laptop.join(await newAccount(), 'correct horse')
  const emptied = await newAccount()
  await (await openPage()).join(emptied, 'battery staple')

  const page = await openPage(laptop.browser)
  // The stored key doesn't open the other device's check and is forgotten. The join then fails for
  // want of a passphrase before the numbers are compared, so the new start waits for the join that
  // succeeds.
  await expect(page.join(emptied, undefined, true)).rejects.toMatchObject({ code: 'PASSPHRASE_REQUIRED' })
  expect(page.startOver).not.toHaveBeenCalled()
  await page.join(emptied, 'battery staple', true)
  expect(page.startOver).toHaveBeenCalledTimes(1)
})

it.each([
  [undefined, undefined],
  [401, 'VAULT_ERROR'],
  [403, 'VAULT_ERROR'],
  [408, 'VAULT_ERROR'],
  [429, 'VAULT_ERROR'],
  [502, 'VAULT_ERROR'],
  [405, 'VERIFIER_UNSUPPORTED'],
])('blames the version of the server only for what no later try mends: %s', async (status, code) => {
  const page = await openPage()
  // Imported after the page was opened, to get the class of that page's modules. One from before
  // the reset would fail the instanceof test, and 405 would go unrecognised.
  const { VaultError } = await import('../client/vaultError')
  const failure = status
    ? new VaultError('VAULT_ERROR', 'get row failed', { status })
    : new TypeError('Failed to fetch')
  const getRow = () => Promise.reject(failure)
  const joining = page.join(await newAccount(), 'correct horse', false, { getRow })
  await expect(joining).rejects.toMatchObject(code ? { code } : { name: 'TypeError' })
})

it.each([
  ['iOS', { isIos: true, read: 'secureGet', write: 'secureSet', slot: 'db-root-key' }],
  ['Android', { isIos: false, read: 'getSyncKeyForSlot', write: 'storeSyncKeyForSlot', slot: 'db' }],
])('keeps the key in the secure store of %s', async (_, { isIos, read, write, slot }) => {
  const slots = new Map<string, string | null>()
  if (isIos) vi.stubGlobal('TolvaneIOS', true)
  vi.stubGlobal('TolvaneNative', {
    [read]: (name: string) => slots.get(name) ?? '',
    [write]: (name: string, text: string | null) => String(Boolean(slots.set(name, text))),
  })
  const home = await newAccount()
  const phone = await openPage()
  await phone.join(home, 'correct horse')
  const { rootBytes, salt } = JSON.parse(atob(slots.get(slot) ?? ''))
  expect([rootBytes.length, salt.length]).toEqual([32, 16])
  // A new browser as well, so the key can come from the secure store alone.
  const restarted = await openPage()
  await restarted.join(home)
  await restarted.forgetDbRootKey()
  expect(slots.get(slot)).toBeNull()
})

it('moves a key that an earlier version left in the browser to the secure store of iOS', async () => {
  const phone = await openPage()
  const { openDB } = await import('idb')
  const database = await openDB('tolvane-db-crypto-db', 1, {
    upgrade: made => void made.createObjectStore('db-root-keys', { keyPath: 'id' }),
  })
  const rootBytes = Array(32).fill(9)
  await database.put('db-root-keys', { id: 'db-root-key', rootBytes, salt: Array(16).fill(7) })
  const secureSet = vi.fn(() => 'true')
  vi.stubGlobal('TolvaneIOS', true)
  // The empty answer sends the reading on to the browser's record, which is moved because it holds
  // plain bytes.
  vi.stubGlobal('TolvaneNative', { secureGet: () => '', secureSet })
  expect(await phone.readRootKey()).not.toBeNull()
  expect(secureSet).toHaveBeenCalledWith('db-root-key', btoa(JSON.stringify({ rootBytes, salt: Array(16).fill(7) })))
})
