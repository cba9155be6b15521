// Merges the device's copy of a list (local) with another copy (remote), and tells which side has to change. Copies are
// compared by the instants of their last change; a deletion is a tombstone: the id with the instant.

export interface Merge<T> {
  merged: T
  localChanged: boolean
  remoteChanged: boolean
}

type Tombstones = Record<string, string> | null | undefined

interface CopyRules<T> {
  idOf(item: T): string
  isDeleted(item: T): boolean
  beats(one: T, other: T): boolean
  /** An item that only this device has, because the other side has let it go. */
  isGone?(item: T): boolean
}

/** A missing stamp is the epoch. An unreadable one is NaN, which is neither earlier nor later than any other. */
const toInstant = (stamp: unknown) => (stamp ? Date.parse(String(stamp)) : 0)

function mergeCopies<T>(local: readonly T[], remote: readonly T[], rules: CopyRules<T>): Merge<T[]> {
  const { idOf, isDeleted, beats, isGone } = rules
  const remoteById = new Map(remote.map(item => [idOf(item), item]))
  const localIds = new Set(local.map(idOf))
  const result: Merge<T[]> = { merged: [], localChanged: false, remoteChanged: false }

  for (const item of local) {
    const twin = remoteById.get(idOf(item))
    let kept = isDeleted(item) || (!twin && isGone?.(item)) ? undefined : item
    // A copy that was changed after the deletion lives on.
    if (twin && !isDeleted(twin) && (!kept || beats(twin, kept))) kept = twin
    if (kept) result.merged.push(kept)
    if (kept !== item) result.localChanged = true
    else if (!twin || beats(item, twin)) result.remoteChanged = true
  }
  for (const item of remote) {
    if (localIds.has(idOf(item))) continue
    if (isDeleted(item)) {
      result.remoteChanged = true
    } else {
      result.merged.push(item)
      result.localChanged = true
    }
  }
  return result
}

export interface ListFields {
  idField?: string
  timestampField?: string
}

/** `remoteBoundary`: what only this device has, and last changed before it, is gone on the other side. */
export function mergeListById<T extends object>(
  localList: readonly T[] | null | undefined,
  remoteList: readonly T[] | null | undefined,
  tombstones?: Tombstones,
  remoteBoundary?: string | null,
  { idField = 'id', timestampField = 'updatedAt' }: ListFields = {},
): Merge<T[]> {
  const idOf = (item: T) => String(Reflect.get(item, idField) ?? Reflect.get(item, 'id'))
  const timeOf = (item: T) => toInstant(Reflect.get(item, timestampField))
  return mergeCopies(localList ?? [], remoteList ?? [], {
    idOf,
    isDeleted: item => toInstant(tombstones?.[idOf(item)]) > timeOf(item),
    beats: (one, other) => timeOf(one) > timeOf(other),
    isGone: item => timeOf(item) !== 0 && timeOf(item) < toInstant(remoteBoundary),
  })
}

interface Chip {
  id: string | number
  ownerSyncId?: string | null
  lastModified?: string
}

type Buckets<T> = Record<string, readonly T[]> | null | undefined

/** Buckets (the weekdays and "everyday") of routine chips. A chip with an owner beats one without, whatever the times. */
export function mergeRoutineDefinitions<T extends Chip>(
  localDefinitions: Buckets<T>,
  remoteDefinitions: Buckets<T>,
  chipTombstones?: Tombstones,
): Merge<Record<string, T[]>> {
  const rules: CopyRules<T> = {
    idOf: chip => String(chip.id),
    isDeleted: chip => {
      const deletedAt = chipTombstones?.[String(chip.id)]
      return Boolean(deletedAt) && toInstant(chip.lastModified) <= toInstant(deletedAt)
    },
    beats: (one, other) =>
      Boolean(one.ownerSyncId) === Boolean(other.ownerSyncId)
        ? toInstant(one.lastModified) > toInstant(other.lastModified)
        : Boolean(one.ownerSyncId),
  }
  const result: Merge<Record<string, T[]>> = { merged: {}, localChanged: false, remoteChanged: false }
  for (const bucket of Object.keys({ ...localDefinitions, ...remoteDefinitions })) {
    const chips = mergeCopies(localDefinitions?.[bucket] ?? [], remoteDefinitions?.[bucket] ?? [], rules)
    result.merged[bucket] = chips.merged
    result.localChanged ||= chips.localChanged
    result.remoteChanged ||= chips.remoteChanged || !remoteDefinitions?.[bucket]
  }
  return result
}
