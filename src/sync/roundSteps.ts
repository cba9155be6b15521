import { isMap } from '../lib/isMap'
import { hasNoteText } from '../tasks'
import { withOwnLogins, withoutLogins, withReadableLogins } from './calendarLogins'
import { decryptData, type EncryptedEnvelope, encryptData } from './crypto/fileKey'
import type { DeletionGuard } from './deletionGuard'
import { parseFileText } from './fileText/parseFileText'
import { diffSyncKey } from './merge/diffSyncData'
import { mendSyncData } from './merge/mendSyncData'
import { type MergeOptions, mergeSyncData } from './merge/mergeSyncData'
import { notesOf, type SyncData } from './merge/syncData'
import { tombstoneKeys } from './merge/tombstones'
import { withNotesApart, withNotesTogether } from './notesApart'
import type { PlannerData } from './payload/plannerData'
import { SyncError } from './syncError'

// The three steps of every round with a file: open its text, merge it with the planner, seal the text to write.

const schemaVersion = 1
const appId = 'tolvane'

export interface SyncFile {
  schemaVersion?: number
  appId?: string
  version: number
  /** Names the file since it was begun. One that was begun anew knows nothing of what the last one held. */
  id?: string
  /** When the file was written. */
  lastModified?: string
  /** In a folder: the device that wrote it, and how many writes of each device went into it. */
  writtenBy?: string
  writes?: Record<string, number>
  /** By these, devices know who may end the encryption (`crypto/watchwords.ts`). */
  watchwords?: string[]
  data: SyncData
}

export interface OpenedFile {
  file: SyncFile
  isEncrypted: boolean
  /** By key of the data, records that no screen can show. */
  leftOut: Record<string, unknown[]>
}

/** A write was cut off: nobody can read the rest of it. */
export class CutOffText extends SyncError {
  constructor() {
    super('NETWORK_ERROR', 'The sync file is incomplete.')
  }
}

async function parse(text: string): Promise<unknown> {
  try {
    return beganEncrypted(text) ? JSON.parse(text) : await parseFileText(text)
  } catch (cause) {
    if (!text.trim() || text.startsWith('{')) throw new CutOffText()
    throw new SyncError('NETWORK_ERROR', 'The server answered with something else than the sync file.', { cause })
  }
}

/** Whether a text that was cut off began as an encrypted one. */
export const beganEncrypted = (text: string) => text.slice(0, 100).includes('"enc"')

function checkFile(value: unknown): SyncFile {
  if (!isMap(value) || !isMap(value.data)) {
    throw new SyncError('NETWORK_ERROR', 'Downloaded sync file is malformed (missing data field).')
  }
  const file = value as unknown as SyncFile
  if (Number(file.schemaVersion) > schemaVersion) {
    const version = `Remote sync file uses schema version ${file.schemaVersion}`
    const advice = 'which is newer than this version of Tolvane supports. Please update the app.'
    throw new SyncError('SCHEMA_FORWARD_INCOMPATIBLE', `${version}, ${advice}`)
  }
  if (file.appId && file.appId !== appId) {
    const owner = `Remote sync file belongs to "${file.appId}"`
    throw new SyncError('APP_ID_MISMATCH', `${owner}, not Tolvane. Refusing to merge to prevent data loss.`)
  }
  return file
}

/** Takes what was parsed, and decrypted where need be. */
export function openFile(value: unknown): Pick<OpenedFile, 'file' | 'leftOut'> {
  const file = checkFile(value)
  const { data, leftOut } = mendSyncData(withNotesTogether(file.data))
  return { file: { ...file, data }, leftOut }
}

export async function openText(text: string): Promise<OpenedFile> {
  const value = await parse(text)
  // Also an envelope that only a later version can open: its data are not to be written over.
  const isEncrypted = isMap(value) && 'enc' in value
  return { ...openFile(isEncrypted ? await decryptData(value as unknown as EncryptedEnvelope) : value), isEncrypted }
}

export async function sealText({ data, ...about }: SyncFile, isEncrypted: boolean): Promise<string> {
  const file = { ...about, data: withNotesApart(data) }
  return JSON.stringify(
    isEncrypted
      ? await encryptData({ ...file, data: await withReadableLogins(file.data) })
      : { ...file, data: withoutLogins(file.data) },
  )
}

export type FirstSyncChoice = 'merge' | 'server' | 'local'

/** The planner of this device, as a round sees it. */
export interface PlannerSide extends PlannerData {
  /** Runs the step on a planner that is up to date. False when this planner may not be written any more. */
  takeIn(step: () => void): boolean
  guard: DeletionGuard
}

interface StepOptions extends MergeOptions {
  now: number
  /** In the first round with a file: what becomes of data that were there first. Null while nobody has said. */
  firstSync?: FirstSyncChoice | null
  /** Whoever can fetch the file can read it. */
  isPlain?: boolean
}

interface MergedFile {
  /** What the file has to hold. */
  file: SyncFile
  /** The keys in which the file may lack something of it. */
  maybeNews: string[]
  /** The planner has taken something in. */
  isApplied: boolean
  /** Why the planner could not take it, or not all of it. What was typed there goes into the file all the same. */
  refusal?: unknown
}

export interface Merged extends MergedFile {
  /** The planner's data right after the merge. */
  reading: SyncData
}

