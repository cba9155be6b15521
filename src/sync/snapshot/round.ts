import { isMap } from '../../lib/isMap'
import { withSealedLogins } from '../calendarLogins'
import { decryptData, type EncryptedEnvelope } from '../crypto/fileKey'
import { lacksWatchword, noteOpened, noteSealed } from '../crypto/watchwords'
import { sharePartsOf } from '../merge/partsOf'
import type { SyncData } from '../merge/syncData'
import { isSameReading } from '../payload/plannerData'
import { beganEncrypted, newsTo, openFile } from '../roundSteps'
import { readLastSynced, writeLastSynced, writersKeyOf } from '../sharedFile'
import { SyncError } from '../syncError'
import { hasLostWrites, hasUnsentEdits } from './lineage'
import {
  checkMissingGrace,
  classifySnapshotRead,
  decideSettledWrite,
  isCutOff,
  rememberSnapshotWriter,
  settleWindowMs,
  shouldPromptFirstRun,
} from './rules'
import { createSnapshotFile, type KnownSnapshot, type SnapshotParts, type SnapshotState } from './snapshotFile'

// One look at a file that something outside the page carries between devices. Nobody keeps two of them from writing at once,
// so they keep out of each other's way.

const mostTurns = 5

/** `writeFailed`: the transport has refused the text. Else a write that was due only waits. */
interface Write {
  wrote: boolean
  writeFailed: boolean
}

interface Unreadable {
  kind: 'skipped'
  reason: 'encrypted-unreadable'
  /** Another passphrase opens `locked`. Else the file is damaged. */
  needsKey: boolean
  locked: EncryptedEnvelope
}

export type SnapshotOutcome =
  /** `overtaken`: others were quicker each time. */
  | { kind: 'skipped'; reason: 'missing-grace' | 'unparseable' | 'downloading' | 'overtaken' }
  | Unreadable
  /** The file was encrypted, and has gone missing. */
  | { kind: 'skipped'; reason: 'key-needed' }
  | { kind: 'error'; reason: 'unavailable'; error: string }
  | { kind: 'prompted'; info: { taskCount: number; inboxCount: number; lastModified: string | null } }
  | ({ kind: 'seeded' } & Write)
  | ({ kind: 'merged'; applied: boolean; deferred: boolean; ownEdits: boolean; keyNeeded: boolean } & Write)

/** What can't be used as it is, and may be written anew after a while. */
type Unusable = { kind: 'skipped'; reason: 'missing-grace' | 'unparseable' } | Unreadable

const skipped = <Reason extends string>(reason: Reason) => ({ kind: 'skipped' as const, reason })

const taskCounts = ({ tasks, unscheduledTasks }: SyncData) => {
  const [taskCount, inboxCount] = [tasks, unscheduledTasks].map(list => (Array.isArray(list) ? list.length : 0))
  return { taskCount: taskCount ?? 0, inboxCount: inboxCount ?? 0 }
}
const hasTasks = (data: SyncData) => Object.values(taskCounts(data)).some(count => count > 0)

const foreignFile = () => new SyncError('APP_ID_MISMATCH', 'This is no sync file. Nothing was written to it.')

