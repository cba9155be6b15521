import { toDateKey } from '../lib/civilDate'
import { observedStore } from '../platform/localStore'
import { saveJsonFile } from '../platform/saveJsonFile'
import { buildHushBackup, type HushBackupFile } from './backupFile'
import { mergeSyncedPayloads } from './mergePayloads'
import { applySyncedPayload, readSyncedSnapshot } from './syncedKeys'
import { beforeImportKey, readDeletedChipIds } from './syncState'

/**
 * Merges a file into the planner, which keeps its profile. What was there stays as a copy, or becomes a file where the
 * store has no room for both. For a moment at which no planner is mounted; fails, and changes nothing, when there is no
 * room for what the file brings.
 */
export function importBackup(backup: HushBackupFile, now: Date, store = observedStore): void {
  const own = readSyncedSnapshot(store)
  const deletedRoutineChipIds = readDeletedChipIds(store)
  const merged = mergeSyncedPayloads(own, backup.payload, {
    preserveProfile: true,
    deletedRoutineChipIds,
  })
  const copy = buildHushBackup(own, now)
  try {
    applySyncedPayload(merged, store, { [beforeImportKey]: JSON.stringify(copy) })
  } catch {
    saveJsonFile(`HUSH-导入前备份-${toDateKey(now)}.json`, copy)
    applySyncedPayload(merged, store, { [beforeImportKey]: null })
  }
}
