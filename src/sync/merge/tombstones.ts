import { toInstant } from '../../lib/mergeStamp'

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
/**
 * Ticks of calendar to-dos last as long as past events are kept, a year at most; with 0 days for ever. And a day more: where UTC
 * is ahead, the first of these days is still shown.
 */
export const completionUidFence = (now: number, retentionDays = 90) =>
  retentionDays > 0 ? floorToUtcDay(now - (Math.min(retentionDays, 365) + 1) * dayMs) : new Date(0)

/** An unreadable instant stays; so does the id of a task that would come again, as Todoist still has its item. */
export const isForgettable = (id: string, deletedAt: string, fence: Date) =>
  toInstant(deletedAt) < fence.getTime() && !id.startsWith('todoist:')
