import { isMap } from '../lib/isMap'
import { mergeRoutineDefinitions } from '../lib/mergeLists'
import { mapOf, text } from '../lib/recordKinds'
import { withLaterTicks } from '../tasks'
import { laterImport } from './healthImports'
import { isUntouchedProfile } from './profile'
import { isRecordList, type SyncedKey, type SyncedPayload, syncedKeyType } from './syncedKeys'

// Joins two copies of a planner, key by key and record by record. Stamps are ISO instants, compared as texts.

type Entries = Record<string, unknown>
type TextMap = Record<string, string>

export function recordStamp(record: unknown): string {
  if (!isMap(record)) return ''
  const stamps = [record.updatedAt, record.lastModified, record.createdAt]
  return stamps.find((stamp): stamp is string => typeof stamp === 'string' && stamp !== '') ?? ''
}

const isLater = (one: unknown, other: unknown) => recordStamp(one) > recordStamp(other)
const idOf = (record: unknown) => String((record as Entries).id)

function parsed<T = unknown>(payload: SyncedPayload, key: SyncedKey): T | undefined {
  const text = payload[key]
  return text === undefined ? undefined : JSON.parse(text)
}

/** `join` brings into the later of two records what it must not lose of the other. */
function mergeRecords(
  base: unknown[],
  incoming: unknown[],
  join = (later: unknown, _earlier: unknown): unknown => later,
): unknown[] {
  const byId = new Map(base.map(record => [idOf(record), record]))
  for (const record of incoming) {
    const own = byId.get(idOf(record))
    if (own === undefined) byId.set(idOf(record), record)
    else byId.set(idOf(record), isLater(record, own) ? join(record, own) : join(own, record))
  }
  return [...byId.values()]
}

const joinSeries = (later: unknown, earlier: unknown) => withLaterTicks(later as Entries, earlier as Entries)

/** Health data feed a habit without changing its stamp: the later import counts by itself. */
function joinHabits(later: unknown, earlier: unknown): unknown {
  const lastAutoSync = laterImport((later as Entries).lastAutoSync, (earlier as Entries).lastAutoSync)
  return lastAutoSync === (later as Entries).lastAutoSync ? later : { ...(later as Entries), lastAutoSync }
}

/** Takes the incoming entries that the base lacks, and those that win against the base's. */
function mergeEntries(
  base: Entries,
  incoming: Entries,
  wins: (theirs: unknown, own: unknown, name: string) => boolean,
) {
  const merged = new Map(Object.entries(base))
  for (const [name, theirs] of Object.entries(incoming)) {
    if (!merged.has(name) || wins(theirs, merged.get(name), name)) merged.set(name, theirs)
  }
  return Object.fromEntries(merged)
}

/** The later instant wins in a map of instants. */
const isLaterEntry = (theirs: unknown, own: unknown) =>
  isLater(theirs, own) || (typeof theirs === 'string' && typeof own === 'string' && theirs > own)

const focusMinutes = (entry: unknown) => (isMap(entry) && Number(entry.totalMinutes)) || 0

function mergeHabitLogs(base: Entries, incoming: Entries, baseStamps: TextMap, incomingStamps: TextMap): Entries {
  const days = Object.entries(incoming).map(([date, counts]) => {
    const isBetter = (theirs: unknown, own: unknown, habitId: string) => {
      const [incoming = '', present = ''] = [incomingStamps, baseStamps].map(stamps => stamps[`${date}:${habitId}`])
      return incoming === present ? Number(theirs) > Number(own) : incoming > present
    }
    return [date, mergeEntries((base[date] ?? {}) as Entries, counts as Entries, isBetter)]
  })
  return { ...base, ...Object.fromEntries(days) }
}

/** Kept per device: today's routines begin anew with each device's day. */
const isTodaysRoutine = (key: SyncedKey) => key === 'dar-adarave-today-routines' || key === 'dar-adarave-routines-date'

export interface MergeOptions {
  /** For the import of a file: the local profile stays, and deleted series, frames and bin entries come back. */
  preserveProfile?: boolean
  deletedRoutineChipIds?: TextMap
}

/** The base is the device's own side. Fails when one of its texts can't be read. */
export function mergeSyncedPayloads(
  base: SyncedPayload,
  incoming: SyncedPayload,
  { preserveProfile = false, deletedRoutineChipIds = {} }: MergeOptions = {},
): SyncedPayload {
  const stampsOf = (payload: SyncedPayload) => parsed<TextMap>(payload, 'dar-adarave-habit-log-timestamps') ?? {}

  function mergeValues(key: SyncedKey, own: unknown, theirs: unknown): unknown {
    if (Array.isArray(own) && Array.isArray(theirs)) {
      if (key === 'dar-adarave-recurring-tasks') return mergeRecords(own, theirs, joinSeries)
      if (key === 'dar-adarave-habits') return mergeRecords(own, theirs, joinHabits)
      return isRecordList(key) ? mergeRecords(own, theirs) : [...new Set([...own, ...theirs])]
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
        return mergeHabitLogs(own, theirs, stampsOf(base), stampsOf(incoming))
      case 'dar-adarave-focus-log':
      case 'hush-focus-base':
        return mergeEntries(own, theirs, (entry, ownEntry) => focusMinutes(entry) > focusMinutes(ownEntry))
      default:
        return mergeEntries(own, theirs, isLaterEntry)
    }
  }

  const merged = { ...base }
  for (const [key, text] of Object.entries(incoming) as [SyncedKey, string][]) {
    if (isTodaysRoutine(key) || (preserveProfile && key === 'hush-profile')) continue
    const own = base[key]
    if (own === undefined || syncedKeyType[key] === 'boolean') merged[key] = text
    else if (own !== text) merged[key] = JSON.stringify(mergeValues(key, JSON.parse(own), JSON.parse(text)))
  }
  keepInOneList(merged)
  dropDeleted(merged, preserveProfile ? tombstonesOf : { ...tombstonesOf, ...tombstonesBetweenDevices })
  return merged
}

function filterList(payload: SyncedPayload, key: SyncedKey, keeps: (record: unknown) => boolean): void {
  const list = parsed<unknown[]>(payload, key)
  const kept = list?.filter(keeps)
  if (kept && kept.length !== list?.length) payload[key] = JSON.stringify(kept)
}

/** At equal times the first of these lists keeps the task. */
const taskPlaces = ['dar-adarave-recycle-bin', 'dar-adarave-tasks', 'dar-adarave-unscheduled'] as const

/** A task that one side has moved stands in two lists now: it stays where it came last. */
function keepInOneList(payload: SyncedPayload): void {
  const latest = new Map<string, { place: SyncedKey; time: string }>()
  for (const place of taskPlaces) {
    for (const record of parsed<Entries[]>(payload, place) ?? []) {
      const deletedAt = place === 'dar-adarave-recycle-bin' && record.deletedAt
      const time = String(deletedAt || recordStamp(record))
      const known = latest.get(idOf(record))
      if (!known || time > known.time) latest.set(idOf(record), { place, time })
    }
  }
  for (const place of taskPlaces) filterList(payload, place, record => latest.get(idOf(record))?.place === place)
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
    filterList(payload, list, record => {
      const deletedAt = tombstones[idOf(record)]
      return !deletedAt || deletedAt < recordStamp(record)
    })
  }
}
