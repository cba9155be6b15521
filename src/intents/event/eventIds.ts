import { textDigest, toHex } from '../../lib/sha256'

// Ids sort by the second in which their event was made: "20260312T160000Z-1f00ab". What comes over any transport is
// handled in this order.

export function newIntentEventId(time = new Date()): string {
  const second = time.toISOString().replace(/[-:]|\.\d+/g, '')
  return `${second}-${toHex(crypto.getRandomValues(new Uint8Array(3)))}`
}

/** When an event was made, in milliseconds; NaN for an id of another form. */
export function eventIdTime(eventId: string): number {
  const parts = eventId.match(/^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)Z/)
  if (!parts) return Number.NaN
  const [, year, month, day, hours, minutes, seconds] = parts
  return Date.parse(`${year}-${month}-${day}T${hours}:${minutes}:${seconds}Z`)
}

/** For sorting: never by the language of the device, or two devices would rewrite a shared file in turn. */
export const compareEventIds = (one: string, other: string) => (one < other ? -1 : one > other ? 1 : 0)

/** The salt of an encrypted event, which names it, too: base64 of 16 bytes. */
export const saltForm = /^[A-Za-z0-9+/]{22}==$/

export const isEventName = (text: string) => !Number.isNaN(eventIdTime(text)) || saltForm.test(text)

export const intentFileName = ({ event_id }: { event_id: string }) => `${event_id}.json`

export function parseIntentFileName(name: string): { event_id: string; timestamp: string } | null {
  const [, event_id, timestamp] = name.match(/^((\d{8}T\d{6}Z)-[0-9a-f]{6,8})\.json$/) ?? []
  return event_id && timestamp ? { event_id, timestamp } : null
}

/** Names a sibling's task on one date, whoever reads of it. */
export const intentDedupKey = (sourceApp: string, sourceEntityId: string, due = '') =>
  toHex(textDigest([sourceApp, sourceEntityId, due].join('|')))

/** Every device makes the same record of an event, so that a sync finds one and not two. */
export function uuidFromText(text: string): string {
  const bytes = textDigest(text).slice(0, 16)
  bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x40
  bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80
  return toHex(bytes).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}
