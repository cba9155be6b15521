import { isMap } from '../lib/isMap'
import type { StoreChange } from '../platform/localStore'
import { oddRecordsKey, setAsideKey } from '../platform/setAside'
import type { TextStore } from '../platform/textStore'
import { beforeImportKey } from '../sync'
import { uploadedText } from './accountPayload'
import { isSyncedKey, routineDayKeys, type SyncedPayload, syncedStorageKeys } from './syncedKeys'

// What a device knows of the account whose data it holds. None of these keys travels.

const ownerKey = 'hush-planner-account-owner'
const stateKey = 'hush-planner-sync-state'
export const guestKey = 'hush-planner-local-guest'
export const conflictBackupKey = 'hush-conflict-backup'

/** The base version of a device that met other data at its first sign-in: no row ever has it. */
export const unresolved = 'unresolved'

export interface HushSyncState {
  userId: string
  /** The version of the row that the local data is based on. */
  baseVersion: string
  /** Local data holds changes that the row lacks. */
  dirty: boolean
  /** Hashes of uploads that were never confirmed. A row with one of them is this device's own. */
  sentHashes?: string[]
  /** The hash of the set-aside texts for which the row's have come back. */
  restoredHash?: string
  /** Changes whenever stored data was replaced as a whole, so that other windows begin afresh. */
  mark?: string
}

export function readJsonMap(store: Pick<TextStore, 'read'>, key: string): Record<string, unknown> {
  try {
    const map: unknown = JSON.parse(store.read(key) ?? '{}')
    return isMap(map) ? map : {}
  } catch {
    return {}
  }
}

export const isGuest = (store: TextStore) => store.read(guestKey) === 'true'
export const readOwner = (store: TextStore) => store.read(ownerKey)

/** Signing in also ends the use as a guest. */
export const ownerTexts = (userId: string) => ({ [ownerKey]: userId, [guestKey]: null })

/** Written before the plans go: other windows leave before they see anything change. */
export const goneOwner = { [ownerKey]: null }

export const isStateKey = (key: string) => key === stateKey
export const readSyncState = (store: TextStore): Partial<HushSyncState> => readJsonMap(store, stateKey)

export const writeSyncState = (store: TextStore, state: Partial<HushSyncState>) =>
  store.write(stateKey, JSON.stringify(state))

/** The state of this account. One that was lost counts as changed, on an unknown base. */
export function stateOf(store: TextStore, userId: string): HushSyncState {
  const state = readSyncState(store)
  const known = state.userId === userId ? state : { mark: state.mark }
  return { baseVersion: unresolved, dirty: true, ...known, userId }
}

/** Before an upload leaves: its answer may get lost. */
export function rememberUpload(store: TextStore, userId: string, hash: string): void {
  const state = stateOf(store, userId)
  const others = state.sentHashes?.filter(other => other !== hash) ?? []
  writeSyncState(store, { ...state, sentHashes: [...others, hash].slice(-9) })
}

/** Whether the device holds work of this account that its row lacks. */
export const hasUnsyncedWork = (store: TextStore, userId: string) =>
  readOwner(store) === userId && stateOf(store, userId).dirty

const newDayKeys = [...routineDayKeys, 'dar-adarave-removed-today-routine-ids']
const stampedDayKeys = [
  'dar-adarave-today-routines',
  'dar-adarave-removed-today-routine-ids',
  'dar-adarave-routine-completion-timestamps',
]

/** When each routine was last picked, removed or ticked. */
function stampsIn(text: string | null): Record<string, unknown> {
  try {
    const value = JSON.parse(text ?? '{}') ?? {}
    return Array.isArray(value) ? Object.fromEntries(value.map(({ id, lastModified }) => [id, lastModified])) : value
  } catch {
    return {}
  }
}

/** Also in the moments after a start, somebody may pick or tick a routine. A new day itself leaves only stamps of midnight. */
function isByHand({ key, text, previous }: StoreChange): boolean {
  if (!stampedDayKeys.includes(key)) return false
  const before = stampsIn(previous())
  const isMidnight = (stamp: string) => new Date(stamp).setHours(0, 0, 0, 0) === Date.parse(stamp)
  return Object.entries(stampsIn(text)).some(([id, stamp]) => stamp !== before[id] && !isMidnight(String(stamp)))
}

/**
 * Notes a planner's write as unsynced work of the account that owns the device, also while nobody is signed in. False
 * when it is none: no account knows it, or a new day has just emptied today's routines.
 */
export function recordLocalChange(store: TextStore, change: StoreChange, isNewDay: boolean): boolean {
  const { key, text } = change
  const owner = readOwner(store)
  if (!owner || !isSyncedKey(key) || (isNewDay && newDayKeys.includes(key) && !isByHand(change))) return false
  const state = stateOf(store, owner)
  if (state.dirty) return true
  const previous = change.previous()
  if (text !== null && previous !== null && uploadedText(key, text) === uploadedText(key, previous)) return false
  // Shorter than "false": the flag fits even into a full store.
  writeSyncState(store, { ...state, dirty: true })
  return true
}

/** The texts of synced keys that the planner could not read, under the names of their keys. */
export function readSetAside(store: TextStore): SyncedPayload | undefined {
  const texts = syncedStorageKeys.map(key => [key, store.read(setAsideKey(key))]).filter(([, text]) => text !== null)
  return texts.length > 0 ? Object.fromEntries(texts) : undefined
}

export const readDeletedChipIds = (store: TextStore) =>
  readJsonMap(store, 'dar-adarave-deleted-routine-chip-ids') as Record<string, string>

/** Every plan, diary and copy of an account on the device, and what the device knows of it: all to be removed. */
export const emptiedAccount: Record<string, null> = Object.fromEntries(
  [
    ...syncedStorageKeys.flatMap(key => [key, setAsideKey(key)]),
    'hush-focus-session',
    'dar-adarave-known-tags',
    'dar-adarave-selected-tags',
    'inboxTagFilter',
    'inboxProjectFilter',
    beforeImportKey,
    oddRecordsKey,
    conflictBackupKey,
    ownerKey,
    stateKey,
  ].map(key => [key, null]),
)
