/*
 * Checks how the sync settings are read, repaired, sealed and restored. A map stands in for
 * localStorage, so the tests can plant a raw text, call the module and look at what it left
 * behind. Reading also starts sealing in the background, which is why some checks wait for the
 * stored text to change.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, it, vi } from 'vitest'
import type { CloudSyncConfig } from './providers'
import {
  cloudSyncConfigKey,
  isFileEncryptionOn,
  readCloudSyncConfig,
  readStoredConfig,
  storeCloudSyncConfig,
} from './storedConfig'

const texts = new Map<string, string>()
/**
 * Gives null when nothing is stored.
 */
const stored = () => JSON.parse(texts.get(cloudSyncConfigKey) ?? 'null')

beforeEach(() => {
  texts.clear()
  // Must come before the new stub, or it would take localStorage away again. It also removes the
  // shell globals that an earlier test has set.
  vi.unstubAllGlobals()
  vi.spyOn(console, 'info').mockReturnValue()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
    removeItem: (key: string) => texts.delete(key),
  })
})

// The path loses its outer slashes. A bare origin has the path "/", which leaves nothing, so the
// default folder steps in. An address that can't be parsed stays as it is, and settings that are
// switched off get no folder.
it.each([
  [{ provider: 'webdav', webdavUrl: 'https://dav.example/remote/folder/' }, 'https://dav.example', 'remote/folder'],
  [{ provider: 'webdav', webdavUrl: 'https://dav.example' }, 'https://dav.example', 'ZELVO/tolvane'],
  [{ provider: 'webdav', webdavUrl: 'no address' }, 'no address', 'ZELVO/tolvane'],
  [{ provider: 'nextcloud', enabled: true }, '', 'tolvane'],
  [{ provider: 'nextcloud', enabled: false }, '', ''],
])('finds the folder of an earlier version: %o', async (config, webdavUrl, syncFolder) => {
  texts.set(cloudSyncConfigKey, JSON.stringify(config))
  const read = await readCloudSyncConfig()
  expect([read?.webdavUrl, read?.syncFolder, stored().syncFolder ?? '']).toEqual([webdavUrl, syncFolder, syncFolder])
})

it('stores no password that can be read, but for the shell whose store outlives the page', async () => {
  const slots = new Map<string, string | null>()
  vi.stubGlobal('TolvaneIOS', {})
  vi.stubGlobal('TolvaneNative', {
    secureGet: (slot: string) => slots.get(slot) ?? null,
    secureSet: (slot: string, text: string | null) => String(Boolean(slots.set(slot, text))),
  })
  const config = { provider: 'koofr', appPassword: 'secret', syncFolder: 'plans' } as CloudSyncConfig
  await storeCloudSyncConfig(config)
  expect(stored().appPassword).toMatch(/^sealed:/)
  expect(await readCloudSyncConfig()).toMatchObject(config)
  // Only the page's store is emptied. The slots keep their text, so the settings must come back
  // from there.
  texts.clear()
  expect(await readCloudSyncConfig()).toMatchObject(config)
  await vi.waitFor(() => expect(stored()).toMatchObject({ ...config, appPassword: expect.stringMatching(/^sealed:/) }))
  expect(slots.get('cloud-sync-config')).toContain('secret')
})

it('seals a password that an earlier version has left readable, unless the settings change meanwhile', async () => {
  const config = { provider: 'koofr', appPassword: 'secret', syncFolder: 'plans' }
  texts.set(cloudSyncConfigKey, JSON.stringify(config))
  readStoredConfig()
  const changed = JSON.stringify({ ...config, appPassword: 'sealed:other', syncFolder: 'others' })
  texts.set(cloudSyncConfigKey, changed)
  // Gives the sealing time to finish. Waiting for a match would prove nothing here, since the text
  // is already the expected one.
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(texts.get(cloudSyncConfigKey)).toBe(changed)

  texts.set(cloudSyncConfigKey, JSON.stringify(config))
  readStoredConfig()
  await vi.waitFor(() => expect(stored().appPassword).toMatch(/^sealed:/))
  expect(await readCloudSyncConfig()).toMatchObject(config)
})

it('sets a text aside that it can not read', async () => {
  texts.set(cloudSyncConfigKey, '{"enabled":')
  expect(await readCloudSyncConfig()).toBeNull()
  expect(texts.get(`${cloudSyncConfigKey}-unreadable`)).toBe('{"enabled":')
})

// No settings are stored here, so the record of the shared file alone decides. Being encrypted is
// not enough: a locked file doesn't count.
it.each([
  [{ isEncrypted: true }, true],
  [{ isEncrypted: true, isLocked: true }, false],
  [{ isEncrypted: false }, false],
])('encrypts also what stands beside a file that others have encrypted: %o', (file, isOn) => {
  texts.set('tolvane-shared-file', JSON.stringify(file))
  expect(isFileEncryptionOn()).toBe(isOn)
})
