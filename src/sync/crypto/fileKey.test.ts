/*
 * Plays several devices against the file encryption within one process. Each opened device gets
 * its own copy of the module and so its own passphrase and key, and a database that is handed on
 * makes the next one the same device after a restart. Envelopes pass between devices by hand,
 * without any sync. The tests follow a key from the passphrase, through the salt in the file, to
 * the place that keeps it, and tell failures apart by their error code.
 */
import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'

// Each device is a page of its own, with its own browser behind it.
async function openDevice(database = new IDBFactory()) {
  // Without the reset, the import below would hand back the module that is loaded already, and the
  // devices would share the passphrase and key in its variables.
  vi.resetModules()
  vi.stubGlobal('indexedDB', database)
  return { ...(await import('./fileKey')), database }
}

/**
 * The emoji lies outside Latin-1, where `btoa` on the bare text would throw, so a round trip also
 * proves the encoding to bytes.
 */
const plans = { tasks: [{ title: 'Zähne putzen 🪥' }] }

beforeEach(() => void vi.spyOn(console, 'info').mockReturnValue())
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it('opens on any device that knows the passphrase, and takes over its salt', async () => {
  const laptop = await openDevice()
  await laptop.setupEncryptionKey('correct horse ')
  const written = await laptop.encryptData(plans)
  expect(laptop.isEncryptedEnvelope(written)).toBe(true)
  expect(JSON.stringify(written)).not.toContain('tasks')
  expect((await laptop.encryptData(plans)).data).not.toBe(written.data)

  const phone = await openDevice()
  await expect(phone.decryptData(written)).rejects.toMatchObject({ code: 'PASSPHRASE_REQUIRED' })
  await expect(phone.encryptData(plans)).rejects.toMatchObject({ code: 'PASSPHRASE_REQUIRED' })
  phone.setSyncPassphrase('corect horse')
  await expect(phone.decryptData(written)).rejects.toMatchObject({ code: 'KEY_MISMATCH' })
  phone.setSyncPassphrase(' correct horse')
  expect(await phone.decryptData(written)).toEqual(plans)
  const answered = await phone.encryptData(plans)
  // `atob` gives one character per byte, so these 16 are the salt. They agree because reading made
  // the phone adopt a key with the file's salt; a key set up afresh would have a random one.
  expect(atob(answered.data).slice(0, 16)).toBe(atob(written.data).slice(0, 16))

  // After a restart the stored key is enough, until another passphrase has locked the file.
  const restarted = await openDevice(phone.database)
  expect(await restarted.restoreKey()).toBe(true)
  expect([restarted.hasEncryptionReady(), restarted.getSyncPassphrase()]).toEqual([true, null])
  expect(await restarted.decryptData(written)).toEqual(plans)
  // A new setup draws a new salt. The restarted device sees that its key doesn't belong to it and
  // has no passphrase to derive another, hence not `KEY_MISMATCH`.
  await laptop.setupEncryptionKey('another')
  await expect(restarted.decryptData(await laptop.encryptData(plans))).rejects.toMatchObject({
    code: 'PASSPHRASE_REQUIRED',
  })
})

it('tries a passphrase without keeping anything of it', async () => {
  const laptop = await openDevice()
  await laptop.setupEncryptionKey('correct horse')
  const written = await laptop.encryptData(plans)
  const phone = await openDevice()
  expect(await phone.opensWith(written, 'corect horse')).toBe(false)
  expect(await phone.opensWith(written, ' correct horse ')).toBe(true)
  expect([phone.getSyncPassphrase(), phone.hasEncryptionReady(), await phone.restoreKey()]).toEqual([
    null,
    false,
    false,
  ])
  expect(await phone.database.databases()).toEqual([])
})

it('opens an older copy by its own passphrase, which the sync learns of only at a wish', async () => {
  const laptop = await openDevice()
  await laptop.setupEncryptionKey('old')
  const copy = await laptop.encryptData(plans)
  expect(await laptop.openCopy(copy)).toEqual({ value: plans })

  const desk = await openDevice()
  await desk.setupEncryptionKey('new')
  const saltOf = async () => atob((await desk.encryptData(plans)).data).slice(0, 16)
  const salt = await saltOf()
  // With nothing typed, the salts differ and the remembered `new` is tried with the copy's salt.
  // That fails to decrypt, which `openCopy` answers with null instead of an error.
  expect(await desk.openCopy(copy)).toBeNull()
  expect(await desk.openCopy(copy, 'new')).toBeNull()
  expect(await desk.openCopy(copy, 'old')).toEqual({ value: plans })
  // Had the desk adopted the key of the old copy, its next file would be sealed with that one and
  // carry the copy's salt.
  expect([desk.getSyncPassphrase(), await saltOf()]).toEqual(['new', salt])

  const phone = await openDevice()
  expect(await phone.openCopy(copy, 'old', true)).toEqual({ value: plans })
  expect(await (await openDevice(phone.database)).openCopy(copy)).toEqual({ value: plans })
})

