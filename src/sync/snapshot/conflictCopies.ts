import { isMap } from '../../lib/isMap'
import type { TextStore } from '../../platform/textStore'
import { withSealedLogins } from '../calendarLogins'
import { isEncryptedEnvelope, openCopy } from '../crypto/fileKey'
import { mergeAndApply, openFile } from '../exchange'
import type { OpenPlannerSide } from '../openPlannerSide'
import type { DirectAccessTransport } from './directAccess/transport'
import { noteWrites } from './lineage'
import { classifySnapshotRead } from './rules'
import { messageOf } from './shellAnswers'

// When two devices write a shared file at once, the app that carries the folder leaves what one of them wrote beside it,
// as "tolvane-sync (1).json". Such a copy may be the only trace of what that device did.

const sharedFileName = 'tolvane-sync.json'

export interface ConflictCopy {
  /** Its path in the folder. */
  rel: string
  name: string
  kind: 'snapshot'
}

type SweepOutcome = 'merged' | 'removed' | 'remove-failed' | 'needs-key' | 'downloading' | 'unreadable'

interface Resolution {
  outcome: SweepOutcome
  detail?: string
}

export interface SweepRecord {
  at: string
  copies: (ConflictCopy & Resolution)[]
}

type SweptTransport = Pick<DirectAccessTransport, 'files' | 'lastSyncedKey'>

interface SweepParts extends OpenPlannerSide {
  transport: SweptTransport
  store: TextStore
  now(): Date
}

export function isConflictCopyName(name: string, baseName: string): boolean {
  const stem = baseName.replace(/\.json$/, '')
  return name !== baseName && name.startsWith(stem) && /^[ .(-].*\.json$/.test(name.slice(stem.length))
}

/** Null where the shell doesn't show what else is in the folder. */
export async function listConflictCopies({ files }: Pick<SweptTransport, 'files'>): Promise<ConflictCopy[] | null> {
  if (!files.supported()) return null
  const names = (await files.list('')) ?? []
  return names
    .filter(name => isConflictCopyName(name, sharedFileName))
    .sort()
    .map(name => ({ rel: name, name, kind: 'snapshot' }))
}

/** Makes what only the copy has part of the planner. Answers whether there was anything. */
async function takeOver(value: unknown, parts: SweepParts): Promise<boolean> {
  const { planner, keepOdd, store, transport } = parts
  const { file, leftOut } = openFile(value)
  for (const [key, records] of Object.entries(leftOut)) keepOdd(key, records)
  file.data = await withSealedLogins(file.data, planner.buildSyncPayload(parts.now()).data)
  // What the copy lacks was not deleted: it tells nothing of what the shared file held, and when.
  const exchanged = mergeAndApply(planner, file, { now: parts.now().getTime(), retentionDays: parts.retentionDays() })
  if (exchanged?.refusal) throw exchanged.refusal
  noteWrites(store, transport.lastSyncedKey, file)
  if (!parts.isStored()) throw new Error('not stored yet')
  return exchanged?.isApplied === true
}

export async function resolveConflictCopy({ rel }: ConflictCopy, parts: SweepParts): Promise<Resolution> {
  const { files } = parts.transport
  const read = classifySnapshotRead(await files.read(rel))
  if (read.kind === 'absent') return { outcome: 'removed', detail: 'already gone' }
  if (read.kind === 'downloading') return { outcome: 'downloading' }
  if (read.kind === 'error') return { outcome: 'unreadable', detail: read.error }
  // Its writer may not be done with it.
  if (read.kind === 'unparseable') return { outcome: 'unreadable', detail: 'no complete JSON' }

  // The key of a copy may be another one than that of the shared file, which must stay the one that is remembered.
  const copy = isEncryptedEnvelope(read.remote) ? await openCopy(read.remote) : { value: read.remote }
  if (!copy) return { outcome: 'needs-key', detail: 'no key of this device opens it' }
  const remove = async (done: Resolution): Promise<Resolution> =>
    (await files.remove(rel)) ? done : { outcome: 'remove-failed', detail: done.detail ?? done.outcome }
  if (!isMap(copy.value) || !isMap(copy.value.data)) return remove({ outcome: 'removed', detail: 'not a snapshot' })
  return remove(
    (await takeOver(copy.value, parts)) ? { outcome: 'merged' } : { outcome: 'removed', detail: 'nothing newer' },
  )
}

const recordKey = ({ lastSyncedKey }: Pick<SweptTransport, 'lastSyncedKey'>) => `${lastSyncedKey}:conflicts`

/** Of the last sweep; null when there was none. */
export function readLastConflictSweep(store: Pick<TextStore, 'read'>, transport: SweptTransport): SweepRecord | null {
  try {
    const record: SweepRecord | null = JSON.parse(store.read(recordKey(transport)) ?? 'null')
    return Array.isArray(record?.copies) ? record : null
  } catch {
    return null
  }
}

/** Brings home what the copies hold, and removes them. Null where nobody can see them. */
export async function sweepConflictCopies(parts: SweepParts): Promise<SweepRecord | null> {
  const found = await listConflictCopies(parts.transport)
  if (!found) return null
  const copies: SweepRecord['copies'] = []
  for (const copy of found) {
    const resolution = await resolveConflictCopy(copy, parts).catch(
      (error): Resolution => ({ outcome: 'unreadable', detail: messageOf(error) }),
    )
    copies.push({ ...copy, ...resolution })
    if (resolution.outcome === 'needs-key' || resolution.outcome === 'downloading') continue
    console.info(`[direct-access] conflict copy ${copy.name}: ${resolution.outcome}`)
  }
  const record = { at: parts.now().toISOString(), copies }
  try {
    parts.store.write(recordKey(parts.transport), JSON.stringify(record))
  } catch {
    // Only the check would show it.
  }
  return record
}
