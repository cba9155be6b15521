import { isMap } from '../../lib/isMap'
import { messageOf } from '../../platform/shellAnswers'
import type { TextStore } from '../../platform/textStore'
import { withSealedLogins } from '../calendarLogins'
import { isEncryptedEnvelope, openCopy } from '../crypto/fileKey'
import type { OpenPlannerSide } from '../openPlannerSide'
import { mergeAndApply, openFile } from '../roundSteps'
import type { DirectAccessTransport } from './directAccess/transport'
import { holdsAllOf, noteWrites } from './lineage'
import { classifySnapshotRead, isConflictCopyName } from './rules'

// When two devices write a shared file at once, the app that carries the folder leaves what one of them wrote beside it,
// as "tolvane-sync (1).json". Such a copy may be the only trace of what that device did. The same happens to the file of
// the household's people.

const sharedFileName = 'tolvane-sync.json'

/** The household's people, and where the folder has their file. */
export interface SharedRoster {
  folder(): string
  fileName: string
  /** Makes the people of a file's text part of the planner. Answers whether there was anything new. */
  takeIn(text: string): boolean
}

interface ConflictCopy {
  /** Its path in the folder. */
  rel: string
  name: string
  kind: 'snapshot' | 'roster'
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
  roster: SharedRoster
}

/** Null where the shell doesn't show what else is in the folder. */
export async function listConflictCopies(
  { files }: Pick<SweptTransport, 'files'>,
  roster: Pick<SharedRoster, 'folder' | 'fileName'>,
): Promise<ConflictCopy[] | null> {
  if (!files.supported()) return null
  async function copiesOf(kind: ConflictCopy['kind'], folder: string, fileName: string): Promise<ConflictCopy[]> {
    const names = (await files.list(folder)) ?? []
    const copies = names.filter(name => isConflictCopyName(name, fileName)).sort()
    return copies.map(name => ({ rel: folder ? `${folder}/${name}` : name, name, kind }))
  }
  return [
    ...(await copiesOf('snapshot', '', sharedFileName)),
    ...(await copiesOf('roster', roster.folder(), roster.fileName)),
  ]
}

function takeOverRoster(text: string, { planner, roster, isStored }: SweepParts): boolean {
  let isNews = false
  const isTaken = planner.takeIn(() => {
    isNews = roster.takeIn(text)
  })
  if (!isTaken || !isStored()) throw new Error('not stored yet')
  return isNews
}

/** Makes what only the copy has part of the planner. Answers whether there was anything. */
async function takeOver(value: unknown, parts: SweepParts): Promise<boolean> {
  const { planner, keepOdd, store, transport } = parts
  const { file, leftOut } = openFile(value)
  for (const [key, records] of Object.entries(leftOut)) keepOdd(key, records)
  // What was deleted since then would return.
  if (holdsAllOf(store, transport.lastSyncedKey, file)) return false
  file.data = await withSealedLogins(file.data, planner.buildSyncPayload(parts.now()).data)
  // What the copy lacks was not deleted: it tells nothing of what the shared file held, and when.
  const merged = await mergeAndApply(planner, file, {
    now: parts.now().getTime(),
    retentionDays: parts.retentionDays(),
  })
  if (merged?.refusal) throw merged.refusal
  noteWrites(store, transport.lastSyncedKey, file)
  if (!parts.isStored()) throw new Error('not stored yet')
  return merged?.isApplied === true
}

async function resolveConflictCopy({ rel, kind }: ConflictCopy, parts: SweepParts): Promise<Resolution> {
  const { files } = parts.transport
  const read = classifySnapshotRead(await files.read(rel))
  if (read.kind === 'absent') return { outcome: 'removed', detail: 'already gone' }
  if (read.kind === 'downloading') return { outcome: 'downloading' }
  if (read.kind === 'error') return { outcome: 'unreadable', detail: read.error }
  // The writer of the copy may not be done with it.
  if (read.kind === 'unparseable') return { outcome: 'unreadable', detail: 'no complete JSON' }

  const remove = async (done: Resolution): Promise<Resolution> =>
    (await files.remove(rel)) ? done : { outcome: 'remove-failed', detail: done.detail ?? done.outcome }
  const removeRead = (isNews: boolean) =>
    remove(isNews ? { outcome: 'merged' } : { outcome: 'removed', detail: 'nothing newer' })
  if (kind === 'roster') return removeRead(takeOverRoster(read.text, parts))

  // The key of a copy may be another one than that of the shared file, which must stay the one that is remembered.
  const copy = isEncryptedEnvelope(read.remote) ? await openCopy(read.remote) : { value: read.remote }
  if (!copy) return { outcome: 'needs-key', detail: 'no key of this device opens it' }
  if (!isMap(copy.value) || !isMap(copy.value.data)) return remove({ outcome: 'removed', detail: 'not a snapshot' })
  return removeRead(await takeOver(copy.value, parts))
}

const recordKey = ({ lastSyncedKey }: Pick<SweptTransport, 'lastSyncedKey'>) => `${lastSyncedKey}:conflicts`

/** What the last sweep has found; null when there was none. */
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
  const found = await listConflictCopies(parts.transport, parts.roster)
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
