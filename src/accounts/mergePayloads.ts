import { isMap } from '../lib/isMap'
import { isDeletedBy, mergeCopies, mergeEntries, mergeListById, mergeRoutineDefinitions } from '../lib/mergeLists'
import { isAsMade, isLaterStamp, recordStamp } from '../lib/mergeStamp'
import { commonLines } from '../lib/mergeText'
import { mapOf, text } from '../lib/recordKinds'
import type { HabitLogs } from '../routines'
import { inOnePlace, joins, mergeDailyNotes, mergeHabitLogs, mergeStamps, type TaskPlaces, typedKeys } from '../sync'
import { type DailyNotes, dailyNotesKind, dailyNoteText } from '../tasks'
import { joinTicks } from './joinTicks'
import { isUntouchedProfile } from './profile'
import { isRecordList, routineDayKeys, type SyncedKey, type SyncedPayload, syncedKeyType } from './syncedKeys'
import { joinEntry, withWrittenWords } from './writtenWords'

// Joins two copies of a planner, key by key and record by record.

type Entries = Record<string, unknown>
type TextMap = Record<string, string>

const isLater = (one: unknown, other: unknown) => isLaterStamp(recordStamp(one), recordStamp(other))
const idOf = (record: unknown) => String((record as Entries).id)

function parsed<T = unknown>(payload: SyncedPayload, key: SyncedKey): T | undefined {
  const text = payload[key]
  return text === undefined ? undefined : JSON.parse(text)
}

/** Made on both devices, a record counts where somebody has changed it since. */
const counts = (one: unknown, other: unknown) =>
  isAsMade(one) === isAsMade(other) ? isLater(one, other) : isAsMade(other)

type Join = (kept: Entries, other: Entries) => Entries

/** Where a payload has the lists that other ways of syncing know by these names. */
const listKeys: Record<keyof typeof joins, SyncedKey> = {
  ...typedKeys,
  habits: 'dar-adarave-habits',
  gtdFrames: 'dar-adarave-gtd-frames',
}
const joinOf = new Map(
  Object.entries(joins).map(([list, join]) => [listKeys[list as keyof typeof joins], join as Join]),
)

/** `join` brings into the record that counts what it must not lose of the other. */
const mergeRecords = (base: unknown[], incoming: unknown[], join?: Join) =>
  mergeCopies(base as Entries[], incoming as Entries[], { idOf, beats: counts, join }).merged

/** The later instant wins in a map of instants. */
const laterEntry = (own: unknown, theirs: unknown) =>
  isLater(theirs, own) || (typeof theirs === 'string' && typeof own === 'string' && isLaterStamp(theirs, own))
    ? theirs
    : own

const focusMinutes = (entry: unknown) => (isMap(entry) && Number(entry.totalMinutes)) || 0

/** No word of either note is lost. */
function mergeNotes(own: Entries, theirs: Entries, agreed: SyncedPayload | null | undefined): DailyNotes {
  const bases = agreed && (dailyNotesKind(parsed(agreed, 'dar-adarave-daily-notes')) ?? {})
  const baseOf = (date: string, texts: [string, string]) => (bases ? dailyNoteText(bases[date]) : commonLines(...texts))
  return mergeDailyNotes(own as DailyNotes, theirs as DailyNotes, baseOf).merged
}

export interface MergeOptions {
  /** For the import of a file: the local profile stays, and deleted series, frames and bin entries come back. */
  preserveProfile?: boolean
  deletedRoutineChipIds?: TextMap
  /** The last state that both had in common, if it is known. */
  agreed?: SyncedPayload | null
}

