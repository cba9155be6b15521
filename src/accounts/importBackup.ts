import { buildHushBackup, type HushBackupFile } from './backupFile'
import { mergeSyncedPayloads } from './mergePayloads'
import { applySyncedPayload, observedStore, readSyncedSnapshot } from './syncedKeys'
import { readDeletedChipIds } from './syncState'

/**
 * Merges a file into the planner, which keeps its profile. What was there stays as a copy. For a moment at which no
 * planner is mounted; fails, and changes nothing, when the store has no room.
 */
export function importBackup(backup: HushBackupFile, now: Date, store = observedStore): void {
  const own = readSyncedSnapshot(store)
  const deletedRoutineChipIds = readDeletedChipIds(store)
  const merged = mergeSyncedPayloads(own, backup.payload, { preserveProfile: true, deletedRoutineChipIds })
  applySyncedPayload(merged, store, { 'hush-before-import': JSON.stringify(buildHushBackup(own, now)) })
}
