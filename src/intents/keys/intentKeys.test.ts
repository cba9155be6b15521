// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { beforeEach, expect, it, vi } from 'vitest'
import { webdavFiles } from '../../../tests/webdavServer'
import { intentFileName } from '../event/eventIds'
import { decryptIntentEnvelope, encryptIntentEnvelope } from '../event/sealedEvents'
import { openWebdavFolder } from '../folders/webdavFolder'
import { defaultIntentConfig, type IntentConfig, readIntentConfig, saveIntentConfig } from '../intentConfig'
import {
  clearWebdavIntentsKey,
  keyForSaltOf,
  loadFittingIntentsKey,
  loadWebdavIntentsKey,
  setupWebdavIntentsKey,
} from './intentKeys'
import '../../../tests/english'

let server: ReturnType<typeof webdavFiles>
let config: IntentConfig

// The key database outlives a single test, so a key left by the one before would count as the
// former key in the next setup.
beforeEach(async () => {
  server = webdavFiles()
  config = { ...defaultIntentConfig, ...server.user, webdavUrl: 'https://dav.example', encryptionEnabled: true }
  vi.stubGlobal('DesktopShellBridge', { proxyFetch: server.proxyFetch })
  await clearWebdavIntentsKey()
})

const draft = { action: 'create', payload: { title: 'Milk', due: '2026-03-12' }, emittedBy: 'app.lifezelvo' }

/**
 * Setup returns nothing, so the key is read back from the store. The result is a function that
 * derives the event key for a salt, as sealing and opening expect it.
 */
async function keyOf(passphrase: string) {
  await setupWebdavIntentsKey(config, passphrase)
  const key = await loadWebdavIntentsKey(config)
  if (!key) throw new Error('no key')
  return keyForSaltOf(key.key)
}

it('gives two devices that are set up at once on a new server the same key', async () => {
  // Neither finds a salt file at first, yet both must end up with one salt. The spaces around the
  // second passphrase must make no difference.
  const [one, other] = await Promise.all([keyOf('correct horse'), keyOf(' correct horse ')])
  const sealed = await encryptIntentEnvelope(draft, one)
  // The due date stays readable outside the encrypted part, while the title must not appear
  // anywhere.
  expect(sealed).toMatchObject({ encrypted: true, due: '2026-03-12' })
  expect(JSON.stringify(sealed)).not.toContain('Milk')
  expect(await decryptIntentEnvelope(sealed, other)).toMatchObject({ action: 'create', payload: draft.payload })
  expect([...server.files.keys()]).toEqual(['/ZELVO/events/intents-encryption-salt.json'])
})

it('takes no passphrase that opens nothing of what was sent', async () => {
  const event = await encryptIntentEnvelope(draft, await keyOf('correct horse'))
  await openWebdavFolder(config).write(intentFileName(event), JSON.stringify(event))
  // A damaged file says nothing about the passphrase, so it must neither stop the check nor make
  // the right passphrase fail below.
  await openWebdavFolder(config).write('29990101T000000Z-abcdef.json', '{"broken')
  // With the former key still stored, an event that it opens would not count against the new
  // passphrase, and the setup would go on to ask the sync files instead.
  await clearWebdavIntentsKey()
  await expect(setupWebdavIntentsKey(config, 'corect horse')).rejects.toMatchObject({ name: 'WrongKeyError' })
  // The key is stored only after all checks, so a refused passphrase leaves nothing behind.
  expect(await loadWebdavIntentsKey(config)).toBeNull()
  await setupWebdavIntentsKey(config, 'correct horse')
  expect(await loadWebdavIntentsKey(config)).not.toBeNull()
})

it('makes the key anew where the folder has got another salt, and leaves that salt alone', async () => {
  const event = await encryptIntentEnvelope(draft, await keyOf('correct horse'))
  await openWebdavFolder(config).write(intentFileName(event), JSON.stringify(event))
  expect(await loadFittingIntentsKey(config)).not.toBeNull()
  // A server that fails can't tell whether the salt has changed, so the known key stays in use.
  server.faultOf = () => ({ status: 503 })
  expect(await loadFittingIntentsKey(config)).not.toBeNull()
  server.faultOf = () => undefined

  const path = '/ZELVO/events/intents-encryption-salt.json'
  const text = JSON.stringify({ version: 1, salt: btoa('another salt 16b') })
  server.files.set(path, { text, version: 0, writtenAt: 0 })
  // The stored key is still there, but its salt differs from the one in the folder.
  expect(await loadFittingIntentsKey(config)).toBeNull()
  // The new key can't open the earlier event, but the former one can, so that event doesn't count
  // as proof of a wrong passphrase.
  const key = await keyOf('correct horse')
  expect(await loadFittingIntentsKey(config)).not.toBeNull()
  expect(server.files.get(path)?.text).toBe(text)
  await expect(decryptIntentEnvelope(event, key)).rejects.toMatchObject({ name: 'WrongKeyError' })
})

// A key is stored with its place, and loading under settings that yield another place gives null
// even though the slot is filled.
it('has no key for another folder or account', async () => {
  await keyOf('correct horse')
  expect(await loadWebdavIntentsKey({ ...config, eventsPath: '/other/' })).toBeNull()
  expect(await loadWebdavIntentsKey({ ...config, username: 'bob' })).toBeNull()
})

// Each fault strikes while the salt is fetched, before any key is made. The euro sign lies outside
// Latin-1, which btoa refuses, so getting as far as a 401 shows that such a password can be sent.
it.each([
  ['a refused password', { appPassword: 'p€ssword' }, undefined, 'HTTP 401'],
  ['a broken server', {}, { status: 500 }, 'Failed to fetch salt file: HTTP 500'],
  ["a hotel's page", {}, 'login page', 'The salt file holds no salt'],
] as const)('says what is wrong with %s', async (_, change, fault, message) => {
  server.faultOf = () => fault
  await expect(setupWebdavIntentsKey({ ...config, ...change }, 'correct horse')).rejects.toThrow(message)
})

it('keeps the password sealed, and forgets settings without a server', async () => {
  // 7 differs from the default of 30, so falling back to the defaults on reading would show.
  await saveIntentConfig({ ...config, gcRetentionDays: 7 })
  expect(localStorage.getItem('tolvane-intent-config')).not.toContain(config.appPassword)
  expect(await readIntentConfig()).toEqual({ ...config, gcRetentionDays: 7 })
  await saveIntentConfig(defaultIntentConfig)
  expect(localStorage.getItem('tolvane-intent-config')).toBeNull()
})
