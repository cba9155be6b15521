/*
 * Takes out of a shallow copy of the synced data the marks of deletion and the completed calendar
 * items that lie before two separate fences. Keys that are absent or have another shape stay as
 * they are, and the data passed in are not changed. The maps of deleted ids have to be pruned
 * first, because the retired ids are then pruned against what is left of them.
 */
import { isMap } from '../../lib/isMap'
import type { RetiredTaskMap } from '../retiredIds'
import { pruneRetiredTaskIds } from '../retiredLists'
import type { SyncData } from './syncData'
import { isForgettable, type TombstoneMap, tombstoneKeys } from './tombstones'

const pruneTombstoneMap = (map: unknown, fence: Date): TombstoneMap =>
  isMap(map)
    ? Object.fromEntries(
        Object.entries(map as TombstoneMap).filter(([id, deletedAt]) => !isForgettable(id, deletedAt, fence)),
      )
    : {}

/** Completed calendar items are named by their id, "::" and their date. */
const isOver = (uid: string, fence: Date) => Date.parse(/::(\d{4}-\d\d-\d\d)$/.exec(uid)?.[1] ?? '') < fence.getTime()

/**
 * Repeated ids and entries that are no strings go as well. An id without a date at its end gives
 * NaN, which is less than no fence, so it stays.
 */
const pruneCompletionUids = (uids: unknown[], fence: Date): string[] =>
  [...new Set(uids)].filter((uid): uid is string => typeof uid === 'string' && !isOver(uid, fence))

/** The data without what is older than the fences. */
export function pruneTombstones(data: SyncData, fence: Date, uidFence: Date): SyncData {
  const pruned = { ...data }
  for (const key of tombstoneKeys) if (isMap(data[key])) pruned[key] = pruneTombstoneMap(data[key], fence)
  if (isMap(data.retiredTaskIds)) {
    const deleted = [pruned.deletedTaskIds, pruned.deletedObsidianKeys] as TombstoneMap[]
    pruned.retiredTaskIds = pruneRetiredTaskIds(data.retiredTaskIds as RetiredTaskMap, fence, deleted)
  }
  if (Array.isArray(data.completedTaskUids))
    pruned.completedTaskUids = pruneCompletionUids(data.completedTaskUids, uidFence)
  if (isMap(data.completedTaskUidTimestamps)) {
    const stamps = Object.entries(data.completedTaskUidTimestamps)
    // The same test and fence as for the ids above, so that an id and its stamp go together.
    pruned.completedTaskUidTimestamps = Object.fromEntries(stamps.filter(([uid]) => !isOver(uid, uidFence)))
  }
  return pruned
}
