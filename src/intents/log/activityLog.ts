import { listOf, orNull, record, text, type ValueOf } from '../../lib/recordKinds'
import { readText, removeText, writeText } from '../../platform/localStore'

// What came from the sibling apps and went to them, newest first. Whoever looks into it sees what still waits.

export const intentLogKey = 'tolvane-intent-activity-log'
const entriesKept = 100

/** An entry only moves up in these. */
const deliveryStates = ['queued', 'held', 'delivered'] as const
export type IntentDelivery = (typeof deliveryStates)[number]

const entryKind = record(
  {
    id: text,
    direction: text<'in' | 'out'>,
    action: text,
    event: orNull(text),
    source_app: orNull(text),
    title: orNull(text),
    timestamp: text,
    status: text<'ok' | 'warn' | 'error'>,
    error: orNull(text),
    event_id: text,
    /** How far an outbound event has come. */
    delivery: text<IntentDelivery>,
  },
  ['id', 'direction', 'action', 'timestamp', 'status'],
)
export type IntentLogEntry = ValueOf<typeof entryKind>

/** An unreadable log counts as empty. */
export function parseIntentLog(stored: string | null): IntentLogEntry[] {
  try {
    return listOf(entryKind)(JSON.parse(stored ?? '[]')) ?? []
  } catch {
    return []
  }
}

export const readIntentActivityLog = () => parseIntentLog(readText(intentLogKey))

function store(entries: IntentLogEntry[]): void {
  try {
    writeText(intentLogKey, JSON.stringify(entries.slice(0, entriesKept)))
  } catch {
    // A full store needs its room for the plans.
  }
}

const isSameTrouble = (one: Omit<IntentLogEntry, 'id'>, other: IntentLogEntry) =>
  one.status !== 'ok' &&
  (['direction', 'action', 'event', 'source_app', 'title', 'status', 'error', 'event_id'] as const).every(
    field => (one[field] ?? null) === (other[field] ?? null),
  )

/** What others send may be as long as a book. */
const longestText = 300
const shortened = (text: string | null | undefined) => text?.slice(0, longestText) ?? null

/** A failure that comes back at every poll stays one line, with its latest time. */
export function logIntentActivity({ title, error, ...others }: Omit<IntentLogEntry, 'id'>): void {
  const entry = { ...others, title: shortened(title), error: shortened(error) }
  const earlier = readIntentActivityLog().filter(other => !isSameTrouble(entry, other))
  store([{ ...entry, id: crypto.randomUUID() }, ...earlier])
}

/** Answers whether that changed something. */
function changeOutbound(eventId: string, change: (entry: IntentLogEntry) => IntentLogEntry | null): boolean {
  const entries = readIntentActivityLog()
  const index = entries.findIndex(({ direction, event_id }) => direction === 'out' && event_id === eventId)
  const entry = entries[index]
  const changed = entry && change(entry)
  if (!changed) return false
  store(entries.with(index, changed))
  return true
}

export const markOutboundDelivery = (eventId: string, delivery: IntentDelivery): boolean =>
  changeOutbound(eventId, entry =>
    deliveryStates.indexOf(delivery) > deliveryStates.indexOf(entry.delivery ?? 'queued')
      ? { ...entry, delivery }
      : null,
  )

/** For what was given up: its line says why, and no longer that it waits. */
export const markOutboundFailure = (eventId: string, error: string): boolean =>
  changeOutbound(eventId, ({ delivery, ...entry }) => ({ ...entry, status: 'error', error }))

export const clearIntentActivityLog = () => removeText(intentLogKey)
