import { isMap } from '../../lib/isMap'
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
    /** None for what could not be read. */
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

/**
 * An event has one line, which tells what has become of it last. So has a failure that comes back at every poll, with its
 * latest time.
 */
export function logIntentActivity({ title, error, ...others }: Omit<IntentLogEntry, 'id'>): void {
  const entry = { ...others, title: shortened(title), error: shortened(error) }
  const isSameEvent = (other: IntentLogEntry) => Boolean(entry.event_id) && entry.event_id === other.event_id
  const earlier = readIntentActivityLog().filter(other => !isSameEvent(other) && !isSameTrouble(entry, other))
  store([{ ...entry, id: crypto.randomUUID() }, ...earlier])
}

/** A text of a payload. */
export const textIn = (payload: unknown, field: string) =>
  isMap(payload) && typeof payload[field] === 'string' ? payload[field] : null

interface Outgoing {
  event_id: string
  action: string
  payload: unknown
}

/** Without an error, it waits to be sent. */
export function logOutgoing({ event_id, action, payload }: Outgoing, error: string | null = null): void {
  logIntentActivity({
    direction: 'out',
    action,
    event: textIn(payload, 'event'),
    source_app: textIn(payload, 'source_app'),
    title: textIn(payload, 'title'),
    timestamp: new Date().toISOString(),
    event_id,
    ...(error === null ? { status: 'ok', error, delivery: 'queued' } : { status: 'error', error }),
  })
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
