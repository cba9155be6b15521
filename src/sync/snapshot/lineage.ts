import { toInstant } from '../../lib/mergeStamp'
import type { TextStore } from '../../platform/textStore'
import { type Bases, basesOf, noBases } from '../merge/bases'
import type { MergeOptions } from '../merge/mergeSyncData'
import type { SyncFile } from '../roundSteps'
import { readSharedFile, type SharedFile, writeSharedFile } from '../sharedFile'

// A folder may carry two writes past each other: one of them then stands there as if the other had never been. And a server
// may get an old copy of its file back. So each file tells how many writes of each device went into it, and a device sees
// whether all that it knows is among them.

type Writes = Record<string, number>

const together = (one: Writes = {}, other: Writes = {}): Writes => ({
  ...one,
  ...Object.fromEntries(Object.entries(other).map(([device, count]) => [device, Math.max(count, one[device] ?? 0)])),
})

/** Without what was sent since, and never arrived. */
const firstOf = ({ noteBases, wordBases }: Bases): Bases => ({
  noteBases: Object.fromEntries(Object.entries(noteBases).map(([date, texts]) => [date, texts.slice(0, 1)])),
  wordBases: Object.fromEntries(Object.entries(wordBases).map(([id, words]) => [id, words.slice(0, 1)])),
})

const longAgo = new Date(0).toISOString()

/** What the last meeting with a file says about its text of now. */
export function mergeOptionsFor(
  { heldAt, noteBases, wordBases, writes = {}, writer = '', restedOn, restedSince, lastSent = 0 }: SharedFile,
  file: SyncFile,
  device: string,
): Bases & Pick<MergeOptions, 'boundary' | 'isUnsure'> {
  const isIn = (device: string) => (file.writes?.[device] ?? 0) >= (writes[device] ?? 0)
  const missing = Object.keys(writes).filter(other => !isIn(other))
  // A version that counts no writes goes on from what it has found.
  if (file.writes && missing.includes(writer)) {
    if (!restedOn || missing.some(other => other !== device)) return { boundary: null, isUnsure: true, ...noBases }
    return {
      boundary: heldAt && longAgo,
      // Others may have seen some of what this device has written since.
      isUnsure: (file.writes[device] ?? 0) !== restedSince,
      noteBases: { ...noteBases, ...restedOn.noteBases },
      wordBases: { ...wordBases, ...restedOn.wordBases },
    }
  }
  const holdsAll = file.writes && missing.length === 0
  const arrived = file.writes?.[device] ?? 0
  // What was sent last may have arrived, and have been replaced by an old copy. Where more has arrived than this device
  // remembers, it was put back to an earlier state itself.
  const isUnsure = !holdsAll || arrived !== Math.max(lastSent, writes[device] ?? 0)
  const bases = { noteBases, wordBases }
  return {
    boundary: heldAt && (holdsAll ? heldAt : longAgo),
    isUnsure,
    ...(arrived < lastSent ? firstOf(bases) : bases),
  }
}

/** Whether what this device has written was thrown away. */
export const hasLostWrites = ({ writes }: SharedFile, file: SyncFile, device: string) =>
  file.writes !== undefined && (file.writes[device] ?? 0) < (writes?.[device] ?? 0)

/** The same as `mergeOptionsFor` for a file on a server, where no write goes past another. */
export function serverOptionsFor(
  known: SharedFile,
  file: SyncFile,
  device: string,
): ReturnType<typeof mergeOptionsFor> {
  if (!file.writes)
    return { boundary: known.heldAt, isUnsure: true, noteBases: known.noteBases, wordBases: known.wordBases }
  return hasLostWrites(known, file, device)
    ? { boundary: null, isUnsure: true, ...noBases }
    : mergeOptionsFor(known, file, device)
}

/** Whether the user has changed anything here since the file last held all. `now` in ms. */
export function hasUnsentEdits(store: TextStore, place: string, now: number): boolean {
  const heldAt = toInstant(readSharedFile(store, place).heldAt)
  // A clock that was ahead then says nothing.
  return toInstant(store.read('dar-adarave-local-edit-at')) > (heldAt > now ? 0 : heldAt)
}

/** After the planner has taken in what the file holds. */
export const withWritesOf = (known: SharedFile, { writes, writtenBy }: SyncFile) => ({
  writes: together(known.writes, writes),
  writer: writtenBy,
})

/** The file as this device writes it. */
export function signed(file: SyncFile, known: SharedFile, device: string): SyncFile {
  const writes = together(known.writes, file.writes)
  return { ...file, writtenBy: device, writes: { ...writes, [device]: (writes[device] ?? 0) + 1 } }
}

/** Before a file is replaced in a folder: this device may never hear whether that was stored, nor whether it stayed. */
export function withOwnWrite({ writes, restedOn }: SharedFile, replaced: SyncFile | null, file: SyncFile) {
  const { writtenBy: device = '' } = file
  return {
    writes: { ...writes, [device]: file.writes?.[device] ?? 0 },
    // What nobody could read may have held anything.
    restedOn: restedOn && replaced ? basesOf(replaced.data, file.data, restedOn) : undefined,
  }
}

/** Whether the planner has taken in every write that went into a copy. */
export function holdsAllOf(store: TextStore, place: string, { writes }: SyncFile): boolean {
  const { writes: known = {} } = readSharedFile(store, place)
  return writes !== undefined && Object.entries(writes).every(([device, count]) => count <= (known[device] ?? 0))
}

/**
 * Notes the writes that went into a copy beside the file. Until the file holds what has come from it, nothing that it
 * lacks counts as deleted.
 */
export function noteWrites(store: TextStore, place: string, copy: SyncFile): void {
  const known = readSharedFile(store, place)
  writeSharedFile(store, { ...known, writes: together(known.writes, copy.writes) }, place)
}
