import { isLaterStamp, recordStamp, toInstant } from '../../lib/mergeStamp'
import type { Task } from '../../tasks'
import { withoutRetired } from '../retiredLists'
import { type Bases, holdsWords, whereTheyDiffer, withSureTitles } from './bases'
import { withoutDeletedVaultTasks } from './deletedVaultTasks'
import { goneTaskIds, mergeDeletions } from './deletions'
import { withoutLostGoals } from './lostGoals'
import { pruneTombstones } from './pruneTombstones'
import { type Merging, mergeKey, unmerged } from './rules'
import { deviceLocalKeysOf, type SyncData } from './syncData'
import { inOnePlace, inOrderOf, type TaskPlaces } from './taskLists'
import { completionUidFence, dayMs, tombstoneFence } from './tombstones'
import { type BothSides, withAllTypedWords } from './typedWords'

// Merges the planner's data with a shared copy of them. Each record of the result comes from one side, with the words that were
// typed into the other; whichever device merges, the others come to the same. Otherwise two devices would rewrite the copy in
// turn, for ever.

export interface MergeOptions extends Partial<Bases> {
  /** In ms. */
  now: number
  /** How long completed calendar items are remembered; 0 for ever. */
  retentionDays?: number
  /**
   * When the shared copy last held all that this device had; null before the first round. What only this device has
   * since before then was deleted elsewhere, in case that deletion may be forgotten by now.
   */
  boundary?: string | null
  /** Others may have got what was changed here without this device's knowledge, and have taken it back since. */
  isUnsure?: boolean
}

interface MergeResult {
  data: SyncData
  /** The planner has to take the data. */
  localChanged: boolean
  /** The shared copy has to be written anew. */
  remoteChanged: boolean
  /** Keys of which each device has its own: no reason to write the shared copy. */
  deviceLocalKeys: string[]
}

/** Null while both sides still know of all deletions since the last round. */
function deletedBefore(lastRound: string | null, remote: SyncData, fence: Date): string | null {
  // A clock may have been set back since then.
  const instant = toInstant(lastRound) - dayMs
  const isForgotten = instant < fence.getTime() && instant < toInstant(remote.tombstonePrunedBefore)
  return lastRound && isForgotten ? new Date(instant).toISOString() : null
}

/** The words of a record with which this device and the shared copy began. */
const agreedWith =
  ({ wordBases = {}, isUnsure = false }: Pick<MergeOptions, 'wordBases' | 'isUnsure'>): BothSides['agreedOf'] =>
  (_home, id, [own], [theirs = {}]) => {
    const known = wordBases[id]
    if (known) {
      const words = known.findLast(base => holdsWords(theirs, base)) ?? known[0] ?? {}
      // What was deleted here, sent so and brought back since is new to the others.
      const isBack = (subtask: { id: string }) =>
        holdsWords(own ?? {}, { subtasks: [subtask] }) && !holdsWords(known.at(-1) ?? {}, { subtasks: [subtask] })
      const subtasks = words.subtasks?.filter(subtask => !isBack(subtask))
      return withSureTitles({ ...words, subtasks }, isUnsure ? [] : known)
    }
    // Nothing was written here since then, or a write was thrown away.
    return own && isLaterStamp(recordStamp(theirs), recordStamp(own)) ? own : null
  }

/** Changes neither side. A key that only one side knows travels as it is. */
export function mergeSyncData(localData: SyncData, remoteData: SyncData, options: MergeOptions): MergeResult {
  const { now, boundary = null, noteBases = {} } = options
  const fence = tombstoneFence(now)
  const uidFence = completionUidFence(now, options.retentionDays)
  // What comes in is pruned, too, or two devices would put back what the other has forgotten.
  const local = pruneTombstones(localData, fence, uidFence)
  const remote = pruneTombstones(remoteData, fence, uidFence)
  const deletions = mergeDeletions(localData, remoteData, fence)
  const merging: Merging = {
    local,
    remote,
    deletions,
    goneTaskIds: goneTaskIds(deletions, local, remote),
    boundary: deletedBefore(boundary, remote, fence),
    noteBases,
    isFirst: boundary === null,
  }

  // Devices that share a file are one household, or none.
  const deviceLocalKeys = deviceLocalKeysOf(local).filter(key => !key.startsWith('multiUserEnabled'))
  const data: SyncData = { ...local, ...remote }
  let [localChanged, remoteChanged] = [false, false]
  for (const [key, own] of Object.entries(local)) {
    const merge = deviceLocalKeys.includes(key) ? unmerged(own) : mergeKey(key, merging)
    data[key] = merge.merged
    localChanged ||= merge.localChanged
    remoteChanged ||= merge.remoteChanged
  }
  const lists = inOnePlace(data as TaskPlaces)
  const isReordered = isLaterStamp(remote.unscheduledOrderTimestamp, local.unscheduledOrderTimestamp)
  if (isReordered)
    lists.unscheduledTasks = inOrderOf(lists.unscheduledTasks ?? [], (remote.unscheduledTasks ?? []) as Task[])
  const placed: SyncData = { ...data, ...lists }
  const agreedOf = boundary === null ? () => null : agreedWith(options)
  const [own, theirs] = whereTheyDiffer(local, remote)
  const merged = withoutRetired(withAllTypedWords(placed, { own, theirs, agreedOf }))
  const hasJoined = merged !== placed
  const settle = (side: SyncData) => withoutLostGoals(withoutDeletedVaultTasks(side))
  const settled = settle(merged)
  const { deletedObsidianKeys, goals, deletedGoalIds } = settled
  function hasDeleted(side: SyncData): boolean {
    const informed = { ...side, deletedObsidianKeys, goals, deletedGoalIds }
    return settled !== merged && settle(informed) !== informed
  }
  return {
    data: settled,
    localChanged: localChanged || hasJoined || hasDeleted(local),
    remoteChanged: remoteChanged || hasJoined || hasDeleted(remote),
    deviceLocalKeys,
  }
}
