import { isSealed, seal, unseal } from '../platform/secrets'
import { type CalendarFeed, withoutFeedCredentials } from '../tasks'
import type { SyncData } from './merge/syncData'

// Passwords of calendars travel in encrypted files alone. In there they are readable, as each device has a key of its own;
// everywhere else, also in a file that was opened, they are sealed with the key of this device.

const key = 'calendarConfigByUser'

const isPassword = (name: string, value: unknown): value is string =>
  (name === 'password' || name === 'appPassword') && typeof value === 'string' && value !== ''

export function passwordsIn(value: unknown): string[] {
  const found: string[] = []
  JSON.stringify(value, (name, part) => {
    if (isPassword(name, part)) found.push(part)
    return part
  })
  return found
}

/** Changes each password; one for which `change` has nothing is left out. */
async function withPasswords(data: SyncData, change: (password: string) => Promise<string | null>): Promise<SyncData> {
  const passwords = passwordsIn(data[key])
  if (passwords.length === 0) return data
  const changed = new Map(
    await Promise.all(passwords.map(async password => [password, await change(password)] as const)),
  )
  const config = JSON.parse(JSON.stringify(data[key]), (name, value) =>
    isPassword(name, value) ? (changed.get(value) ?? undefined) : value,
  )
  return { ...data, [key]: config }
}

/** The data for a text that is encrypted as a whole. */
export const withReadableLogins = (data: SyncData) => withPasswords(data, unseal)

/** A password that this device knows gets its own seal again, or each reading of the file would seem to bring news. */
export async function withSealedLogins(data: SyncData, own: SyncData): Promise<SyncData> {
  const known = new Map(
    await Promise.all(passwordsIn(own[key]).map(async sealed => [await unseal(sealed), sealed] as const)),
  )
  return withPasswords(data, async password =>
    isSealed(password) ? password : (known.get(password) ?? (await seal(password))),
  )
}

interface UserEntry {
  icsCalendars?: CalendarFeed[]
  auth?: object
}
const entriesOf = (data: SyncData) => data[key] as Record<string, UserEntry> | undefined

function mapEntries(data: SyncData, change: (entry: UserEntry, user: string) => UserEntry | undefined): SyncData {
  const entries = entriesOf(data)
  if (!entries) return data
  return {
    ...data,
    [key]: Object.fromEntries(Object.entries(entries).map(([user, entry]) => [user, change(entry, user)])),
  }
}

/** The data for whatever others may read. */
export const withoutLogins = (data: SyncData): SyncData =>
  mapEntries(data, ({ auth, ...entry }) => ({
    ...entry,
    ...(entry.icsCalendars && { icsCalendars: withoutFeedCredentials(entry.icsCalendars) }),
  }))

/** Entries that have come back from a merge as they were sent are this device's own, with all that was not sent. */
export const withOwnLogins = (merged: SyncData, sent: SyncData, own: SyncData): SyncData =>
  mapEntries(merged, (entry, user) => (entry === entriesOf(sent)?.[user] ? entriesOf(own)?.[user] : entry))
