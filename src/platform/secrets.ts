import { fromBase64, toBase64 } from '../lib/base64'
import { openBytes, sealBytes } from '../lib/sealing'
import { keyDatabase } from './keyDatabase'

// Passwords and access keys lie sealed in the local store. The browser keeps the key and doesn't hand it out: whoever
// reads or copies the store has nothing.

const mark = 'sealed:'
const keys = keyDatabase('tolvane-secrets')

/** Outside secure contexts (a page served over plain HTTP on the home network) the browser encrypts nothing. */
export const hasCryptography = () => typeof crypto.subtle?.encrypt === 'function'

async function makeKey(): Promise<CryptoKey> {
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
  return keys.writeFirst('device', made)
}

const readKey = () => keys.read('device') as Promise<CryptoKey | undefined>

async function keyToSeal(): Promise<CryptoKey | null> {
  if (!hasCryptography()) return null
  try {
    return (await readKey()) ?? (await makeKey())
  } catch {
    // Some private windows keep no keys.
    return null
  }
}

/** Whether this browser keeps a key. Where it doesn't, secrets stay readable, and their forms say so. */
export const canSeal = async () => (await keyToSeal()) !== null

/** What is stored may be anything. */
export const isSealed = (stored: unknown) => typeof stored === 'string' && stored.startsWith(mark)

export async function seal(text: string): Promise<string> {
  const key = text && (await keyToSeal())
  if (!key) return text
  return mark + toBase64(await sealBytes(key, new TextEncoder().encode(text)))
}

/** Null when the key is gone: the user has to type the secret again. A text that was never sealed comes back as it is. */
export async function unseal(stored: string): Promise<string | null> {
  if (!isSealed(stored)) return stored
  try {
    const key = await readKey()
    if (!key) return null
    return new TextDecoder().decode(await openBytes(key, fromBase64(stored.slice(mark.length))))
  } catch {
    return null
  }
}
