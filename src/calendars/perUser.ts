import { stampAfter } from '../lib/mergeStamp'
import {
  type CalendarFeed,
  feedListForSync,
  newFeedId,
  type PrimaryFeedMeta,
  parsePrimaryFeedMeta,
  splitFeedList,
  withFeedCredentials,
  withoutFeedCredentials,
} from '../tasks'

// Several users of one planner have calendars of their own. Each device keeps the addresses of its user, and an entry of
// them under the user's id in a map that all devices share.

export interface OwnCalendars {
  syncUrl: string
  primaryCalendarMeta: PrimaryFeedMeta
  icsCalendars: CalendarFeed[]
  taskCalendarUrl: string
}

interface UserEntry {
  syncUrl?: string
  taskCalendarUrl?: string
  /** With the main feed, whose address stands above. */
  icsCalendars?: CalendarFeed[]
  /** Signs in to the task calendar; only in data that are encrypted. */
  auth?: object
  updatedAt?: string
}
export type CalendarConfigByUser = Record<string, UserEntry>

const noMeta = parsePrimaryFeedMeta(null)

const entryOf = ({ syncUrl, primaryCalendarMeta, icsCalendars, taskCalendarUrl }: OwnCalendars) => ({
  syncUrl,
  taskCalendarUrl,
  icsCalendars: feedListForSync(withoutFeedCredentials(icsCalendars), primaryCalendarMeta, Boolean(syncUrl)),
})

/** What an entry says; this device adds the passwords that it knows. */
export function calendarsOf(entry: UserEntry, known: CalendarFeed[] = []): OwnCalendars {
  const { meta, extras } = splitFeedList(entry.icsCalendars ?? [])
  return {
    syncUrl: entry.syncUrl ?? '',
    taskCalendarUrl: entry.taskCalendarUrl ?? '',
    primaryCalendarMeta: meta ?? noMeta,
    icsCalendars: withFeedCredentials(extras, known),
  }
}

const textOf = (calendars: OwnCalendars) => JSON.stringify(entryOf(calendars))
const nothing = textOf(calendarsOf({}))

/** The same map while the user's entry says what the device has. */
export function withOwnEntry(config: CalendarConfigByUser, me: string, own: OwnCalendars, now: Date) {
  const previous = config[me]
  const isKnown = textOf(own) === (previous ? textOf(calendarsOf(previous)) : nothing)
  return isKnown ? config : { ...config, [me]: { ...entryOf(own), updatedAt: stampAfter(now, previous?.updatedAt) } }
}

/** The passwords stay with the settings of the device. */
export const withoutPasswords = (config: CalendarConfigByUser): CalendarConfigByUser =>
  Object.fromEntries(
    Object.entries(config).map(([user, { auth, ...entry }]) => [
      user,
      { ...entry, ...(entry.icsCalendars && { icsCalendars: withoutFeedCredentials(entry.icsCalendars) }) },
    ]),
  )

/**
 * What a device keeps when several users begin to share the planner. Until then all devices had the same calendars: what
 * stands in another user's entry is theirs. All else is the own user's, beside what their entry says already.
 */
export function ownCalendars(device: OwnCalendars, config: CalendarConfigByUser, me: string, now: Date): OwnCalendars {
  const theirs = Object.entries(config).flatMap(([user, entry]) => (user === me ? [] : [calendarsOf(entry)]))
  const addresses = new Set(
    theirs.flatMap(({ syncUrl, icsCalendars }) => [syncUrl, ...icsCalendars.map(({ url }) => url)]),
  )
  const isTheirTodoList = theirs.some(({ taskCalendarUrl }) => taskCalendarUrl === device.taskCalendarUrl)
  const isTheirFeed = addresses.has(device.syncUrl)
  const rest: OwnCalendars = {
    syncUrl: isTheirFeed ? '' : device.syncUrl,
    primaryCalendarMeta: isTheirFeed ? noMeta : device.primaryCalendarMeta,
    icsCalendars: device.icsCalendars.filter(({ url }) => !url || !addresses.has(url)),
    taskCalendarUrl: isTheirTodoList ? '' : device.taskCalendarUrl,
  }
  const entry = config[me]
  if (!entry) return rest

  const own = calendarsOf(entry, device.icsCalendars)
  if (!own.syncUrl) Object.assign(own, { syncUrl: rest.syncUrl, primaryCalendarMeta: rest.primaryCalendarMeta })
  const known = [own.syncUrl, ...own.icsCalendars.map(({ url }) => url)]
  const second = { id: newFeedId(now), url: rest.syncUrl, ...rest.primaryCalendarMeta }
  const further = [...(rest.syncUrl ? [second] : []), ...rest.icsCalendars].filter(({ url }) => !known.includes(url))
  return {
    ...own,
    icsCalendars: [...own.icsCalendars, ...further],
    taskCalendarUrl: own.taskCalendarUrl || rest.taskCalendarUrl,
  }
}
