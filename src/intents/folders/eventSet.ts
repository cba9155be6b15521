import { isMap } from '../../lib/isMap'
import { sameEntries } from '../../lib/sameEntries'
import { compareEventIds, eventIdTime } from '../event/eventIds'

// The events in a shared folder lie in one file, which every device and app reads and writes back whole. Whoever merges
// comes to the same list, so that nobody rewrites what another has written.

/** Plain or encrypted; only its receiver checks the rest. */
export interface SharedEvent {
  event_id: string
  [field: string]: unknown
}

const isEvent = (value: unknown): value is SharedEvent => isMap(value) && typeof value.event_id === 'string'

function timeOf({ emitted_at, event_id }: SharedEvent): number {
  const emitted = typeof emitted_at === 'string' ? Date.parse(emitted_at) : Number.NaN
  return Number.isNaN(emitted) ? eventIdTime(event_id) : emitted
}

/** Whether an event has a time, and is not older than events are kept. */
export const isKept = (event: SharedEvent, now: Date, retentionMs: number) =>
  now.getTime() - timeOf(event) <= retentionMs

interface MergedEvents {
  /** One for each id, in the order of ids. */
  events: SharedEvent[]
  /** The file holds other events, or in another order. */
  isChanged: boolean
  /** The file lacks one of this device's own: then it is written at once. */
  hasOwnNews: boolean
  /** The ids of this device's own events that the file holds. */
  confirmed: string[]
  /** How many entries of the file are expired, double or no events. */
  dropped: number
}

export function mergeEventSets(file: unknown[], own: SharedEvent[], now: Date, retentionMs: number): MergedEvents {
  const merged = new Map<string, SharedEvent>()
  for (const event of [...file, ...own]) {
    if (isEvent(event) && !merged.has(event.event_id) && isKept(event, now, retentionMs))
      merged.set(event.event_id, event)
  }
  const events = [...merged.values()].sort((one, other) => compareEventIds(one.event_id, other.event_id))
  const fileIds = file.map(event => (isEvent(event) ? event.event_id : null))
  const inFile = new Set(fileIds)
  const kept = own.filter(({ event_id }) => merged.has(event_id))
  return {
    events,
    isChanged: !sameEntries(
      fileIds,
      events.map(({ event_id }) => event_id),
    ),
    hasOwnNews: kept.some(({ event_id }) => !inFile.has(event_id)),
    confirmed: kept.flatMap(({ event_id }) => (inFile.has(event_id) ? [event_id] : [])),
    dropped: file.length - events.filter(({ event_id }) => inFile.has(event_id)).length,
  }
}
