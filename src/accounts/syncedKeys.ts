import { isMap } from '../lib/isMap'
import { observedStore, readText, unobservedStore } from '../platform/localStore'
import { type TextStore, writeTogether } from '../platform/textStore'

// What travels with an account and in backup files: the stored texts of these keys, exactly as they stand in the store.

export const syncedKeyType = {
  'dar-adarave-tasks': 'array',
  'dar-adarave-unscheduled': 'array',
  'dar-adarave-recycle-bin': 'array',
  'dar-adarave-recurring-tasks': 'array',
  'dar-adarave-task-completed-uids': 'array',
  'dar-adarave-routine-definitions': 'object',
  'dar-adarave-today-routines': 'array',
  'dar-adarave-routines-date': 'date',
  'dar-adarave-removed-today-routine-ids': 'object',
  'dar-adarave-routine-completions': 'object',
  'dar-adarave-routine-completion-timestamps': 'object',
  'dar-adarave-habits': 'array',
  'dar-adarave-habit-logs': 'object',
  'dar-adarave-habit-log-timestamps': 'object',
  'dar-adarave-habits-enabled': 'boolean',
  'dar-adarave-routines-enabled': 'boolean',
  'dar-adarave-gtd-frames': 'array',
  'dar-adarave-goals': 'array',
  'dar-adarave-projects': 'array',
  'dar-adarave-areas': 'array',
  'dar-adarave-goals-projects-enabled': 'boolean',
  'dar-adarave-daily-notes': 'object',
  'dar-adarave-focus-log': 'object',
  'dar-adarave-deleted-task-ids': 'object',
  'dar-adarave-deleted-goal-ids': 'object',
  'dar-adarave-deleted-project-ids': 'object',
  'dar-adarave-deleted-habit-ids': 'object',
  'dar-adarave-deleted-frame-ids': 'object',
  'hush-profile': 'object',
  'hush-journal-meta': 'object',
  'hush-plan-meta': 'object',
  'hush-period-notes': 'object',
  'hush-focus-records': 'object',
  'hush-focus-base': 'object',
} as const satisfies Record<string, 'array' | 'object' | 'boolean' | 'date'>

export type SyncedKey = keyof typeof syncedKeyType
export const syncedStorageKeys = Object.keys(syncedKeyType) as SyncedKey[]
export const isSyncedKey = (key: string): key is SyncedKey => Object.hasOwn(syncedKeyType, key)

/** Today's routines and their ticks begin anew with each device's day: a device on another date keeps its own. */
export const routineDayKeys: readonly SyncedKey[] = [
  'dar-adarave-today-routines',
  'dar-adarave-routines-date',
  'dar-adarave-routine-completions',
  'dar-adarave-routine-completion-timestamps',
]

/** Synced key to stored text. A key that the store lacks is absent. */
export type SyncedPayload = Partial<Record<SyncedKey, string>>

export const quietStore: TextStore = { read: readText, ...unobservedStore }

export function readSyncedSnapshot(store = quietStore): SyncedPayload {
  const payload: SyncedPayload = {}
  for (const key of syncedStorageKeys) {
    const text = store.read(key)
    if (text !== null) payload[key] = text
  }
  return payload
}

/** Lists whose elements are records with an id. */
export const isRecordList = (key: SyncedKey) =>
  syncedKeyType[key] === 'array' && key !== 'dar-adarave-task-completed-uids'

function checkText(key: SyncedKey, text: unknown): asserts text is string {
  if (typeof text !== 'string') throw new Error(`备份中的 ${key} 格式不正确。`)
  const type = syncedKeyType[key]
  if (type === 'date') {
    if (!/^\d{4}-\d\d-\d\d$/.test(text)) throw new Error('备份日期格式不正确。')
    return
  }
  let value: unknown
  try {
    value = JSON.parse(text)
  } catch {
    throw new Error(`备份中的 ${key} 无法读取。`)
  }
  const fits = { array: Array.isArray, object: isMap, boolean: (flag: unknown) => typeof flag === 'boolean' }[type]
  if (!fits(value)) throw new Error(`备份中的 ${key} 类型不正确。`)
  if (isRecordList(key) && !(value as unknown[]).every(item => isMap(item) && item.id != null)) {
    throw new Error('备份中有缺少编号的记录。')
  }
}

/** The synced keys of a value from outside, with their exact texts. Fails with a message for the user. */
export function validateSyncedPayload(value: unknown): SyncedPayload {
  if (!isMap(value)) throw new Error('备份内容格式不正确。')
  const payload: SyncedPayload = {}
  for (const key of syncedStorageKeys) {
    if (!Object.hasOwn(value, key)) continue
    const text = value[key]
    checkText(key, text)
    payload[key] = text
  }
  return payload
}

/** Every synced key: those that the payload lacks are to be removed. */
export const withAbsentKeys = (payload: SyncedPayload): Record<SyncedKey, string | null> =>
  Object.fromEntries(syncedStorageKeys.map(key => [key, payload[key] ?? null])) as Record<SyncedKey, string | null>

/** Makes the synced keys of the store equal to the payload, and writes what goes with it; or changes nothing and fails. */
export function applySyncedPayload(
  payload: unknown,
  store = observedStore,
  also: Record<string, string | null> = {},
): void {
  writeTogether(store, { ...also, ...withAbsentKeys(validateSyncedPayload(payload)) })
}
