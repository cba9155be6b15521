import { listIndex } from '../../lib/longLists'
import { recordStamp, toInstant } from '../../lib/mergeStamp'
import { oncePerRecord } from '../../lib/oncePerRecord'
import { type SyncData, stampKeyOf } from '../../sync/merge/syncData'
import { ownNotesKey } from '../../sync/notesApart'

// How the planner's data are cut into rows: one for each record, for each day's note and for each other key.

/** What a row holds, once it is opened. */
export interface Entity {
  _kind: string
  /** The date of a note, the key of a setting, the day of a routine picked for today. */
  _key?: string
  value: unknown
  /** What travels with a setting, by key. */
  _extra?: Record<string, unknown>
}

/** The keys that hold lists of records, with the field that names one. */
const idFields = {
  tasks: 'id',
  unscheduledTasks: 'id',
  recurringTasks: 'id',
  recycleBin: 'id',
  todayRoutines: 'id',
  habits: 'id',
  goals: 'id',
  projects: 'id',
  areas: 'id',
  gtdFrames: 'id',
  users: 'syncId',
  ruzaRecords: 'id',
}
export type ListKind = keyof typeof idFields
export const listKinds = Object.keys(idFields) as ListKind[]
export const isListKind = (kind: string): kind is ListKind => Object.hasOwn(idFields, kind)

type Entry = Record<string, string | number | undefined> | null
export const idIn = (kind: ListKind) => (record: object) => (record as Entry)?.[idFields[kind]] ?? (record as Entry)?.id

const settings = [
  'habitsEnabled',
  'routinesEnabled',
  'goalsProjectsEnabled',
  'obsidianConfig',
  'obsidianCompletionDates',
  'multiUserEnabled',
  'icsCalendars',
  'syncUrl',
  'taskCalendarUrl',
]
/** The stamps that travel in the row of what they belong to. */
const companions: Record<string, string> = {
  habitLogs: 'habitLogTimestamps',
  routineCompletions: 'routineCompletionTimestamps',
  completedTaskUids: 'completedTaskUidTimestamps',
  ...Object.fromEntries(settings.map(key => [key, stampKeyOf(key)])),
}
export const companionOf = (key: string): string | undefined =>
  Object.hasOwn(companions, key) ? companions[key] : undefined
const owners = new Map(Object.entries(companions).map(([owner, companion]) => [companion, owner]))

/** Earlier versions leave rows alone that hold a user's own note: their ids name another kind. */
export const entityIdOf = (kind: string, id: string | number) =>
  kind === 'dailyNotes' && String(id).includes(':') ? `${ownNotesKey}:${id}` : `${kind}:${id}`
/** The row in which a key travels that holds no records. */
export const singletonIdOf = (key: string) => entityIdOf('singleton', owners.get(key) ?? key)

/** An id may hold colons. */
export function splitEntityId(entityId: string): [kind: string, id: string] {
  const end = entityId.indexOf(':')
  if (end < 0) return [entityId, '']
  const kind = entityId.slice(0, end)
  return [kind === ownNotesKey ? 'dailyNotes' : kind, entityId.slice(end + 1)]
}

export const listOf = (data: SyncData, kind: string): object[] => (Array.isArray(data[kind]) ? data[kind] : [])
export const notesIn = (data: SyncData) => (data.dailyNotes ?? {}) as Record<string, unknown>

const indexes = new Map(listKinds.map(kind => [kind, listIndex(idIn(kind))]))
export const findRecord = (data: SyncData, kind: ListKind, id: string): object | undefined =>
  indexes.get(kind)?.(listOf(data, kind)).get(id)[0]

const entitiesOf = new Map(
  listKinds.map(kind => [kind, oncePerRecord((value: object): Entity => ({ _kind: kind, value }))]),
)

/** What the planner holds of a row; null for nothing. */
export function getLocalEntity(data: SyncData, entityId: string): Entity | null {
  const [kind, id] = splitEntityId(entityId)
  if (isListKind(kind)) {
    const record = findRecord(data, kind, id)
    if (!record) return null
    // Nothing else tells on which day a routine was picked.
    if (kind === 'todayRoutines') return { _kind: kind, _key: String(data.routinesDate ?? ''), value: record }
    return entitiesOf.get(kind)?.(record) ?? null
  }
  if (kind === 'dailyNotes') {
    const note = notesIn(data)[id]
    return note === undefined ? null : { _kind: kind, _key: id, value: note }
  }
  if (kind !== 'singleton' || owners.has(id) || data[id] === undefined) return null
  const companion = companionOf(id)
  return { _kind: kind, _key: id, value: data[id], ...(companion && { _extra: { [companion]: data[companion] } }) }
}

/** Made once for each record. */
export const rowText = oncePerRecord((entity: Entity) => JSON.stringify(entity))

/** In ms; 0 for none. */
export const changedAt = (record: unknown): number => toInstant(recordStamp(record)) || 0