it('says why a file does not open, and keeps the key that it has', async () => {
  const device = await openDevice()
  await device.setupEncryptionKey('correct horse')
  const own = await device.encryptData(plans)
  // These twelve Base64 characters make 8 bytes, which fall into the tag that AES-GCM puts at the
  // end. The salt in front stays whole, so the key counts as right and the file as damaged.
  const damaged = { ...own, data: `${own.data.slice(0, -12)}AAAAAAAAAAA=` }
  await expect(device.decryptData(damaged)).rejects.toMatchObject({ code: 'NETWORK_ERROR' })
  await expect(device.decryptData({ ...own, data: 'half a fi!' })).rejects.toMatchObject({ code: 'NETWORK_ERROR' })
  await expect(device.decryptData({ ...own, v: 2 })).rejects.toMatchObject({ code: 'SCHEMA_FORWARD_INCOMPATIBLE' })
  expect(await device.decryptData(own)).toEqual(plans)
  for (const value of [{ ...own, data: 5 }, { ...own, v: 2 }, null, [own]]) {
    expect(device.isEncryptedEnvelope(value)).toBe(false)
  }
})

it('forgets the key on this device', async () => {
  const device = await openDevice()
  await device.setupEncryptionKey('correct horse')
  await device.clearFileTierKey()
  expect([device.hasEncryptionReady(), device.getSyncPassphrase()]).toEqual([false, null])
  expect(await (await openDevice(device.database)).restoreKey()).toBe(false)
})

it('never turns to plain text where the browser encrypts nothing', async () => {
  const device = await openDevice()
  await device.setupEncryptionKey('correct horse')
  const written = await device.encryptData(plans)
  // The device holds key and passphrase by now, so only the lack of a cipher can stop it. Each
  // call has to reject instead of giving out the plans unsealed.
  vi.stubGlobal('crypto', { subtle: { digest() {} }, getRandomValues() {} })
  const code = 'ENCRYPTION_UNAVAILABLE'
  await expect(device.encryptData(plans)).rejects.toMatchObject({ code })
  await expect(device.decryptData(written)).rejects.toMatchObject({ code })
  await expect(device.setupEncryptionKey('correct horse')).rejects.toMatchObject({ code })
})

const iosSlot = () => {
  const slots: Record<string, string | null> = {}
  vi.stubGlobal('TolvaneIOS', true)
  vi.stubGlobal('TolvaneNative', {
    secureGet: (slot: string) => slots[slot] ?? '',
    secureSet(slot: string, text: string | null) {
      slots[slot] = text
      return 'true'
    },
  })
  return slots
}

const androidSlot = () => {
  const slots: Record<string, string | null> = {}
  vi.stubGlobal('TolvaneNative', {
    getSyncKey: () => slots['sync-key'] ?? null,
    storeSyncKey(text: string | null) {
      slots['sync-key'] = text
    },
  })
  return slots
}

it.each([
  ['iOS', iosSlot],
  ['Android', androidSlot],
])('keeps the key in the secure store of %s', async (_, makeSlots) => {
  const slots = makeSlots()
  const phone = await openDevice()
  await phone.setupEncryptionKey('correct horse')
  const written = await phone.encryptData(plans)
  const stored = JSON.parse(atob(slots['sync-key'] ?? ''))
  // A phone's store takes text, so the raw bytes go there, 32 for AES-256 and 16 of salt: the
  // imported `CryptoKey` can't be exported.
  expect([stored.rawKey.length, stored.salt.length]).toEqual([32, 16])
  expect(await phone.database.databases()).toEqual([])

  const restarted = await openDevice()
  expect(await restarted.restoreKey()).toBe(true)
  expect(await restarted.decryptData(written)).toEqual(plans)
  await restarted.clearFileTierKey()
  expect(slots['sync-key']).toBeNull()

  // A key of no bytes counts as none. On iOS the browser is searched next, which holds nothing
  // either.
  slots['sync-key'] = btoa(JSON.stringify({ rawKey: [], salt: stored.salt }))
  expect(await restarted.restoreKey()).toBe(false)
})

it('moves a key that an earlier version left in the browser to the secure store of iOS', async () => {
  const { database } = await openDevice()
  const { keyDatabase } = await import('../../platform/keyDatabase')
  const salt = new Uint8Array(16).fill(7)
  // Written before the shell is stubbed, and with raw bytes instead of a `CryptoKey`: only those
  // can be turned into the text that the secure store takes.
  await keyDatabase('tolvane-crypto').write('sync-key', { rawKey: new Uint8Array(32).fill(9), salt })
  const slots = iosSlot()
  const phone = await openDevice(database)
  expect(await phone.restoreKey()).toBe(true)
  expect(JSON.parse(atob(slots['sync-key'] ?? '')).rawKey).toEqual(Array(32).fill(9))
})
