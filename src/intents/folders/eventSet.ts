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

/** One that tells no time is none. */
const isEvent = (value: unknown): value is SharedEvent =>
  isMap(value) &&
  typeof value.event_id === 'string' &&
  Boolean(Date.parse(String(value.emitted_at)) || eventIdTime(value.event_id))

interface MergedEvents {
  /** One for each id, in the order of ids. */
  events: SharedEvent[]
  /** The file holds other events, or in another order. */
  isChanged: boolean
  /** The file lacks one of this device's own: then it is written at once. */
  hasOwnNews: boolean
  /** The ids of this device's own events that the file holds. */
  confirmed: string[]
  /** How many entries of the file have ended, are double or are no events. */
  dropped: number
}

/** `ended`: the ids of events that nobody needs any more. */
export function mergeEventSets(file: unknown[], own: SharedEvent[], ended: ReadonlySet<string>): MergedEvents {
  const merged = new Map<string, SharedEvent>()
  for (const event of [...file, ...own]) {
    if (isEvent(event) && !merged.has(event.event_id) && !ended.has(event.event_id)) merged.set(event.event_id, event)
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
