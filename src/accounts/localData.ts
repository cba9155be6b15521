import { toDateKey } from '../lib/civilDate'
import { noteSynced } from '../obsidian'
import { writeTogether } from '../platform/textStore'
import { noteOthersPlans } from '../sync'
import type { DailyNotes } from '../tasks'
import { samePayload, takeRow, takeRowAlone } from './accountPayload'
import { buildHushBackup } from './backupFile'
import {
  isSyncedKey,
  readSyncedSnapshot,
  type SyncedKey,
  type SyncedPayload,
  syncedStorageKeys,
  withAbsentKeys,
} from './syncedKeys'
import type { SyncParts } from './syncParts'
import {
  conflictBackupKey,
  type HushSyncState,
  readDeletedChipIds,
  readJsonMap,
  readOwner,
  readSyncState,
  stateOf,
  writeSyncState,
} from './syncState'

// The stored data that this window's planner stands on, and every way to replace it as a whole. The planner is taken
// away meanwhile: what it still held would be written over the new data.

const syncedPart = (texts: Record<string, string>): SyncedPayload =>
  Object.fromEntries(Object.entries(texts).filter(([key]) => isSyncedKey(key)))

export const hasTexts = (payload: SyncedPayload) => Object.keys(payload).length > 0

export type LocalData = ReturnType<typeof createLocalData>

export function createLocalData(parts: SyncParts) {
  const { store } = parts
  /** What the stored data was when this window's planner began on it. */
  let seen: { owner: string | null; mark?: string } = { owner: null }

  const snapshot = () => readSyncedSnapshot(store)
  const today = () => toDateKey(parts.now())
  const newMark = () => ({ mark: crypto.randomUUID() })

  /** Answers the function that merges two payloads: fetched, as most accounts never disagree with a device. */
  async function fetchMerge() {
    const { mergeSyncedPayloads } = await import('./mergePayloads')
    return (own: SyncedPayload, incoming: SyncedPayload, agreed?: SyncedPayload | null) =>
      mergeSyncedPayloads(own, incoming, { deletedRoutineChipIds: readDeletedChipIds(store), agreed })
  }

  function beginAfresh(): void {
    seen = { owner: readOwner(store), mark: readSyncState(store).mark }
  }

  /**
   * The step finds what the last planner saved on its way out, and gets what it could not: first what travels, then all.
   * Fails as the step does.
   */
  function remount(step: (unsaved: SyncedPayload, allUnsaved: Record<string, string>) => void): void {
    parts.remount(unsaved => {
      try {
        step(syncedPart(unsaved), unsaved)
      } finally {
        beginAfresh()
      }
    })
  }

  /** The same under the hands of somebody at work: the planner stays, and takes over what the step has changed. */
  function renew(step: (unsaved: SyncedPayload) => void): void {
    const before = snapshot()
    step(unsavedTexts())
    beginAfresh()
    const after = snapshot()
    parts.tellOwnWindow(syncedStorageKeys.filter(key => before[key] !== after[key]))
  }

  /** A notes vault has yet to see what comes into the days. */
  function noteDays(before: SyncedPayload, after: SyncedPayload): void {
    const key = 'dar-adarave-daily-notes'
    if (before[key] === after[key]) return
    const [own, next] = [before, after].map(texts => readJsonMap({ read: () => texts[key] ?? null }, key) as DailyNotes)
    noteSynced(store, own ?? {}, next ?? {}, new Date())
  }

  /** Makes the synced keys equal to the payload, all or nothing. Other windows begin afresh when that changes them. */
  function replace(payload: SyncedPayload, state: HushSyncState, also: Record<string, string | null> = {}): void {
    const own = snapshot()
    const next = samePayload(payload, own) ? state : { ...state, ...newMark() }
    // The state comes last: it tells other windows that the rest is there.
    writeTogether(store, { ...also, ...withAbsentKeys(payload) }, () => writeSyncState(store, next))
    noteDays(own, payload)
  }

  /** Makes what comes from the account part of the running planners, in this window and in others. */
  function takeIn(payload: SyncedPayload, state: HushSyncState): void {
    const own = snapshot()
    const news = Object.fromEntries(Object.entries(payload).filter(([key, text]) => text !== own[key as SyncedKey]))
    writeTogether(store, news, () => {
      if (hasTexts(news)) noteOthersPlans(store)
      writeSyncState(store, state)
    })
    noteDays(own, payload)
    parts.tellOwnWindow(Object.keys(news))
  }

  function saveAsFile(payload: SyncedPayload): void {
    const now = parts.now()
    parts.saveJsonFile(`HUSH-未同步备份-${now.toISOString().slice(0, 10)}.json`, buildHushBackup(payload, now))
  }

  /** With the diary that is typed and not saved yet. */
  function withUnsentDiary(payload: SyncedPayload): SyncedPayload {
    const diary = parts.unsentTexts.diary(parts.now())
    if (Object.keys(diary).length === 0) return payload
    const journal = readJsonMap({ read: () => payload['hush-journal-meta'] ?? null }, 'hush-journal-meta')
    return { ...payload, 'hush-journal-meta': JSON.stringify({ ...journal, ...diary }) }
  }

  /** What this window's planner holds and the store lacks. */
  const unsavedTexts = () => syncedPart(parts.unsavedTexts())

  const exportLocalBackup = () => saveAsFile({ ...snapshot(), ...unsavedTexts() })

  /**
   * What the device held stays on it as a copy, or becomes a file where the store has no room for both. `isGivenUp`: it is
   * in no account, so that it becomes a file first, whatever the room: the copy goes when somebody signs out.
   */
  function replaceKeepingCopy(
    userId: string,
    baseVersion: string,
    decide: (own: SyncedPayload) => { payload: SyncedPayload; dirty: boolean },
    isGivenUp = false,
  ): void {
    // Whoever has closed the question of a merge may be writing by now, or in a focus session.
    const change = parts.isPageUsed() && !isGivenUp ? renew : remount
    change(unsaved => {
      const own = { ...snapshot(), ...unsaved }
      const { payload, dirty } = decide(own)
      if (isGivenUp) saveAsFile(own)
      const taken = (isGivenUp ? takeRowAlone : takeRow)(payload, own, today())
      const state = { ...stateOf(store, userId), ...newMark(), baseVersion, dirty, sentHashes: undefined }
      noteOthersPlans(store)
      try {
        const copy = JSON.stringify(buildHushBackup(own, parts.now()))
        replace(taken, state, { [conflictBackupKey]: copy })
      } catch {
        if (!isGivenUp) saveAsFile(own)
        replace(taken, state, { [conflictBackupKey]: null })
      }
    })
  }

  /** For whoever replaces stored data at the user's wish, such as an import. Fails as the step does. */
  function replaceStoredData(step: () => void): void {
    remount(unsaved => {
      if (hasTexts(unsaved)) saveAsFile(unsaved)
      step()
      writeSyncState(store, { ...readSyncState(store), ...newMark() })
    })
  }

  return {
    snapshot,
    today,
    fetchMerge,
    beginAfresh,
    remount,
    replace,
    takeIn,
    replaceKeepingCopy,
    replaceStoredData,
    saveAsFile,
    withUnsentDiary,
    unsavedTexts,
    exportLocalBackup,
    isReplacedElsewhere: () => readSyncState(store).mark !== seen.mark,
    isMountedForAnother: () => seen.owner !== null && seen.owner !== readOwner(store),
  }
}
