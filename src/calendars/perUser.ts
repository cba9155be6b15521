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
import { placeOf } from './feeds/feedSources'
import { splitLogin } from './passwords'
import type { TaskCalendarAuth } from './useCalendarSyncState'

// Several users of one planner have calendars of their own. Each device keeps the addresses of its user, and an entry of
// them under the user's id in a map that all devices share. If the user likes, with the logins, sealed as in the settings.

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
  /** Signs in to the task calendar. */
  auth?: TaskCalendarAuth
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

/** The same for all addresses of a calendar, also for one with a login in it. */
const calendarAt = (address?: string) => placeOf(String(splitLogin(address ?? '').address))

const placesOf = (calendars: OwnCalendars): OwnCalendars => ({
  ...calendars,
  syncUrl: calendarAt(calendars.syncUrl),
  taskCalendarUrl: calendarAt(calendars.taskCalendarUrl),
  icsCalendars: calendars.icsCalendars.map(feed => ({ ...feed, url: calendarAt(feed.url) })),
})

/** Each as a text. */
const loginsOf = ({ icsCalendars, auth }: UserEntry): string[] => [
  ...(icsCalendars ?? []).flatMap(({ id, username = '', password }) =>
    password === undefined ? [] : [JSON.stringify([id, username, password])],
  ),
  ...(auth ? [JSON.stringify([auth.username, auth.appPassword, auth.caldavBaseUrl])] : []),
]

/** An empty login stays out, as another device may know more; unless the entry had one, which the user has removed. */
function withLogins(entry: UserEntry, feeds: CalendarFeed[], auth: TaskCalendarAuth, previous: UserEntry): UserEntry {
  const hadLogin = (id: string) => previous.icsCalendars?.some(feed => feed.id === id && feed.password !== undefined)
  const known = feeds.filter(({ id, password }) => password || hadLogin(id))
  return {
    ...entry,
    icsCalendars: entry.icsCalendars?.map(feed => {
      const { username, password, passwordHost } = known.find(({ id }) => id === feed.id) ?? {}
      return { ...feed, ...(password !== undefined && { username, password, passwordHost }) }
    }),
    ...((auth.username || auth.appPassword || previous.auth) && { auth }),
  }
}

/** The same map while the user's entry says what the device has. `auth`: given while logins may travel. */
export function withOwnEntry(
  config: CalendarConfigByUser,
  me: string,
  own: OwnCalendars,
  now: Date,
  auth?: TaskCalendarAuth,
): CalendarConfigByUser {
  const previous = config[me]
  const isKnown = textOf(own) === (previous ? textOf(calendarsOf(previous)) : nothing)
  if (isKnown && !(previous && auth)) return config
  const entry = auth ? withLogins(entryOf(own), own.icsCalendars, auth, previous ?? {}) : entryOf(own)
  const [before, after] = [loginsOf(previous ?? {}), loginsOf(entry)]
  const isSame = isKnown && before.every(login => after.includes(login))
  if (isSame && after.length === before.length) return config
  // A better address of the same calendars must not outdo what the user has changed on another device meanwhile.
  const isMended = !isKnown && previous && textOf(placesOf(own)) === textOf(placesOf(calendarsOf(previous)))
  // What a plain file or another device has left out makes the entry no younger, or both would write it in turn.
  const updatedAt = isSame ? previous?.updatedAt : stampAfter(isMended ? new Date(1) : now, previous?.updatedAt)
  return { ...config, [me]: { ...entry, updatedAt } }
}

/** For a user who no longer wants them to travel. */
export function withoutOwnLogins(config: CalendarConfigByUser, me: string, now: Date): CalendarConfigByUser {
  const { auth, ...entry } = config[me] ?? {}
  if (loginsOf({ ...entry, auth }).length === 0) return config
  const icsCalendars = withoutFeedCredentials(entry.icsCalendars ?? [])
  return { ...config, [me]: { ...entry, icsCalendars, updatedAt: stampAfter(now, entry.updatedAt) } }
}

/**
 * What a device keeps when several users begin to share the planner. Until then all devices had the same calendars: what
 * stands in another user's entry is theirs. All else is the own user's, beside what their entry says already.
 */
export function ownCalendars(device: OwnCalendars, config: CalendarConfigByUser, me: string, now: Date): OwnCalendars {
  const theirs = Object.entries(config).flatMap(([user, entry]) => (user === me ? [] : [calendarsOf(entry)]))
  const addresses = new Set(
    theirs.flatMap(({ syncUrl, icsCalendars }) => [syncUrl, ...icsCalendars.map(({ url }) => url)].map(calendarAt)),
  )
  const todoList = calendarAt(device.taskCalendarUrl)
  const isTheirTodoList = theirs.some(({ taskCalendarUrl }) => calendarAt(taskCalendarUrl) === todoList)
  const isTheirFeed = addresses.has(calendarAt(device.syncUrl))
  const rest: OwnCalendars = {
    syncUrl: isTheirFeed ? '' : device.syncUrl,
    primaryCalendarMeta: isTheirFeed ? noMeta : device.primaryCalendarMeta,
    icsCalendars: device.icsCalendars.filter(({ url }) => !url || !addresses.has(calendarAt(url))),
    taskCalendarUrl: isTheirTodoList ? '' : device.taskCalendarUrl,
  }
  const entry = config[me]
  return entry ? joinedCalendars(calendarsOf(entry, device.icsCalendars), rest, now) : rest
}

export const isWithoutCalendars = (calendars: OwnCalendars) => textOf(calendars) === nothing

/** The first ones, and what only the others have. */
export function joinedCalendars(first: OwnCalendars, rest: OwnCalendars, now: Date): OwnCalendars {
  const own = { ...first }
  if (!own.syncUrl) Object.assign(own, { syncUrl: rest.syncUrl, primaryCalendarMeta: rest.primaryCalendarMeta })
  const known = [own.syncUrl, ...own.icsCalendars.map(({ url }) => url)].map(calendarAt)
  const second = { id: newFeedId(now), url: rest.syncUrl, ...rest.primaryCalendarMeta }
  const further = [...(rest.syncUrl ? [second] : []), ...rest.icsCalendars].filter(
    ({ url }) => !known.includes(calendarAt(url)),
  )
  return {
    ...own,
    icsCalendars: [...own.icsCalendars, ...further],
    taskCalendarUrl: own.taskCalendarUrl || rest.taskCalendarUrl,
  }
}
