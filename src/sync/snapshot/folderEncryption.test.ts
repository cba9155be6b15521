/*
 * Checks how encryption of the folder's file is turned on and off, against a fake shell bridge
 * whose only file is the variable `text`. Each `openPage` loads the modules anew with an empty key
 * database, while `text` carries over like a file that another device has left. `encrypt` plays
 * that other device, and `writes` says which writes are refused.
 */
import 'fake-indexeddb/auto'
import type { TFunction } from 'i18next'
import { beforeEach, expect, it, vi } from 'vitest'

const plans = { version: 2, data: { tasks: [{ id: 1, title: 'Tea' }] } }
const t = ((key: string) => key) as unknown as TFunction

let text: string | null
let writes: boolean[]

/** A page of a device that has opened the folder, and knows no passphrase yet. */
async function openPage() {
  // The key lives in module state and in IndexedDB. Without both resets, a page would still know
  // the passphrase that `encrypt` has set up on its own page.
  vi.resetModules()
  vi.stubGlobal('indexedDB', new IDBFactory())
  const place = { configured: true, reachable: true, name: 'Plans' }
  vi.stubGlobal('DesktopShellBridge', {
    directAccess: {
      restore: async () => place,
      status: async () => place,
      read: async () => (text === null ? { kind: 'absent' } : { kind: 'text', text }),
      write: async (next: string) => {
        // An empty queue gives undefined, so a write succeeds unless false was queued for it. A
        // refused one leaves `text` as it was.
        if (writes.shift() === false) return false
        text = next
        return true
      },
    },
  })
  // Loaded together after the reset, these share one instance of the key module: what `enable`
  // sets is what `hasEncryptionReady` sees.
  const [key, encryption, { directAccessTransport: transport }] = await Promise.all([
    import('../crypto/fileKey'),
    import('./folderEncryption'),
    import('./directAccess/transport'),
  ])
  await transport.isAvailable()
  // Nothing elsewhere objects to the passphrase here, and `t` returns its key, so errors are
  // compared as keys.
  const enable = (passphrase: string, confirm = passphrase) =>
    encryption.enableDirectAccessEncryption({ passphrase, confirm, transport, tryPassphrase: async () => null, t })
  const { isKeySettled } = encryption
  return { ...key, transport, enable, isKeySettled, remove: () => encryption.removeDirectAccessEncryption(transport) }
}

async function encrypt(passphrase: string) {
  const { setupEncryptionKey, encryptData } = await openPage()
  await setupEncryptionKey(passphrase)
  // A login travels inside the encrypted file. The removal test expects it to be gone from the
  // plain one.
  const calendarConfigByUser = { ann: { syncUrl: '', auth: { appPassword: 'secret' } } }
  text = JSON.stringify(await encryptData({ ...plans, data: { ...plans.data, calendarConfigByUser } }))
}

beforeEach(() => {
  text = JSON.stringify(plans)
  writes = []
  vi.spyOn(console, 'error').mockReturnValue()
  vi.stubGlobal('navigator', {})
})

it('takes a new passphrase once it was typed twice', async () => {
  const { enable, hasEncryptionReady } = await openPage()
  // Trimmed to nothing, which counts as not typed: no error text. Both refusals come before a key
  // is set up.
  expect(await enable('  ')).toEqual({ ok: false, error: null })
  expect(await enable('lighthouse', 'lighthose')).toEqual({ ok: false, error: 'sync.form.passphraseMismatch' })
  expect(hasEncryptionReady()).toBe(false)
  expect(await enable('lighthouse')).toEqual({ ok: true })
  expect(hasEncryptionReady()).toBe(true)
})

it('takes none that does not open what another device has encrypted', async () => {
  await encrypt('lighthouse')
  const { enable, getSyncPassphrase, restoreKey } = await openPage()
  expect(await enable('in the fog')).toEqual({ ok: false, error: 'sync.errors.KEY_MISMATCH' })
  // The refused passphrase is neither in use nor kept for a later page.
  expect([getSyncPassphrase(), await restoreKey()]).toEqual([null, false])
  expect(await enable('lighthouse')).toEqual({ ok: true })
  expect(await restoreKey()).toBe(true)
})

it('makes the file plain again, and only then turns the switch off', async () => {
  await encrypt('lighthouse')
  const { remove, enable, transport } = await openPage()
  const encrypted = text
  // This page has no key yet, so the envelope can't be opened and nothing is written.
  expect(await remove()).toMatchObject({ outcome: 'needs-key' })
  await enable('lighthouse')
  // Refuses one write only: the first attempt leaves the encrypted text in place, the second goes
  // through.
  writes = [false]
  expect(await remove()).toEqual({ outcome: 'write-failed' })
  expect(text).toBe(encrypted)
  expect(await remove()).toEqual({ outcome: 'removed' })
  // `auth` is left out and `syncUrl` stays.
  const calendarConfigByUser = { ann: { syncUrl: '' } }
  expect(JSON.parse(text ?? '')).toEqual({ ...plans, data: { ...plans.data, calendarConfigByUser } })
  expect(await remove()).toEqual({ outcome: 'already-plaintext' })
  text = null
  expect(await remove()).toEqual({ outcome: 'no-file' })
  expect(transport.getSnapshot().encrypt).toBe(false)
})

it('makes the file plain with the word that others know, and needs a new one when that was refused', async () => {
  const memoryKey = 'tolvane-direct-access-last-synced:file'
  const texts = new Map([[memoryKey, JSON.stringify({ isEncrypted: true, watchword: 'sesame' })]])
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
  })
  const { enable, remove, encryptData } = await openPage()
  await enable('lighthouse')
  text = JSON.stringify(await encryptData({ ...plans, watchwords: ['barley', 'sesame'] }))
  writes = [false]
  expect(await remove()).toEqual({ outcome: 'write-failed' })
  // The word is forgotten before the write, since others may read a text that was reported as
  // refused. `isEncrypted` stays true because encryption ends only after a write that succeeded.
  expect(JSON.parse(texts.get(memoryKey) ?? '')).toMatchObject({ isEncrypted: true, watchword: '' })
  expect(await remove()).toEqual({ outcome: 'removed' })
  // The memory holds no word any more. Both come from the decrypted file itself.
  expect(JSON.parse(text ?? '')).toMatchObject({ watchwords: ['barley', 'sesame'] })

  // An earlier version has made it plain, and knows no words.
  text = JSON.stringify(plans)
  // The file is plain but lacks the remembered word, so it is written once more with 'sesame'
  // instead of being reported as 'already-plaintext'.
  texts.set(memoryKey, JSON.stringify({ isEncrypted: true, watchword: 'sesame' }))
  expect(await remove()).toEqual({ outcome: 'removed' })
  expect(JSON.parse(text)).toEqual({ ...plans, watchwords: ['sesame'] })
  vi.unstubAllGlobals()
})

it('has a new passphrase chosen once nothing is encrypted any more: the former one may be forgotten', async () => {
  const texts = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
    removeItem: (key: string) => texts.delete(key),
  })
  await encrypt('lighthouse')
  const { enable, remove, isKeySettled, encryptData, opensWith } = await openPage()
  await enable('lighthouse')
  expect(isKeySettled()).toBe(true)
  await remove()
  // The key is still at hand, but no file needs it any longer.
  expect(isKeySettled()).toBe(false)
  // With no envelope left to open, a different passphrase is accepted. The next line shows that
  // new files are encrypted with it.
  expect(await enable('harbour')).toEqual({ ok: true })
  expect(await opensWith(await encryptData(plans), 'harbour')).toBe(true)
  vi.unstubAllGlobals()
})
