import { toDateKey } from '../lib/civilDate'
import { isMap } from '../lib/isMap'
import { observedStore } from '../platform/localStore'
import { saveJsonFile, saveTextFile } from '../platform/saveJsonFile'
import { type TextStore, writeTogether } from '../platform/textStore'
import { buildHushBackup } from './backupFile'
import { quietStore, readSyncedSnapshot, type SyncedPayload, validateSyncedPayload, withAbsentKeys } from './syncedKeys'
import { beforeImportKey, conflictBackupKey, readOwner, readSyncState, writeSyncState } from './syncState'

// For a planner that can't be shown: everything here works without one.

/** Plans, diary and profile, without a session or a password. */
export function saveStoredDataAsFile(now: Date, store = quietStore): void {
  saveJsonFile(`HUSH-备份-${toDateKey(now)}.json`, buildHushBackup(readSyncedSnapshot(store), now))
}

/** The copy as it is stored. */
export const beforeImportText = (payload: SyncedPayload, now: Date, _store: TextStore): string =>
  JSON.stringify(buildHushBackup(payload, now))

/** The planner as it was before the last import; null when there was none. */
export function readBeforeImport(store = quietStore): { exportedAt: Date; payload: SyncedPayload } | null {
  try {
    const copy: unknown = JSON.parse(store.read(beforeImportKey) ?? 'null')
    if (!isMap(copy)) return null
    return { exportedAt: new Date(String(copy.exportedAt)), payload: validateSyncedPayload(copy.payload) }
  } catch {
    return null
  }
}

/**
 * Writes texts that replace the planner, all or nothing. What stood there stays as the copy, where the store has room for
 * both.
 */
export function replaceStoredTexts(texts: Record<string, string | null>, now: Date, store = observedStore): void {
  const copy = JSON.stringify(buildHushBackup(readSyncedSnapshot(store), now))
  try {
    writeTogether(store, { ...texts, [beforeImportKey]: copy })
  } catch {
    writeTogether(store, { ...texts, [beforeImportKey]: null })
  }
}

const copies = { [conflictBackupKey]: 'HUSH-未同步备份', [beforeImportKey]: 'HUSH-导入前备份' }
const refused = new Set<string>()

/**
 * For a store that has no room for what is typed: a copy of an earlier planner, which is as long as the planner itself,
 * leaves it and becomes a file. Answers whether there was one.
 */
export function makeRoom(now: Date, store = observedStore): boolean {
  for (const [key, name] of Object.entries(copies)) {
    const copy = store.read(key)
    if (copy === null || refused.has(key)) continue
    try {
      saveTextFile(`${name}-${toDateKey(now)}.json`, copy)
      store.remove(key)
      return store.read(key) === null
    } catch {
      // The user has not taken the file, and is not asked again until the next start.
      refused.add(key)
    }
  }
  return false
}

/** When that copy was made: to be asked at any time, since it reads none of the plans. */
export function beforeImportAt(store = quietStore): Date | null {
  const [, time] = /^[^[]{0,200}"exportedAt":"([^"]+)"/.exec(store.read(beforeImportKey) ?? '') ?? []
  return time === undefined ? null : new Date(time)
}

/**
 * Puts the copy in the place of what is stored, for a moment at which no planner is mounted. It counts as an edit: else the
 * account would bring the import again. `textsOf` says what else is to be written, or written otherwise.
 */
export function goBackBeforeImport(
  store = quietStore,
  textsOf: (payload: SyncedPayload) => Record<string, string | null> = () => ({}),
): void {
  const copy = readBeforeImport(store)
  if (!copy) throw new Error('There is no copy of an earlier planner')
  const texts = { ...withAbsentKeys(copy.payload), ...textsOf(copy.payload), [beforeImportKey]: null }
  writeTogether(store, texts, () => {
    if (readOwner(store)) writeSyncState(store, { ...readSyncState(store), dirty: true })
  })
}