/** The base is the device's own side. Fails when one of its texts can't be read. */
export function mergeSyncedPayloads(
  base: SyncedPayload,
  incoming: SyncedPayload,
  { preserveProfile = false, deletedRoutineChipIds = {}, agreed }: MergeOptions = {},
): SyncedPayload {
  const stampsOf = (payload: SyncedPayload) => parsed<TextMap>(payload, 'dar-adarave-habit-log-timestamps') ?? {}

  function mergeValues(key: SyncedKey, own: unknown, theirs: unknown): unknown {
    if (Array.isArray(own) && Array.isArray(theirs)) {
      return isRecordList(key) ? mergeRecords(own, theirs, joinOf.get(key)) : [...new Set([...own, ...theirs])]
    }
    if (!isMap(own) || !isMap(theirs)) return own
    switch (key) {
      case 'hush-profile':
        // Whoever has just looked around as a guest has the later one, with nothing in it.
        if (isUntouchedProfile(own) !== isUntouchedProfile(theirs)) return isUntouchedProfile(own) ? theirs : own
        return isLater(theirs, own) ? theirs : own
      case 'dar-adarave-routine-definitions': {
        type Chips = Parameters<typeof mergeRoutineDefinitions>[0]
        return mergeRoutineDefinitions(own as Chips, theirs as Chips, deletedRoutineChipIds).merged
      }
      case 'dar-adarave-habit-logs':
        return mergeHabitLogs(own as HabitLogs, theirs as HabitLogs, stampsOf(base), stampsOf(incoming)).merged
      case 'dar-adarave-daily-notes':
        return preserveProfile ? mergeEntries(own, theirs, laterEntry).merged : mergeNotes(own, theirs, agreed)
      case 'hush-journal-meta':
      case 'hush-period-notes': {
        const entries = agreed && (parsed<Entries>(agreed, key) ?? {})
        return mergeEntries(own, theirs, (mine, other, name) =>
          preserveProfile ? laterEntry(mine, other) : joinEntry(mine, other, name, entries),
        ).merged
      }
      case 'dar-adarave-focus-log':
      case 'hush-focus-base':
        return mergeEntries(own, theirs, (mine, other) => (focusMinutes(other) > focusMinutes(mine) ? other : mine))
          .merged
      default:
        return mergeEntries(own, theirs, laterEntry).merged
    }
  }

  const merged = { ...base }
  for (const [key, text] of Object.entries(incoming) as [SyncedKey, string][]) {
    if (routineDayKeys.includes(key) || (preserveProfile && key === 'hush-profile')) continue
    const own = base[key]
    if (own === undefined || syncedKeyType[key] === 'boolean') merged[key] = text
    else if (own !== text) merged[key] = JSON.stringify(mergeValues(key, JSON.parse(own), JSON.parse(text)))
  }
  if (!preserveProfile) Object.assign(merged, joinRoutineDay(base, incoming, merged, deletedRoutineChipIds))
  keepInOneList(merged)
  dropDeleted(merged, preserveProfile ? tombstonesOf : { ...tombstonesOf, ...tombstonesBetweenDevices })
  return preserveProfile ? merged : withWrittenWords(merged, base, incoming, agreed)
}

/** What two devices have picked and ticked of one day's routines. A device on another date keeps its own. */
function joinRoutineDay(
  base: SyncedPayload,
  incoming: SyncedPayload,
  merged: SyncedPayload,
  deletedChipIds: TextMap,
): SyncedPayload {
  const date = base['dar-adarave-routines-date']
  if (!date || date !== incoming['dar-adarave-routines-date']) return {}
  const key = 'dar-adarave-today-routines'
  const [own, theirs] = [base, incoming].map(payload => parsed<Entries[]>(payload, key))
  const removed = parsed<TextMap>(merged, 'dar-adarave-removed-today-routine-ids') ?? {}
  const deletions = mergeStamps(deletedChipIds, removed).merged
  const picked = mergeListById(own, theirs, deletions, null, { timestampField: 'lastModified' }).merged
  return { [key]: JSON.stringify(picked), ...joinTicks(base, incoming, date) }
}

function filterList(payload: SyncedPayload, key: SyncedKey, keeps: (record: unknown) => boolean): void {
  const list = parsed<unknown[]>(payload, key)
  const kept = list?.filter(keeps)
  if (kept && kept.length !== list?.length) payload[key] = JSON.stringify(kept)
}

const taskPlaces = {
  recycleBin: 'dar-adarave-recycle-bin',
  tasks: 'dar-adarave-tasks',
  unscheduledTasks: 'dar-adarave-unscheduled',
} as const

function keepInOneList(payload: SyncedPayload): void {
  const places = Object.entries(taskPlaces) as [keyof TaskPlaces, SyncedKey][]
  const lists: TaskPlaces = Object.fromEntries(places.map(([place, key]) => [place, parsed(payload, key) ?? []]))
  const kept = inOnePlace(lists)
  for (const [place, key] of places)
    if (kept[place]?.length !== lists[place]?.length) payload[key] = JSON.stringify(kept[place])
}

type TombstoneKeys = Partial<Record<SyncedKey, SyncedKey>>

const tombstonesOf: TombstoneKeys = {
  'dar-adarave-tasks': 'dar-adarave-deleted-task-ids',
  'dar-adarave-unscheduled': 'dar-adarave-deleted-task-ids',
  'dar-adarave-goals': 'dar-adarave-deleted-goal-ids',
  'dar-adarave-projects': 'dar-adarave-deleted-project-ids',
  'dar-adarave-habits': 'dar-adarave-deleted-habit-ids',
}
const tombstonesBetweenDevices: TombstoneKeys = {
  'dar-adarave-recycle-bin': 'dar-adarave-deleted-task-ids',
  'dar-adarave-recurring-tasks': 'dar-adarave-deleted-task-ids',
  'dar-adarave-gtd-frames': 'dar-adarave-deleted-frame-ids',
}

/** Drops what was deleted, unless it was changed after that. */
function dropDeleted(payload: SyncedPayload, keys: TombstoneKeys): void {
  for (const [list, map] of Object.entries(keys) as [SyncedKey, SyncedKey][]) {
    const tombstones = mapOf(text)(parsed(payload, map)) ?? {}
    filterList(payload, list, record => !isDeletedBy(tombstones[idOf(record)], recordStamp(record), true))
  }
}
