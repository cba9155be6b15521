import { type UserRosterEntry, userKind, usersKey, withFormerUsers } from '../household'
import { toDateKey } from '../lib/civilDate'
import { isDeletedBy } from '../lib/mergeLists'
import { stampAfter } from '../lib/mergeStamp'
import { listOf } from '../lib/recordKinds'
import { observedStore } from '../platform/localStore'
import { saveJsonFile } from '../platform/saveJsonFile'
import { buildHushBackup, type HushBackupFile, withPrivateFields } from './backupFile'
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

const returning = {
  'dar-adarave-recurring-tasks': 'dar-adarave-deleted-task-ids',
  'dar-adarave-gtd-frames': 'dar-adarave-deleted-frame-ids',
} as const

/** What was deleted and comes back by the file counts as changed now: else the next sync would take it away again. */
function withReturned(merged: SyncedPayload, now: Date): SyncedPayload {
  const texts = Object.entries(returning).map(([key, deletedIds]) => {
    const deletions: Record<string, string> = JSON.parse(merged[deletedIds] ?? '{}')
    const records: { id: string; lastModified?: string }[] = JSON.parse(merged[key as keyof typeof returning] ?? '[]')
    const isDeleted = ({ id, lastModified }: (typeof records)[number]) => isDeletedBy(deletions[id], lastModified, true)
    const restamped = records.map(record =>
      isDeleted(record) ? { ...record, lastModified: stampAfter(now, deletions[record.id], 5001) } : record,
    )
    return records.some(isDeleted) ? { [key]: JSON.stringify(restamped) } : {}
  })
  return Object.assign({}, merged, ...texts)
}

/** With the people of the file, whose plans nobody would see otherwise. */
function peopleText(stored: string | null, file: SyncedPayload): Record<string, string> {
  const users: UserRosterEntry[] = listOf(userKind)(JSON.parse(stored ?? '[]')) ?? []
  const known = withFormerUsers(users, Object.values(file))
  return known === users ? {} : { [usersKey]: JSON.stringify(known) }
}

/**
 * Merges a file into the planner, which keeps its profile. What was there stays as a copy, or becomes a file where the
 * store has no room for both. For a moment at which no planner is mounted; fails, and changes nothing, when there is no
 * room for what the file brings. Answers how much has come.
 */
export function importBackup(backup: HushBackupFile, now: Date, store = observedStore) {
  const own = readSyncedSnapshot(store)
  const deletedRoutineChipIds = readDeletedChipIds(store)
  const file = backup.kind === 'share' ? withPrivateFields(backup.payload, own) : backup.payload
  const people = peopleText(store.read(usersKey), backup.payload)
  const merged = withReturned(mergeSyncedPayloads(own, file, { preserveProfile: true, deletedRoutineChipIds }), now)
  const news = newsOf(own, file, merged)
  const copy = buildHushBackup(own, now)
  try {
    applySyncedPayload(merged, store, { ...people, [beforeImportKey]: JSON.stringify(copy) })
  } catch {
    saveJsonFile(`HUSH-导入前备份-${toDateKey(now)}.json`, copy)
    applySyncedPayload(merged, store, { ...people, [beforeImportKey]: null })
  }
  return news
}