/** What differs in a key by more than its order; null for nothing. */
function newsIn(key: string, data: SyncData, other: SyncData): string | null {
  const difference = diffSyncKey(key, data[key], other[key])
  return difference && difference.kind !== 'order' ? difference.summary : null
}

/**
 * In a line each, what the file that was read lacks of what it has to hold. All years take a while to compare: in between,
 * the page answers keys.
 */
export async function newsTo(
  remote: SyncFile,
  { file, maybeNews }: Pick<Merged, 'file' | 'maybeNews'>,
  pause: () => Promise<void>,
): Promise<string[]> {
  const news: string[] = []
  for (const key of maybeNews) {
    if (file.data[key] === remote.data[key]) continue
    await pause()
    const line = newsIn(key, file.data, remote.data)
    if (line) news.push(line)
  }
  return news
}

const fileOf = (
  data: SyncData,
  now: number,
  { id = crypto.randomUUID(), writes, watchwords }: Pick<SyncFile, 'id' | 'writes' | 'watchwords'> = {},
): SyncFile => ({
  id,
  writes,
  watchwords,
  schemaVersion,
  appId,
  version: 2,
  lastModified: new Date(now).toISOString(),
  data,
})

/** The same data, from which nothing follows that would take records away from another planner. */
const withoutDeletions = (data: SyncData): SyncData => ({
  ...Object.fromEntries(Object.entries(data).filter(([key]) => !tombstoneKeys.some(other => other === key))),
  dailyNotes: Object.fromEntries(Object.entries(notesOf(data)).filter(([, note]) => hasNoteText(note))),
})

/**
 * Merges an opened file with the planner and makes the result part of it, all in one turn: nothing that is typed falls
 * between reading and applying. Null when the user has to be asked first.
 */
export async function mergeAndApply(
  planner: PlannerSide,
  remote: SyncFile | null,
  options: StepOptions,
): Promise<Merged | null> {
  const merged = mergeInOneTurn(planner, remote, options)
  if (merged !== 'takes much') return merged
  const refusal = await planner.guard.backUp().catch((error: unknown) => error)
  return mergeInOneTurn(planner, remote, options, { refusal }) as Merged | null
}

/** `backup`: what has become of the one that had to be made first. Without it, deletions wait. */
function mergeInOneTurn(
  planner: PlannerSide,
  remote: SyncFile | null,
  { firstSync, isPlain, ...options }: StepOptions,
  backup?: { refusal?: unknown },
): Merged | null | 'takes much' {
  let merged: MergedFile | null = null
  let takesMuch = false
  const { refusal } = backup ?? {}
  const now = new Date(options.now)

  function merge(): void {
    const { data: payload } = planner.buildSyncPayload(now)
    const own = isPlain ? withoutLogins(payload) : payload
    const theirs = remote?.data ?? {}
    if (!remote || firstSync === 'local') {
      // Whoever has written the file still holds those plans.
      if (remote) planner.noteOthersPlans()
      const data = { ...theirs, ...own }
      // What others wrote may be gone from it.
      const { id, watchwords } = remote ?? {}
      merged = { file: fileOf(data, options.now, { id, watchwords }), maybeNews: Object.keys(data), isApplied: false }
      return
    }
    if (firstSync === 'server') {
      if (refusal) throw refusal
      takesMuch = !backup && !planner.guard.mayTake(payload, { ...payload, ...theirs })
      if (takesMuch) return
      planner.noteOthersPlans()
      if (planner.applyEngineData(theirs, { now })) {
        merged = { file: remote, maybeNews: [], isApplied: true }
        return
      }
    }
    const { data, localChanged, remoteChanged, deviceLocalKeys } = mergeSyncData(own, theirs, options)
    const sharedKeys = Object.keys(data).filter(key => !deviceLocalKeys.includes(key))
    const differs = (other: SyncData) => sharedKeys.some(key => newsIn(key, data, other))
    if (firstSync === null && remote.lastModified && (differs(theirs) || differs(own))) return
    takesMuch = !backup && localChanged && !planner.guard.mayTake(payload, data)
    if (takesMuch) return
    const maybeNews = remoteChanged ? sharedKeys : []
    merged = { file: fileOf(data, options.now, remote), maybeNews, isApplied: false }
    if (!localChanged && options.boundary) return
    const boundary = options.boundary && new Date(0).toISOString()
    const taken = refusal ? mergeSyncData(own, withoutDeletions(theirs), { ...options, boundary }).data : data
    merged.refusal = refusal
    try {
      planner.noteOthersPlans()
      // Both have just met, and hold the same.
      if (!localChanged) return
      merged.isApplied = planner.applyEngineData(withOwnLogins(taken, own, payload), {
        allowEmpty: Boolean(remote.lastModified),
        now,
      })
    } catch (refusal) {
      merged.refusal = refusal
      return
    }
    if (!merged.isApplied) throw new SyncError('NETWORK_ERROR', 'The sync file would empty this planner.')
  }

  if (!planner.takeIn(merge)) throw new SyncError('NETWORK_ERROR', 'This planner was closed.')
  if (takesMuch) return 'takes much'
  return merged && { ...(merged as MergedFile), reading: planner.buildSyncPayload(now).data }
}
