// Encryption with AES-GCM, and the keys for it that are made from a passphrase.

type Bytes = Uint8Array<ArrayBuffer>

const ivLength = 12
const iterations = 310_000

export const randomBytes = (length: number): Bytes => crypto.getRandomValues(new Uint8Array(length))

/** The same 32 bytes wherever passphrase and salt are the same. Takes a good part of a second, so that guessing is slow. */
export async function passphraseBytes(passphrase: string, salt: Bytes): Promise<Bytes> {
  const text = new TextEncoder().encode(passphrase.trim())
  const material = await crypto.subtle.importKey('raw', text, 'PBKDF2', false, ['deriveBits'])
  const bits = await crypto.subtle.deriveBits({ name: 'PBKDF2', hash: 'SHA-256', salt, iterations }, material, 256)
  return new Uint8Array(bits)
}

/** A key from which others are made, and which the browser doesn't hand out. */
export const importRootKey = (bytes: Bytes) => crypto.subtle.importKey('raw', bytes, 'HKDF', false, ['deriveKey'])

/**
 * The key for one thing. `purpose` names it; `salt` is for things that bring one of their own. Only what another program has
 * to open gets a key that can be handed out.
 */
export const deriveSealKey = (
  rootKey: CryptoKey,
  purpose: string,
  salt: Bytes = new Uint8Array(),
  isHandedOut = false,
) =>
  crypto.subtle.deriveKey(
    { name: 'HKDF', hash: 'SHA-256', salt, info: new TextEncoder().encode(purpose) },
    rootKey,
    { name: 'AES-GCM', length: 256 },
    isHandedOut,
    ['encrypt', 'decrypt'],
  )

/** IV and sealed bytes in one. */
export async function sealBytes(key: CryptoKey, plain: BufferSource): Promise<Bytes> {
  const iv = randomBytes(ivLength)
  const sealed = new Uint8Array(await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, plain))
  const bytes = new Uint8Array(ivLength + sealed.length)
  bytes.set(iv)
  bytes.set(sealed, ivLength)
  return bytes
}

/** Fails when the key is another one, or the bytes were changed. */
export const openBytes = (key: CryptoKey, bytes: Bytes): Promise<ArrayBuffer> =>
  crypto.subtle.decrypt({ name: 'AES-GCM', iv: bytes.subarray(0, ivLength) }, key, bytes.subarray(ivLength))