/** Only one may run at a time, in whatever window and for whatever transport. */
export async function runSnapshotSyncCycle(
  parts: SnapshotParts,
): Promise<{ state: SnapshotState; outcome: SnapshotOutcome }> {
  const { transport, io } = parts
  const { store } = io
  const place = transport.lastSyncedKey
  const shared = createSnapshotFile(parts)
  const { state, memory, remember } = shared
  const now = () => io.now().getTime()

  /** Null when the file has changed before it could be written. */
  async function write(found: string | null, merged: Awaited<ReturnType<typeof shared.merge>>): Promise<Write | null> {
    const written = await shared.write(found, merged)
    return written === 'overtaken' ? null : { wrote: written === 'written', writeFailed: written === 'failed' }
  }

  /** What is missing or damaged is written anew once nobody else can be at it any more. */
  async function replace(text: string | null, unusable: Unusable): Promise<SnapshotOutcome | null> {
    const mark = text ? `${text.length}:${text.slice(-100)}` : ''
    const { cutOff } = memory()
    // Nor does a new device put an empty planner in the place of a file that may be on its way still.
    const isFirst = readLastSynced(store, place) === null && hasTasks(shared.readPlanner())
    const { skip, missingSince } = checkMissingGrace({
      hasSyncedBefore: unusable.reason !== 'missing-grace' || !isFirst,
      missingSince: cutOff?.mark === mark ? Date.parse(cutOff.since) : 0,
      now: now(),
    })
    if (skip) {
      remember({ cutOff: { mark, since: new Date(missingSince).toISOString() } })
      return unusable
    }
    if (text && beganEncrypted(text)) remember(noteSealed(memory()))
    if (shared.lacksKey()) return skipped('key-needed')
    const written = await write(text, await shared.merge(null))
    return written && { kind: 'seeded', ...written }
  }

  async function open(text: string, value: unknown): Promise<KnownSnapshot | Unreadable> {
    // Also an envelope that only a later version can open.
    const isEncrypted = isMap(value) && 'enc' in value
    let content = value
    if (isEncrypted) {
      remember(noteSealed(memory()))
      const locked = value as unknown as EncryptedEnvelope
      try {
        content = await decryptData(locked)
      } catch (error) {
        console.warn(`[${transport.id}] encrypted snapshot could not be decrypted:`, error)
        const code = error instanceof SyncError ? error.code : ''
        const needsKey = code === 'PASSPHRASE_REQUIRED' || code === 'KEY_MISMATCH'
        if (!needsKey && code !== 'NETWORK_ERROR') throw error
        return { ...skipped('encrypted-unreadable'), needsKey, locked }
      }
    }
    if (!isMap(content) || !isMap(content.data)) throw foreignFile()
    const { file, leftOut } = openFile(content)
    for (const [key, records] of Object.entries(leftOut)) io.keepOdd(key, records)
    remember(noteOpened(memory(), file, isEncrypted))
    if (file.writtenBy && file.writtenBy !== io.deviceId())
      rememberSnapshotWriter(store, writersKeyOf(place), file.writtenBy)
    file.data = await withSealedLogins(file.data, shared.readPlanner())
    await sharePartsOf(file.data, shared.readPlanner(), io.pause)
    return { text, file }
  }

  /** Edits of this device that are not in the file, or not any more. */
  const hasOwnEdits = ({ file }: KnownSnapshot) =>
    hasLostWrites(memory(), file, io.deviceId()) || hasUnsentEdits(store, place, now())

  /** What comes from other devices is written when it is this one's turn. */
  function isTurn({ file }: KnownSnapshot, news: string[]): boolean {
    const fingerprint = `${file.lastModified ?? ''}\0${news.join('\n')}`
    const settleTime = settleWindowMs(store, writersKeyOf(place), io.deviceId())
    const decision = decideSettledWrite(memory().pendingWrite, fingerprint, now(), settleTime)
    remember({ pendingWrite: decision.pending })
    return decision.write
  }

  async function meet(known: KnownSnapshot): Promise<SnapshotOutcome | null> {
    const { file, text } = known
    const own = shared.readPlanner()
    remember({ cutOff: undefined })
    // Nor is anybody asked who has deleted the last task.
    const decided = transport.firstRunDecided() || memory().heldAt !== null
    if (shouldPromptFirstRun({ decided, remoteHasData: hasTasks(file.data), localHasData: hasTasks(own) }))
      return { kind: 'prompted', info: { ...taskCounts(file.data), lastModified: file.lastModified ?? null } }

    let { merged } = known
    const isNew = !merged || !isSameReading(merged.reading, own)
    if (!merged || isNew) {
      const fresh = await shared.merge(file)
      merged = { ...fresh, news: await newsTo(file, fresh, io.pause) }
      // What the planner could not take is tried again.
      if (!merged.refusal) known.merged = merged
      if (merged.news.length === 0 && !merged.refusal) shared.noteHeld(merged.at, file)
    }
    const news = lacksWatchword(memory(), file) ? [...merged.news, 'watchword'] : merged.news
    const isLacking = news.length > 0
    const ownEdits = hasOwnEdits(known)
    const keyNeeded = isLacking && shared.lacksKey()
    const deferred = isLacking && !keyNeeded && !ownEdits && !isTurn(known, news)
    const isDue = isLacking && !keyNeeded && !deferred
    const written = isDue ? await write(text, merged) : { wrote: false, writeFailed: false }
    if (merged.refusal) throw merged.refusal
    return written && { kind: 'merged', applied: isNew && merged.isApplied, deferred, ownEdits, keyNeeded, ...written }
  }

  /** Null when the file has changed before it could be written. */
  async function look(): Promise<SnapshotOutcome | null> {
    const text = await transport.read()
    if (state.known?.text !== text) {
      const read = classifySnapshotRead(text)
      if (read.kind === 'downloading') return skipped('downloading')
      if (read.kind === 'error') return { ...read, reason: 'unavailable' }
      if (read.kind === 'absent') return replace(text, skipped('missing-grace'))
      if (read.kind === 'unparseable') {
        if (!isCutOff(read.text)) throw foreignFile()
        return replace(text, skipped('unparseable'))
      }
      const opened = await open(read.text, read.remote)
      if ('kind' in opened) return opened.needsKey ? opened : replace(text, opened)
      state.known = opened
    }
    const outcome = state.known && (await meet(state.known))
    if (outcome) writeLastSynced(store, io.now(), place)
    return outcome
  }

  for (let turn = 1; turn <= mostTurns; turn++) {
    const outcome = await look()
    if (outcome) return { state, outcome }
  }
  return { state, outcome: skipped('overtaken') }
}
