import { toDateKey } from '../lib/civilDate'
import { isMap } from '../lib/isMap'
import { observedStore, observeText } from '../platform/localStore'
import { saveJsonFile, saveTextFile } from '../platform/saveJsonFile'
import { type TextStore, writeTogether } from '../platform/textStore'
import { beforeImportKey, sharingOf } from '../sync'
import { buildHushBackup } from './backupFile'
import { quietStore, readSyncedSnapshot, type SyncedPayload, validateSyncedPayload, withAbsentKeys } from './syncedKeys'
import { conflictBackupKey, readOwner, readSyncState, writeSyncState } from './syncState'

// For a planner that can't be shown: everything here works without one.

/** Plans, diary and profile, without a session or a password. */
export function saveStoredDataAsFile(now: Date, store = quietStore): void {
  saveJsonFile(`HUSH-备份-${toDateKey(now)}.json`, buildHushBackup(readSyncedSnapshot(store), now))
}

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

/** The copy of a planner for whoever goes back to it, with its notes in front (`beforeImportKey`). */
export function beforeImportText(payload: SyncedPayload, now: Date, store: TextStore, hasImport?: true): string {
  const others = sharingOf(store) === 'shared' ? 'known' : undefined
  return JSON.stringify({ others, hasImport, ...buildHushBackup(payload, now) })
}

/**
 * Writes texts that replace the planner, all or nothing. What stood there stays as the copy, where the store has room for
 * both.
 */
export function replaceStoredTexts(texts: Record<string, string | null>, now: Date, store = observedStore): void {
  const copy = beforeImportText(readSyncedSnapshot(store), now, store)
  try {
    writeTogether(store, { ...texts, [beforeImportKey]: copy })
  } catch {
    writeTogether(store, { ...texts, [beforeImportKey]: null })
  }
}

interface BeforeImportNote {
  madeAt: Date
  hasImport: boolean
  /** Others' plans have come in since: to go back would delete them everywhere. */
  isFileOnly: boolean
}

const noteForm = /^\{(?:"others":"(\w+)",)?(?:"hasImport":(\w+),)?[^[]{0,200}?"exportedAt":"([^"]+)"/

/** What the copy notes in front: to be asked at any time, since it reads none of the plans. */
export function readBeforeImportNote(store = quietStore): BeforeImportNote | null {
  const [, others, hasImport, time] = noteForm.exec(store.read(beforeImportKey) ?? '') ?? []
  return time === undefined
    ? null
    : { madeAt: new Date(time), hasImport: hasImport === 'true', isFileOnly: others === 'came' }
}

export const observeBeforeImport = (listener: () => void) => observeText(beforeImportKey, listener)

const copies: Record<string, string> = { [conflictBackupKey]: 'HUSH-未同步备份', [beforeImportKey]: 'HUSH-导入前备份' }
const refused = new Set<string>()

/** Answers whether there was one. */
function saveCopy(key: string, now: Date, store: TextStore): boolean {
  const copy = store.read(key)
  if (copy === null) return false
  const hasImport = key === beforeImportKey && readBeforeImportNote(store)?.hasImport
  saveTextFile(`${hasImport ? 'HUSH-撤回前备份' : copies[key]}-${toDateKey(now)}.json`, copy)
  return true
}

export const saveBeforeImport = (now: Date, store = quietStore) => saveCopy(beforeImportKey, now, store)

/**
 * For a store that has no room for what is typed: a copy of an earlier planner, which is as long as the planner itself,
 * leaves it and becomes a file. Answers whether there was one.
 */
export function makeRoom(now: Date, store = observedStore): boolean {
  for (const key of Object.keys(copies)) {
    if (refused.has(key)) continue
    try {
      if (!saveCopy(key, now, store)) continue
      store.remove(key)
      return store.read(key) === null
    } catch {
      // The user has not taken the file, and is not asked again until the next start.
      refused.add(key)
    }
  }
  return false
}

/**
 * Puts the copy in the place of what is stored, for a moment at which no planner is mounted. What stood there becomes the
 * copy: a second time leads back to it. It counts as an edit: else the account would bring the import again. `textsOf` says
 * what else is to be written, or written otherwise.
 */
export function goBackBeforeImport(
  now: Date,
  store = quietStore,
  textsOf: (payload: SyncedPayload, madeAt: Date) => Record<string, string | null> = () => ({}),
): void {
  const copy = readBeforeImport(store)
  const note = readBeforeImportNote(store)
  if (!copy || note?.isFileOnly) throw new Error('No way leads back to an earlier planner')
  const texts = { ...withAbsentKeys(copy.payload), ...textsOf(copy.payload, copy.exportedAt) }
  const present = beforeImportText(readSyncedSnapshot(store), now, store, note?.hasImport ? undefined : true)
  const finish = () => {
    if (readOwner(store)) writeSyncState(store, { ...readSyncState(store), dirty: true })
  }
  try {
    // First the copy: by its date, other windows see that nothing here was written over by chance.
    writeTogether(store, { [beforeImportKey]: present }, () => writeTogether(store, texts, finish))
  } catch {
    writeTogether(store, { ...texts, [beforeImportKey]: null }, finish)
  }
}
