import { fromBase64, toBase64 } from '../../lib/base64'
import { deriveSealKey, openBytes, sealBytes } from '../../lib/sealing'
import { VaultError } from '../client/vaultError'
import { heldRootKey } from './heldRootKey'

// What the server holds of a row. Each has a key of its own, so that nobody can put one row's content into another.

/** The same for all time: without it no device reads another's rows. */
const purpose = 'tolvane:row:v1:'

function requireRootKey(): CryptoKey {
  const held = heldRootKey()
  if (held) return held.key
  throw new VaultError('PASSPHRASE_REQUIRED', 'Database root key not available. Please enter your sync passphrase.')
}

export async function encryptRowEnvelope(
  value: unknown,
  entityId: string,
  rootKey = requireRootKey(),
): Promise<string> {
  const key = await deriveSealKey(rootKey, purpose + entityId)
  return toBase64(await sealBytes(key, new TextEncoder().encode(JSON.stringify(value))))
}

export async function decryptRowEnvelope(
  envelope: string,
  entityId: string,
  rootKey = requireRootKey(),
): Promise<unknown> {
  const key = await deriveSealKey(rootKey, purpose + entityId)
  try {
    return JSON.parse(new TextDecoder().decode(await openBytes(key, fromBase64(envelope))))
  } catch (cause) {
    throw new VaultError('ROW_DECRYPT_FAILED', 'Decryption failed: wrong passphrase or corrupted data.', { cause })
  }
}
