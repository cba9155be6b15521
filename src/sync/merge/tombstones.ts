import { isMap } from '../../lib/isMap'
import { toInstant } from '../../lib/mergeStamp'
import { pruneRetiredTaskIds, type RetiredTaskMap } from '../retiredIds'
import type { SyncData } from './syncData'

// Deletions are remembered as long as a device may stay away, and then forgotten.

export type TombstoneMap = Record<string, string>

export const tombstoneKeys = [
  'deletedTaskIds',
  'deletedRoutineChipIds',
  'deletedFrameIds',
  'removedTodayRoutineIds',
  'deletedHabitIds',
  'deletedGoalIds',
  'deletedProjectIds',
  'deletedAreaIds',
  'deletedObsidianKeys',
] as const

/** A deletion in the vault counts also at the very instant of the item's last change. */
export const isObsidianTombstoned = (tombstones: TombstoneMap, key: string, lastModified: string | undefined) =>
  Object.hasOwn(tombstones, key) && (toInstant(tombstones[key]) || 0) >= (toInstant(lastModified) || 0)

export const dayMs = 24 * 60 * 60 * 1000

const floorToUtcDay = (instant: number) => new Date(Math.floor(instant / dayMs) * dayMs)
export const tombstoneFence = (now: number) => floorToUtcDay(now - 60 * dayMs)
export const completionUidFence = (now: number) => floorToUtcDay(now - 365 * dayMs)

/** An unreadable instant stays; so does the id of a task that would come again, as Todoist still has its item. */
export const isForgettable = (id: string, deletedAt: string, fence: Date) =>
  toInstant(deletedAt) < fence.getTime() && !id.startsWith('todoist:')

const pruneTombstoneMap = (map: unknown, fence: Date): TombstoneMap =>
  isMap(map)
    ? Object.fromEntries(
        Object.entries(map as TombstoneMap).filter(([id, deletedAt]) => !isForgettable(id, deletedAt, fence)),
      )
    : {}

/** Completed calendar items are named by their id, "::" and their date. */
const isOver = (uid: string, fence: Date) => Date.parse(/::(\d{4}-\d\d-\d\d)$/.exec(uid)?.[1] ?? '') < fence.getTime()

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
    pruned.completedTaskUidTimestamps = Object.fromEntries(stamps.filter(([uid]) => !isOver(uid, uidFence)))
  }
  return pruned
}
