import { fromBase64, toBase64 } from '../../lib/base64'
import { isMap } from '../../lib/isMap'
import { openBytes, sealBytes } from '../../lib/sealing'

// What planner and plugin write for each other: rows on the sync server, each a record in an envelope.

export const bridgeApp = 'tolvane-bridge'

/** The beginnings of the rows' ids. */
export const bridgeRowIds = {
  pairing: 'meta:pairing',
  config: 'meta:config',
  applier: 'meta:applier',
  copy: 'meta:copy:',
  intent: 'int:',
  observation: 'obs:',
  action: 'act:',
  calendar: 'proj:calendar:',
} as const

export interface PairingMeta {
  kind: 'pairing-meta'
  /** Names one pairing: its salt. */
  generation: string
  pairingSalt: string
  /** An instant. */
  pairedAt?: string
  scope?: { completionWindowDays?: number }
  /** Whose tasks the vault holds, in a household. */
  userSyncId?: string | null
}

/** Null for what is no pairing. */
export const pairingMetaOf = (record: unknown): PairingMeta | null =>
  isMap(record) && record.kind === 'pairing-meta' && record.generation && record.pairingSalt
    ? (record as unknown as PairingMeta)
    : null

const ivLength = 12
const toText = (bytes: Uint8Array<ArrayBuffer>) => new TextDecoder().decode(bytes)
const toEnvelope = (record: object) => toBase64(new TextEncoder().encode(JSON.stringify(record)))
const fromEnvelope = (envelope: string): unknown => JSON.parse(toText(fromBase64(envelope)))

export async function sealBridgeRow(key: CryptoKey, record: object, generation?: string | null): Promise<string> {
  const bytes = await sealBytes(key, new TextEncoder().encode(JSON.stringify(record)))
  const sealed = { v: 1, iv: toBase64(bytes.slice(0, ivLength)), ct: toBase64(bytes.slice(ivLength)) }
  return toEnvelope(generation ? { ...sealed, gen: generation } : sealed)
}

/** Null when it was sealed with another key, or is no such row. */
export async function openBridgeRow(key: CryptoKey, envelope: string): Promise<Record<string, unknown> | null> {
  try {
    const sealed = fromEnvelope(envelope)
    if (!isMap(sealed) || sealed.v !== 1) return null
    const [iv, ct] = [fromBase64(String(sealed.iv)), fromBase64(String(sealed.ct))]
    const bytes = new Uint8Array(iv.length + ct.length)
    bytes.set(iv)
    bytes.set(ct, iv.length)
    const record: unknown = JSON.parse(toText(new Uint8Array(await openBytes(key, bytes))))
    return isMap(record) ? record : null
  } catch {
    return null
  }
}

/** Of the rows that a plugin without a key has to read. */
export function readPlainBridgeRow(envelope: string): Record<string, unknown> | null {
  try {
    const record = fromEnvelope(envelope)
    return isMap(record) ? record : null
  } catch {
    return null
  }
}

export const plainBridgeRow = toEnvelope
