import { fromBase64, toBase64 } from '../../lib/base64'
import { isMap } from '../../lib/isMap'
import { passphraseBytes, randomBytes } from '../../lib/sealing'
import { openRecord, sealRecord } from './bridgeRows'

// How a vault's plugin gets its credentials: by a file in the vault, which only the code on the planner's screen opens.

/** The folder in the vault that planner and plugin share, and its files. */
export const appFolder = '.tolvane'
export const offerFile = 'pairing'
export const heartbeatFile = 'heartbeat'

/** What an offer becomes once it is taken or called off. */
export const noOffer = '{}'
const lifetimeMs = 10 * 60_000

const alphabet = 'abcdefghijklmnopqrstuvwxyz234567'
const codeLength = 13

interface BridgeKeyText {
  generation: string
  subkeyB64: string
}

export interface PairingPayload extends BridgeKeyText {
  v: 1
  vaultUrl: string
  accountId: string
  deviceToken: string
  pairingSalt: string
  /** An instant. */
  createdAt: string
  /** Whose tasks the vault holds, in a household. */
  userSyncId: string | null
  /** The key that this one replaces: edits that are on their way were sealed with it. */
  former?: BridgeKeyText | null
}

/** 65 random bits, to be typed once. */
export function generatePairingCode(): string {
  const code = Array.from(randomBytes(codeLength), byte => alphabet[byte % alphabet.length]).join('')
  return `${code.slice(0, 4)}-${code.slice(4, 8)}-${code.slice(8)}`
}

export const normalizePairingCode = (text: string) => text.toLowerCase().replace(/[^a-z2-7]/g, '')

const codeKey = async (code: string, salt: Uint8Array<ArrayBuffer>) =>
  crypto.subtle.importKey('raw', await passphraseBytes(normalizePairingCode(code), salt), 'AES-GCM', false, [
    'encrypt',
    'decrypt',
  ])

export async function sealPairingOffer(payload: PairingPayload, code: string): Promise<string> {
  const salt = randomBytes(16)
  return JSON.stringify({ v: 1, salt: toBase64(salt), ...(await sealRecord(await codeKey(code, salt), payload)) })
}

const texts = ['vaultUrl', 'accountId', 'deviceToken', 'subkeyB64', 'pairingSalt', 'generation'] as const

export type OpenedOffer = PairingPayload | 'none' | 'wrong-code' | 'expired'

/** "none": the planner has made no offer, or it was taken or called off. */
export async function openPairingOffer(text: string | null, code: string, now: number): Promise<OpenedOffer> {
  let offer: unknown
  let salt: Uint8Array<ArrayBuffer>
  try {
    offer = JSON.parse(text ?? noOffer)
    if (!isMap(offer) || typeof offer.salt !== 'string') return 'none'
    salt = fromBase64(offer.salt)
  } catch {
    return 'none'
  }
  const payload = await openRecord(await codeKey(code, salt), offer)
  if (!payload || texts.some(name => !payload[name] || typeof payload[name] !== 'string')) return 'wrong-code'
  // The planner's clock may be ahead of this one.
  const age = Math.abs(now - Date.parse(String(payload.createdAt)))
  return age < lifetimeMs ? (payload as unknown as PairingPayload) : 'expired'
}
