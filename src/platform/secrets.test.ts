/*
 * Runs sealing and unsealing against an in-memory IndexedDB, where the device key lies. The key
 * made by the first seal stays there for the later tests, until one of them puts a new factory in
 * place.
 */
import 'fake-indexeddb/auto'
import { afterEach, expect, it, vi } from 'vitest'
import { canSeal, seal, unseal } from './secrets'

afterEach(() => vi.unstubAllGlobals())

it('hands back what it has sealed, and what an earlier version left readable', async () => {
  const password = 'pässword 🔑'
  // Both calls may find no key yet. They have to end up with the same one, or one text couldn't be
  // opened again.
  const [first, second] = await Promise.all([seal(password), seal(password)])
  expect(first).not.toContain('word')
  expect(first).not.toBe(second)
  expect(await Promise.all([first, second, 'xxxxx-yyyyy', ''].map(unseal))).toEqual([
    password,
    password,
    'xxxxx-yyyyy',
    '',
  ])
  expect(await canSeal()).toBe(true)
})

it('has a key that nobody can take along', async () => {
  await seal('password')
  const { openDB } = await import('idb')
  const key: CryptoKey = await (await openDB('tolvane-secrets')).get('keys', 'device')
  await expect(crypto.subtle.exportKey('raw', key)).rejects.toThrow()
})

it('answers nothing for a secret of another browser', async () => {
  const sealed = await seal('password')
  // Altered text fails the check of AES-GCM, and unseal turns that error into null.
  expect(await unseal(`${sealed.slice(0, -8)}AAAAAAAA`)).toBeNull()
  vi.stubGlobal('indexedDB', new IDBFactory())
  expect(await unseal(sealed)).toBeNull()
})

it('leaves secrets readable where the browser encrypts nothing, and says so', async () => {
  // Here subtle exists but can't encrypt, as after installDigestShim, so its mere presence must
  // not count.
  vi.stubGlobal('crypto', { subtle: { digest() {} } })
  expect(await canSeal()).toBe(false)
  expect(await seal('password')).toBe('password')
})
