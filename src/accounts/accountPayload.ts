import { jsonText } from '../core'
import { isMap } from '../lib/isMap'
import { isFetched } from '../tasks'
import { joinTicks } from './joinTicks'
import { isUntouchedProfile } from './profile'
import { routineDayKeys, type SyncedKey, type SyncedPayload, syncedStorageKeys } from './syncedKeys'

// What a device sends to its account, and what it stores when it takes the account's data. Some things stay with each
// device: events that it fetches from calendars itself, and today's routines while it is on another date.

const calendarLists: readonly SyncedKey[] = ['dar-adarave-tasks', 'dar-adarave-unscheduled']

const isFetchedItem = (item: unknown) => isMap(item) && isFetched(item)

/** Lists hold thousands of tasks and are compared at each save: most need no parsing. */
const mayHoldFetched = (text: string) => text.includes('"imported":true')

function listOf(text: string): unknown[] | null {
  try {
    const list: unknown = JSON.parse(text)
    return Array.isArray(list) ? list : null
  } catch {
    return null
  }
}

/** The text of a key as an account knows it. */
export function uploadedText(key: SyncedKey, text: string): string {
  if (!calendarLists.includes(key) || !mayHoldFetched(text)) return text
  const items = listOf(text)
  return items?.some(isFetchedItem) ? jsonText(items.filter(item => !isFetchedItem(item))) : text
}

export function toUpload(snapshot: SyncedPayload): SyncedPayload {
  const texts = Object.entries(snapshot) as [SyncedKey, string][]
  return Object.fromEntries(texts.map(([key, text]) => [key, uploadedText(key, text)]))
}

const idOf = (item: unknown) => String((item as { id: unknown }).id)

function takenList(key: SyncedKey, rowText: string | undefined, ownText: string | undefined): string | undefined {
  const row = rowText && uploadedText(key, rowText)
  if (!ownText || !mayHoldFetched(ownText)) return row
  if (uploadedText(key, ownText) === row) return ownText
  const taken = listOf(row ?? '[]') ?? []
  const ids = new Set(taken.map(idOf))
  const fetched = (listOf(ownText) ?? []).filter(item => isFetchedItem(item) && !ids.has(idOf(item)))
  return jsonText([...taken, ...fetched])
}

/** What the device would hold after taking the row. Of a key that the row lacks, the account knows nothing: it stays. */
export function takeRow(row: SyncedPayload, snapshot: SyncedPayload, today: string): SyncedPayload {
  const taken = { ...snapshot, ...row }
  const keep = (key: SyncedKey, text: string | undefined) => {
    if (text === undefined) delete taken[key]
    else taken[key] = text
  }
  for (const key of calendarLists) keep(key, takenList(key, row[key], snapshot[key]))
  if (row['dar-adarave-routines-date'] === today) return { ...taken, ...joinTicks(snapshot, row, today) }
  for (const key of routineDayKeys) keep(key, snapshot[key])
  return taken
}

/** The same where the row replaces the device's own data: what stays is only what belongs to each device. */
export function takeRowAlone(row: SyncedPayload, snapshot: SyncedPayload, today: string): SyncedPayload {
  const isOfToday = row['dar-adarave-routines-date'] === today
  const stays: string[] = [...calendarLists, ...routineDayKeys.filter(key => !isOfToday || row[key] === undefined)]
  return takeRow(row, Object.fromEntries(Object.entries(snapshot).filter(([key]) => stays.includes(key))), today)
}

export const samePayload = (one: SyncedPayload, other: SyncedPayload) =>
  syncedStorageKeys.every(key => one[key] === other[key])

/** From this length on, working through a text takes long enough to be felt while typing. */
export const isLongText = (text: string | undefined) => text !== undefined && text.length > 100_000

/** The list of all texts as JSON, in UTF-8. */
async function payloadBytes(payload: SyncedPayload, pause?: () => Promise<void>) {
  const encoder = new TextEncoder()
  const parts: Uint8Array[] = []
  for (const key of syncedStorageKeys) {
    parts.push(encoder.encode(parts.length === 0 ? '[' : ','), encoder.encode(JSON.stringify(payload[key] ?? null)))
    if (isLongText(payload[key])) await pause?.()
  }
  parts.push(encoder.encode(']'))
  const bytes = new Uint8Array(parts.reduce((sum, part) => sum + part.length, 0))
  let end = 0
  for (const part of parts) {
    bytes.set(part, end)
    end += part.length
  }
  return bytes
}

/** The same for the same texts under the same keys. */
export async function payloadHash(payload: SyncedPayload, pause?: () => Promise<void>): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', await payloadBytes(payload, pause))
  return Array.from(new Uint8Array(digest), byte => byte.toString(16).padStart(2, '0')).join('')
}

/** Written at every start, whatever the user has done. */
const startedKeys: readonly SyncedKey[] = [
  'dar-adarave-routines-date',
  'dar-adarave-routine-completion-timestamps',
  'dar-adarave-habits-enabled',
  'dar-adarave-routines-enabled',
]

const isNothing = (value: unknown): boolean =>
  value === null || value === false || (typeof value === 'object' && Object.values(value).every(isNothing))

/** Whether the payload holds anything that its user made. */
export function hasContent(payload: SyncedPayload): boolean {
  return (Object.entries(toUpload(payload)) as [SyncedKey, string][]).some(([key, text]) => {
    if (startedKeys.includes(key)) return false
    try {
      const value: unknown = JSON.parse(text)
      return !isNothing(value) && !(key === 'hush-profile' && isMap(value) && isUntouchedProfile(value))
    } catch {
      return true
    }
  })
}
