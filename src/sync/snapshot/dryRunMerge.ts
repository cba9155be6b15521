/*
 * Merges the device's data with a file's data and reports what would follow, writing neither side
 * itself. `tryMerge` compares the merged result with both sides and sets the merge's own change
 * flags against the differences found. A throw on the way ends in a report whose `error` is filled
 * and whose other fields keep their empty values.
 */
import { messageOf } from '../../platform/shellAnswers'
import { diffSyncData } from '../merge/diffSyncData'
import { type MergeOptions, mergeSyncData } from '../merge/mergeSyncData'
import type { SyncData } from '../merge/syncData'

interface DryRun {
  local: SyncData
  remote: SyncData
  options: MergeOptions
  /** What of the data may go into the file. */
  outgoing?(data: SyncData): SyncData
}

const nothing = {
  localChanged: false,
  remoteChanged: false,
  fileDiffs: [] as ReturnType<typeof diffSyncData>,
  deviceDiffs: [] as ReturnType<typeof diffSyncData>,
  wouldWrite: false,
  wouldApply: false,
  writeFlagWithoutDiff: false,
  applyFlagWithoutDiff: false,
  flagWithoutDiff: false,
  error: null as string | null,
}

export type MergeReport = typeof nothing

export const failedDryRun = (error: string): MergeReport => ({ ...nothing, error })

function tryMerge({ local, remote, options, outgoing = data => data }: DryRun): MergeReport {
  const { data, localChanged, remoteChanged, deviceLocalKeys } = mergeSyncData(local, remote, options)
  const fileDiffs = diffSyncData(outgoing(data), remote, deviceLocalKeys)
  // Dropped entries don't count for the device: with `localChanged` and nothing but those,
  // `wouldApply` is false and `applyFlagWithoutDiff` true.
  const deviceDiffs = diffSyncData(data, local).filter(({ kind }) => kind !== 'dropped')
  // Differences in order alone don't justify a write, though `fileDiffs` still lists them.
  const hasNews = fileDiffs.some(({ kind }) => kind !== 'order')
  const writeFlagWithoutDiff = remoteChanged && !hasNews
  const applyFlagWithoutDiff = localChanged && deviceDiffs.length === 0
  return {
    localChanged,
    remoteChanged,
    fileDiffs,
    deviceDiffs,
    wouldWrite: remoteChanged && hasNews,
    wouldApply: localChanged && deviceDiffs.length > 0,
    writeFlagWithoutDiff,
    applyFlagWithoutDiff,
    flagWithoutDiff: writeFlagWithoutDiff || applyFlagWithoutDiff,
    error: null,
  }
}

/** What a round would do with a file, without doing it. */
export function dryRunMerge(run: DryRun): MergeReport {
  try {
    return tryMerge(run)
  } catch (error) {
    return failedDryRun(messageOf(error))
  }
}
