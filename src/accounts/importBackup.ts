import { toDateKey } from '../lib/civilDate'
import { observedStore } from '../platform/localStore'
import { saveJsonFile } from '../platform/saveJsonFile'
import { buildHushBackup, type HushBackupFile } from './backupFile'
import { mergeSyncedPayloads } from './mergePayloads'
import {
  applySyncedPayload,
  isRecordList,
  readSyncedSnapshot,
  type SyncedKey,
  type SyncedPayload,
  syncedStorageKeys,
} from './syncedKeys'
import { beforeImportKey, readDeletedChipIds } from './syncState'

const diaries: readonly SyncedKey[] = ['dar-adarave-daily-notes', 'hush-journal-meta', 'hush-period-notes']

/** The planner's records and diary entries, each as a text under its name. */
function recordTexts(payload: SyncedPayload): Map<string, string> {
  const keys = syncedStorageKeys.filter(key => isRecordList(key) || diaries.includes(key))
  const texts = keys.flatMap(key =>
    Object.entries<{ id?: unknown }>(JSON.parse(payload[key] ?? '{}')).map(([name, record]): [string, string] => [
      `${key} ${record?.id ?? name}`,
      JSON.stringify(record),
    ]),
  )
  return new Map(texts)
}

function newsOf(own: SyncedPayload, merged: SyncedPayload) {
  const before = recordTexts(own)
  const news = [...recordTexts(merged)].filter(([name, text]) => before.get(name) !== text)
  const addedCount = news.filter(([name]) => !before.has(name)).length
  return { addedCount, changedCount: news.length - addedCount }
}

/**
 * Merges a file into the planner, which keeps its profile. What was there stays as a copy, or becomes a file where the
 * store has no room for both. For a moment at which no planner is mounted; fails, and changes nothing, when there is no
 * room for what the file brings. Answers how much has come.
 */
export function importBackup(backup: HushBackupFile, now: Date, store = observedStore) {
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
  return newsOf(own, merged)
}
