import { fromBase64, toBase64 } from '../../lib/base64'
import { isMap } from '../../lib/isMap'
import { openBytes, passphraseBytes, randomBytes, sealBytes } from '../../lib/sealing'
import { hasCryptography } from '../../platform/secrets'
import { parseFileText } from '../fileText/parseFileText'
import { SyncError, type SyncErrorCode } from '../syncError'
import { type FileKey, importKey, readFileKey, removeFileKey, storeFileKey } from './fileKeySlot'

// Encrypts whole files for other devices. The key is made from a passphrase and a random salt, which stands in every
// file: whoever knows the passphrase can open any of them.

export interface EncryptedEnvelope {
  v: number
  enc: 'AES-GCM-256'
  /** Base64 of salt, IV and encrypted text. */
  data: string
}

const saltLength = 16

// Nothing of this outlives the page. The key comes back by `restoreKey`, the passphrase only when it is typed again.
let passphrase: string | null = null
let fileKey: FileKey | null = null

export const isEncryptedEnvelope = (value: unknown): value is EncryptedEnvelope =>
  isMap(value) && value.v === 1 && value.enc === 'AES-GCM-256' && typeof value.data === 'string'

export const hasEncryptionReady = () => fileKey !== null
export const getSyncPassphrase = () => passphrase

/**
 * Remembers the passphrase and nothing else. The caller has seen by `opensWith` that it opens what is encrypted
 * already.
 */
export function setSyncPassphrase(text: string): void {
  passphrase = text.trim() || null
}

function requireCryptography(): void {
  if (hasCryptography()) return
  throw new SyncError('ENCRYPTION_UNAVAILABLE', 'This browser encrypts only on pages that are served over HTTPS.')
}

async function makeKey(text: string, salt: Uint8Array<ArrayBuffer>) {
  const rawKey = await passphraseBytes(text, salt)
  return { rawKey, fileKey: { key: await importKey(rawKey), salt } }
}

/** The last key that was made: that takes a while, and a wrong passphrase is tried again at each look at the file. */
let lastMade: { from: string; made: ReturnType<typeof makeKey> } | null = null

function deriveKey(text: string, salt: Uint8Array<ArrayBuffer>): ReturnType<typeof makeKey> {
  requireCryptography()
  const from = `${salt} ${text.trim()}`
  if (lastMade?.from !== from) lastMade = { from, made: makeKey(text, salt) }
  return lastMade.made
}

async function adoptKey(derived: Awaited<ReturnType<typeof deriveKey>>): Promise<void> {
  fileKey = derived.fileKey
  try {
    await storeFileKey(derived.rawKey, derived.fileKey)
  } catch (error) {
    // The key holds until the page goes; then the passphrase is asked for again.
    console.error('The key of synced files could not be stored:', error)
  }
}

export async function setupEncryptionKey(text: string): Promise<void> {
  await adoptKey(await deriveKey(text, randomBytes(saltLength)))
  setSyncPassphrase(text)
}

/** Takes the key that this device has kept. Answers whether there was one. */
export async function restoreKey(): Promise<boolean> {
  const kept = await readFileKey()
  fileKey = kept ?? fileKey
  return kept !== null
}

export async function clearFileTierKey(): Promise<void> {
  passphrase = null
  fileKey = null
  lastMade = null
  await removeFileKey()
}

const passphraseRequired = () =>
  new SyncError('PASSPHRASE_REQUIRED', 'Encryption key not available. Please enter your sync passphrase.')

export const encryptData = (value: unknown) => encryptText(JSON.stringify(value))

export async function encryptText(text: string): Promise<EncryptedEnvelope> {
  requireCryptography()
  if (!fileKey && passphrase) await setupEncryptionKey(passphrase)
  if (!fileKey) throw passphraseRequired()
  const { key, salt } = fileKey
  // Years of plans: a blob turns them to bytes and back beside the page's own work.
  const sealed = await sealBytes(key, await new Blob([text]).arrayBuffer())
  const bytes = new Uint8Array(saltLength + sealed.length)
  bytes.set(salt)
  bytes.set(sealed, saltLength)
  return { v: 1, enc: 'AES-GCM-256', data: toBase64(bytes) }
}

