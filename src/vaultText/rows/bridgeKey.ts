import { fromBase64, toBase64 } from '../../lib/base64'
import { deriveSealKey } from '../../lib/sealing'

// The key of what planner and plugin write for each other. Each pairing has its own.

const purpose = 'tolvane:obsidian:v1'

/** It can be handed out: a plugin that never knew the passphrase gets it with the pairing. */
export const deriveBridgeKey = (rootKey: CryptoKey, salt: Uint8Array<ArrayBuffer>): Promise<CryptoKey> =>
  deriveSealKey(rootKey, purpose, salt, true)

export const exportBridgeKey = async (key: CryptoKey): Promise<string> =>
  toBase64(new Uint8Array(await crypto.subtle.exportKey('raw', key)))

export const importBridgeKey = (text: string): Promise<CryptoKey> =>
  crypto.subtle.importKey('raw', fromBase64(text), 'AES-GCM', true, ['encrypt', 'decrypt'])
