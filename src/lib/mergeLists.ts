import { canonicalJson, sameData } from './canonicalJson'
import { isLaterStamp, toInstant } from './mergeStamp'
import { sharedEnds } from './sharedEnds'

// Merges the device's copy of a list or map (local) with another copy (remote), and tells which side has to change. Copies
// are compared by the instants of their last change; a deletion is a tombstone: the id with the instant.

export interface Merge<T> {
  merged: T
  localChanged: boolean
  remoteChanged: boolean
}

type Tombstones = Record<string, string> | null | undefined

/** Whether a record has gone with its id. `evenAtOnce`: also when both bear the same instant. */
export const isDeletedBy = (deletedAt: unknown, stamp: unknown, evenAtOnce = false) =>
  Boolean(deletedAt) &&
  (evenAtOnce ? toInstant(stamp) <= toInstant(deletedAt) : toInstant(deletedAt) > toInstant(stamp))

/** Decides between two copies. At equal ones their content does, so that both sides keep the same. */
export const laterOrGreater =
  <T>(stampOf: (record: T) => unknown) =>
  (one: T, other: T): boolean => {
    const [time, otherTime] = [stampOf(one), stampOf(other)]
    if (isLaterStamp(time, otherTime)) return true
    return !isLaterStamp(otherTime, time) && !sameData(one, other) && canonicalJson(one) > canonicalJson(other)
  }

interface CopyRules<T> {
  idOf(item: T): string
  isDeleted?(item: T): boolean
  beats(one: T, other: T): boolean
  /** An item that only this device has, because the other side has let it go. */
  isGone?(item: T): boolean
  /** Brings into the copy that stays what it must not lose of the other; the copy itself when that is nothing. */
  join?(kept: T, other: T): T
}

export function mergeCopies<T>(local: readonly T[], remote: readonly T[], rules: CopyRules<T>): Merge<T[]> {
  const { idOf, isDeleted = () => false, beats, isGone, join = kept => kept } = rules
  // Nearly all, where the other side's data were read as parts of this one's.
  const { middleOf } = sharedEnds(local, remote)
  const own = new Set(middleOf(local))
  const others = new Map(middleOf(remote).map(item => [idOf(item), item]))
  const metIds = new Set<string>()
  const result: Merge<T[]> = { merged: [], localChanged: false, remoteChanged: false }

  for (const item of local) {
    const id = others.size > 0 ? idOf(item) : ''
    if (others.has(id)) metIds.add(id)
    const twin = others.get(id) ?? (own.has(item) ? undefined : item)
    if (twin === item && !isDeleted(item)) {
      result.merged.push(item)
      continue
    }
    let kept = isDeleted(item) || (!twin && isGone?.(item)) ? undefined : item
    // A copy that was changed after the deletion lives on.
    if (twin && !isDeleted(twin) && (!kept || beats(twin, kept))) kept = twin
    const joined = kept && twin ? join(kept, kept === twin ? item : twin) : kept
    if (joined) result.merged.push(joined)
    if (joined !== item) result.localChanged = true
    // Of copies that were changed at once each side keeps its own, with what must not be lost of the other.
    const isKnownThere =
      joined === item && twin && !beats(item, twin) ? join(twin, item) === twin : sameData(joined, twin)
    if (!isKnownThere) result.remoteChanged = true
  }
  for (const [id, item] of others) {
    if (metIds.has(id)) continue
    if (isDeleted(item)) {
      result.remoteChanged = true
    } else {
      result.merged.push(item)
      result.localChanged = true
    }
  }
  return result
}

/** A clock that has lost its time begins in 1970: what bears such a stamp may well be new. */
const clocksBegin = Date.UTC(2000, 0)

interface ListRules<T> {
  idField?: string
  timestampField?: string
  join?(kept: T, other: T): T
}

/** `remoteBoundary`: what only this device has, and last changed before it, is gone on the other side. */
export function mergeListById<T extends object>(
  localList: readonly T[] | null | undefined,
  remoteList: readonly T[] | null | undefined,
  tombstones?: Tombstones,
  remoteBoundary?: string | null,
  { idField = 'id', timestampField = 'updatedAt', join }: ListRules<T> = {},
): Merge<T[]> {
  const idOf = (item: T) => String(Reflect.get(item, idField) ?? Reflect.get(item, 'id'))
  const stampOf = (item: T) => Reflect.get(item, timestampField)
  // Asked for each record of all years: many times quicker than an object.
  const deletions = new Map(Object.entries(tombstones ?? {}))
  return mergeCopies(localList ?? [], remoteList ?? [], {
    idOf,
    isDeleted: item => deletions.size > 0 && isDeletedBy(deletions.get(idOf(item)), stampOf(item)),
    beats: (one, other) => isLaterStamp(stampOf(one), stampOf(other)),
    isGone: item => toInstant(stampOf(item)) > clocksBegin && isLaterStamp(remoteBoundary, stampOf(item)),
    join,
  })
}

/**
 * Merges two maps entry by entry. `pick` answers what both sides are to have of an entry that both hold: one of the two,
 * or what it makes of them.
 */
export function mergeEntries<T>(
  local: Record<string, T>,
  remote: Record<string, T>,
  pick: (own: T, theirs: T, name: string) => T,
): Merge<Record<string, T>> {
  if (local === remote) return { merged: local, localChanged: false, remoteChanged: false }
  const news: [string, T][] = []
  let sharedCount = 0
  let remoteChanged = false
  for (const name of Object.keys(remote)) {
    const theirs = remote[name] as T
    if (!Object.hasOwn(local, name)) {
      news.push([name, theirs])
      continue
    }
    const own = local[name] as T
    sharedCount++
    // Nearly all: maps hold all years.
    if (own === theirs || sameData(own, theirs)) continue
    const picked = pick(own, theirs, name)
    if (!sameData(picked, own)) news.push([name, picked])
    remoteChanged ||= !sameData(picked, theirs)
  }
  return {
    merged: news.length > 0 ? Object.fromEntries([...Object.entries(local), ...news]) : local,
    localChanged: news.length > 0,
    remoteChanged: remoteChanged || Object.keys(local).length > sharedCount,
  }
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
    isDeleted: chip => isDeletedBy(chipTombstones?.[String(chip.id)], chip.lastModified, true),
    beats: (one, other) =>
      Boolean(one.ownerSyncId) === Boolean(other.ownerSyncId)
        ? isLaterStamp(one.lastModified, other.lastModified)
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
