import { type UserRosterEntry, userKind, usersKey, withFormerUsers } from '../household'
import { toDateKey } from '../lib/civilDate'
import { isDeletedBy } from '../lib/mergeLists'
import { stampAfter } from '../lib/mergeStamp'
import { listOf } from '../lib/recordKinds'
import { observedStore } from '../platform/localStore'
import { saveJsonFile } from '../platform/saveJsonFile'
import { beforeImportKey } from '../sync'
import { buildHushBackup, type HushBackupFile, withPrivateFields } from './backupFile'
import { beforeImportText } from './beforeImport'
import { withSeenProjects } from './joinChanges'
import { mergeSyncedPayloads } from './mergePayloads'
import { applySyncedPayload, isRecordList, readSyncedSnapshot, type SyncedKey, type SyncedPayload } from './syncedKeys'
import { readDeletedChipIds } from './syncState'

const routines = 'dar-adarave-routine-definitions'
const diaries: readonly SyncedKey[] = ['dar-adarave-daily-notes', 'hush-journal-meta', 'hush-period-notes']
const isCounted = (key: SyncedKey) => isRecordList(key) || diaries.includes(key) || key === routines
/** Only merges ask for deleted ids and stamps. */
const isShown = (key: SyncedKey) => !/-(ids|timestamps)$/.test(key)

/** The records or entries under a key, each as a text by its name. */
function recordTexts(key: SyncedKey, text = '{}'): Map<string, string> {
  const value = JSON.parse(text)
  const records = Object.entries<{ id?: unknown } | null>(key === routines ? Object.values(value).flat() : value)
  return new Map(records.map(([name, record]) => [String(record?.id ?? name), JSON.stringify(record)]))
}

/** How many records and diary entries a file has brought; null when it has brought nothing at all. */
function newsOf(own: SyncedPayload, merged: SyncedPayload) {
  const keys = (Object.keys(merged) as SyncedKey[]).filter(key => own[key] !== merged[key] && isShown(key))
  const news = keys.flatMap(key => {
    const [before, after] = [recordTexts(key, own[key]), recordTexts(key, merged[key])]
    const names = [...new Set([...before.keys(), ...after.keys()])]
    const changed = names.filter(name => before.get(name) !== after.get(name))
    return changed.map(name => ({ isNew: !before.has(name), isCounted: isCounted(key) && after.has(name) }))
  })
  if (news.length === 0) return null
  const counted = news.filter(({ isCounted }) => isCounted)
  const addedCount = counted.filter(({ isNew }) => isNew).length
  return { addedCount, changedCount: counted.length - addedCount }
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
 * room for what the file brings. Answers how much has come: null for nothing, which leaves the last copy as it is.
 */
export function importBackup(backup: HushBackupFile, now: Date, store = observedStore) {
  const own = readSyncedSnapshot(store)
  const deletedRoutineChipIds = readDeletedChipIds(store)
  const file = backup.kind === 'share' ? withPrivateFields(backup.payload, own) : backup.payload
  const people = peopleText(store.read(usersKey), backup.payload)
  const joined = mergeSyncedPayloads(own, file, { preserveProfile: true, deletedRoutineChipIds })
  const merged = withSeenProjects(withReturned(joined, now))
  const news = newsOf(own, merged)
  if (!news) return null
  try {
    applySyncedPayload(merged, store, { ...people, [beforeImportKey]: beforeImportText(own, now, store) })
  } catch {
    saveJsonFile(`HUSH-导入前备份-${toDateKey(now)}.json`, buildHushBackup(own, now))
    applySyncedPayload(merged, store, { ...people, [beforeImportKey]: null })
  }
  return news
}
