import { toDateKey } from '../lib/civilDate'
import { observedStore } from '../platform/localStore'
import { saveJsonFile } from '../platform/saveJsonFile'
import { buildHushBackup, type HushBackupFile } from './backupFile'
import { mergeSyncedPayloads } from './mergePayloads'
import { applySyncedPayload, isRecordList, readSyncedSnapshot, type SyncedKey, type SyncedPayload } from './syncedKeys'
import { beforeImportKey, readDeletedChipIds } from './syncState'

const diaries: readonly SyncedKey[] = ['dar-adarave-daily-notes', 'hush-journal-meta', 'hush-period-notes']

/** The records and diary entries under a key, each as a text by its name. */
function recordTexts(text = '{}'): Map<string, string> {
  const records = Object.entries<{ id?: unknown } | null>(JSON.parse(text))
  return new Map(records.map(([name, record]) => [String(record?.id ?? name), JSON.stringify(record)]))
}

/** How much a file has brought. */
function newsOf(own: SyncedPayload, file: SyncedPayload, merged: SyncedPayload) {
  const keys = (Object.keys(file) as SyncedKey[]).filter(
    key => own[key] !== merged[key] && (isRecordList(key) || diaries.includes(key)),
  )
  const isNew = keys.flatMap(key => {
    const before = recordTexts(own[key])
    const news = [...recordTexts(merged[key])].filter(([name, text]) => before.get(name) !== text)
    return news.map(([name]) => !before.has(name))
  })
  const addedCount = isNew.filter(Boolean).length
  return { addedCount, changedCount: isNew.length - addedCount }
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
  const news = newsOf(own, backup.payload, merged)
  const copy = buildHushBackup(own, now)
  try {
    applySyncedPayload(merged, store, { [beforeImportKey]: JSON.stringify(copy) })
  } catch {
    saveJsonFile(`HUSH-导入前备份-${toDateKey(now)}.json`, copy)
    applySyncedPayload(merged, store, { [beforeImportKey]: null })
  }
  return news
}
