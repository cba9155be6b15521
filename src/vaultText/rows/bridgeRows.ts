import { fromBase64, toBase64 } from '../../lib/base64'
import { isMap } from '../../lib/isMap'
import { openBytes, sealBytes } from '../../lib/sealing'
import { toHex } from '../../lib/sha256'
import { normalizeNotePath } from '../grammar/vaultTaskIds'
import type { NoteOperation } from '../notes/applyNoteOperation'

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

/** Written again and again while copies of the vault are at work. */
export const isPulse = (entityId: string): boolean =>
  entityId === bridgeRowIds.applier || entityId.startsWith(bridgeRowIds.copy)

export interface PairingMeta {
  kind: 'pairing-meta'
  /** Names one pairing: its salt. */
  generation: string
  pairingSalt: string
  /** An instant. */
  pairedAt?: string
  /** Of the notes that are no daily ones, the planner needs no more. The server's host can read this. */
  scope?: { completionWindowDays: number }
  /** Whose tasks the vault holds, in a household. */
  userSyncId?: string | null
}

/** Where daily notes are, and how the planner wants their tasks. */
export interface VaultConfig {
  v: 1
  kind: 'config'
  dailyNotesPath: string
  dailyNotePattern: string
  taskHeading: string
  blockIdWrites: boolean
}

/** The copy of the vault whose turn it is to apply edits. */
export interface ApplierLease {
  /** An instant. */
  until: string
  deviceId: string
}

export interface CopyStatus {
  kind: 'copy'
  /** An instant. */
  ts: string
  generation: string
  /** It holds an older pairing than the vault. */
  stale: boolean
  /** How many changes it can't apply yet. */
  held: number
  name: string
  platform: string
  pluginVersion: string
  pairedAt: string
}

interface ProjectNoteCreate {
  type: 'project_note_create'
  targetId: string
  /** Stands where other edits say "intent". */
  kind: 'goal' | 'project'
  title: string
  goalId?: string
  goalTitle?: string
  description?: string
}

/** Edits of the notes that goals and projects link to. */
export type ProjectNoteOperation =
  { type: 'project_note_link' | 'project_note_unlink'; path: string; targetId: string } | ProjectNoteCreate

/** An edit on its way into the vault. Its row is gone once a copy of the vault holds it. */
export type BridgeIntent = (NoteOperation | ProjectNoteOperation) & {
  v: 1
  intentId: string
  /** An instant. */
  createdAt: string
}

/** What a note holds, or that it holds it no more. */
export interface Observation {
  kind: 'observation'
  path: string
  /** Null when the note is gone, or isn't watched any more. */
  content: string | null
  mtime?: string
  observedAt: string
  deleted?: boolean
  /** A note whose tasks count, though it is no daily note. */
  scoped?: boolean
  /** It was one. */
  withdrawn?: boolean
  /** The note of a goal or project. */
  link?: boolean
  targetId?: string
  unlinked?: boolean
  previousPath?: string
}

/** A task that was ticked in the plugin's own list. */
export interface SidebarAction {
  kind: 'action'
  actionId: string
  type: 'task_complete'
  taskId: string
  completedAt: string
  createdAt: string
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

export async function sealRecord(key: CryptoKey, record: object) {
  const bytes = await sealBytes(key, new TextEncoder().encode(JSON.stringify(record)))
  return { iv: toBase64(bytes.slice(0, ivLength)), ct: toBase64(bytes.slice(ivLength)) }
}

/** Null when it was sealed with another key, or is nothing of the kind. */
export async function openRecord(key: CryptoKey, sealed: unknown): Promise<Record<string, unknown> | null> {
  try {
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

export async function sealBridgeRow(key: CryptoKey, record: object, generation?: string | null): Promise<string> {
  const sealed = { v: 1, ...(await sealRecord(key, record)) }
  return toEnvelope(generation ? { ...sealed, gen: generation } : sealed)
}

/** Null when it was sealed with another key, or is no such row. */
export const openBridgeRow = (key: CryptoKey, envelope: string) => openRecord(key, readPlainBridgeRow(envelope))

/** By which pairing's key a row was sealed. */
export const bridgeRowGeneration = (envelope: string) => readPlainBridgeRow(envelope)?.gen

/** What an observation is about: a note, or the link of a goal or project. The latest one about it counts. */
export const observationSubject = ({ path, link, targetId }: Pick<Observation, 'path' | 'link' | 'targetId'>) =>
  link ? `link:${targetId}` : normalizeNotePath(path)

/** The row that an observation stands in, and no other. It doesn't tell the server's host of which note. */
export async function observationRowId(key: CryptoKey, subject: string): Promise<string> {
  const secret = await crypto.subtle.exportKey('raw', key)
  const signing = await crypto.subtle.importKey('raw', secret, { name: 'HMAC', hash: 'SHA-256' }, false, ['sign'])
  const signature = await crypto.subtle.sign('HMAC', signing, new TextEncoder().encode(subject))
  return bridgeRowIds.observation + toHex(new Uint8Array(signature))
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

/** For how many days a done task is taken in from a note that is no daily one. */
export function completionWindowOf(value: unknown): number {
  const days = Math.round(Number.parseFloat(String(value)))
  return Number.isFinite(days) ? Math.min(90, Math.max(7, days)) : 30
}