function readEnvelope({ v, data }: EncryptedEnvelope) {
  if (v !== 1) throw new SyncError('SCHEMA_FORWARD_INCOMPATIBLE', `Unknown encryption version: ${v}`)
  try {
    const bytes = fromBase64(data)
    return { salt: bytes.slice(0, saltLength), sealed: bytes.subarray(saltLength) }
  } catch (cause) {
    throw new SyncError('NETWORK_ERROR', 'Invalid encrypted envelope', { cause })
  }
}

async function decrypt(
  key: CryptoKey,
  { sealed }: ReturnType<typeof readEnvelope>,
  code: SyncErrorCode = 'KEY_MISMATCH',
): Promise<ArrayBuffer> {
  try {
    return await openBytes(key, sealed)
  } catch (cause) {
    throw new SyncError(code, 'Decryption failed — wrong passphrase or corrupted data.', { cause })
  }
}

/** Whether the passphrase opens the file. Nothing is remembered or stored. */
export async function opensWith(envelope: EncryptedEnvelope, text: string): Promise<boolean> {
  const parts = readEnvelope(envelope)
  const derived = await deriveKey(text, parts.salt)
  return decrypt(derived.fileKey.key, parts).then(
    () => true,
    () => false,
  )
}

/**
 * Opens a copy that no sync goes on with, by what is at hand or by this passphrase. Null when that doesn't open it. Kept
 * is the passphrase only at the caller's wish.
 */
export async function openCopy(
  envelope: EncryptedEnvelope,
  typed: string | null = null,
  isKept = false,
): Promise<{ value: unknown } | null> {
  requireCryptography()
  const parts = readEnvelope(envelope)
  const held = typed === null ? (fileKey ?? (await readFileKey())) : null
  const text = typed ?? passphrase
  const isHeld = held?.salt.every((byte, at) => byte === parts.salt[at])
  const derived = !isHeld && text ? await deriveKey(text, parts.salt) : null
  const key = isHeld ? held?.key : derived?.fileKey.key
  if (!key) return null
  let opened: ArrayBuffer
  try {
    opened = await decrypt(key, parts)
  } catch {
    return null
  }
  if (isKept && derived && typed) {
    setSyncPassphrase(typed)
    await adoptKey(derived)
  }
  return { value: JSON.parse(await new Blob([opened]).text()) }
}

/** This device takes over the salt of what it has read, so that one key serves all devices. */
export async function decryptData(envelope: EncryptedEnvelope): Promise<unknown> {
  requireCryptography()
  const parts = readEnvelope(envelope)
  const parse = async (text: ArrayBuffer) => parseFileText(await new Blob([text]).text())
  if (fileKey?.salt.every((byte, at) => byte === parts.salt[at])) {
    // The key is right, so the file is damaged: no other passphrase would help.
    return parse(await decrypt(fileKey.key, parts, 'NETWORK_ERROR'))
  }
  if (!passphrase) throw passphraseRequired()
  const derived = await deriveKey(passphrase, parts.salt)
  const text = await decrypt(derived.fileKey.key, parts)
  await adoptKey(derived)
  return parse(text)
}

/** Takes a passphrase that opens all that is encrypted already. Fails, and changes nothing, when it doesn't. */
export async function choosePassphrase(text: string, encrypted: EncryptedEnvelope[]): Promise<void> {
  for (const envelope of encrypted) {
    if (await opensWith(envelope, text)) continue
    throw new SyncError('KEY_MISMATCH', 'The passphrase does not open what is encrypted already.')
  }
  const [envelope] = encrypted
  if (!envelope) return setupEncryptionKey(text)
  setSyncPassphrase(text)
  // Stores the key, so that it outlives the page.
  await decryptData(envelope)
}
