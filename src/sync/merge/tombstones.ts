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

export const dayMs = 24 * 60 * 60 * 1000

const floorToUtcDay = (instant: number) => new Date(Math.floor(instant / dayMs) * dayMs)
export const tombstoneFence = (now: number) => floorToUtcDay(now - 60 * dayMs)
export const completionUidFence = (now: number) => floorToUtcDay(now - 365 * dayMs)

/** An unreadable instant stays. */
const pruneTombstoneMap = (map: unknown, fence: Date): TombstoneMap =>
  isMap(map)
    ? Object.fromEntries(
        Object.entries(map as TombstoneMap).filter(([, deletedAt]) => !(toInstant(deletedAt) < fence.getTime())),
      )
    : {}

/** Ids of completed calendar items; those of a repeating one end with "::" and its date. */
function pruneCompletionUids(uids: unknown[], fence: Date): string[] {
  const isOver = (uid: string) => Date.parse(/::(\d{4}-\d\d-\d\d)$/.exec(uid)?.[1] ?? '') < fence.getTime()
  return [...new Set(uids)].filter((uid): uid is string => typeof uid === 'string' && !isOver(uid))
}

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
  return pruned
}
