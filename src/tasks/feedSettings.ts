import { flag, record, text, type ValueOf } from '../lib/recordKinds'
import { sameEntries } from '../lib/sameEntries'
import type { Task } from './records'

// The subscribed calendar feeds, and how their items are told from everything else in the task list.

export const primaryFeedId = 'primary'

export const feedKind = record(
  {
    id: text,
    url: text,
    name: text,
    color: text,
    enabled: flag,
    username: text,
    password: text,
    /** The host for which the password was typed: at another it opens nothing. */
    passwordHost: text,
  },
  ['id'],
)
export type CalendarFeed = ValueOf<typeof feedKind>

/** The primary feed's address is a setting of its own. */
export interface PrimaryFeedMeta {
  name: string
  color: string
  enabled: boolean
}

const primaryDefaults: PrimaryFeedMeta = { name: '', color: 'bg-gray-600', enabled: true }

function parseStored(text: string | null): unknown {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return null
  }
}

export function parsePrimaryFeedMeta(text: string | null): PrimaryFeedMeta {
  const stored = parseStored(text)
  return stored && typeof stored === 'object' && !Array.isArray(stored)
    ? { ...primaryDefaults, ...stored }
    : primaryDefaults
}

export const newFeedId = (now: Date) =>
  `ics-${now.getTime().toString(36)}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`

export const anyUsableFeed = (feeds: CalendarFeed[]) =>
  feeds.some(feed => feed.enabled !== false && Boolean(feed.url?.trim()))

// Feeds in synced data

export const withoutFeedCredentials = (feeds: CalendarFeed[]): CalendarFeed[] =>
  feeds.map(({ username, password, passwordHost, ...feed }) => feed)

/** Gives feeds that came without credentials those that this device knows. */
export const withFeedCredentials = (feeds: CalendarFeed[], stored: CalendarFeed[]): CalendarFeed[] =>
  feeds.map(feed => {
    const known = stored.find(other => other.id === feed.id)
    const { password, passwordHost } = feed.password === undefined ? (known ?? {}) : feed
    return {
      ...feed,
      username: feed.username ?? known?.username ?? '',
      password: password ?? '',
      ...(passwordHost && { passwordHost }),
    }
  })

export function feedListForSync(extras: CalendarFeed[], meta: PrimaryFeedMeta, withPrimary: boolean): CalendarFeed[] {
  const others = extras.filter(feed => feed.id !== primaryFeedId)
  const { name, color, enabled } = meta
  return withPrimary ? [{ id: primaryFeedId, name, color: color || primaryDefaults.color, enabled }, ...others] : others
}

export function splitFeedList(feeds: CalendarFeed[]): { meta: PrimaryFeedMeta | null; extras: CalendarFeed[] } {
  const primary = feeds.find(feed => feed.id === primaryFeedId)
  const { name, color, enabled } = { ...primaryDefaults, ...primary }
  return {
    meta: primary ? { name, color, enabled } : null,
    extras: feeds.filter(feed => feed.id !== primaryFeedId),
  }
}

// Items

/** Whether each device fetches the item by itself; what came from a file is the user's own. */
export const isFetched = (item: Partial<Task>) => Boolean(item.imported) && item.importSource !== 'file'

/** An event of a subscribed feed; events of a device calendar pass too. */
export const isFeedItem = (item: Task) => isFetched(item) && !item.isTaskCalendar

/** An event that only a feed brings: devices that read their own calendars neither store nor load it. */
export const isUrlFeedEvent = (item: Task) => !item._native && isFeedItem(item)

/** A new file import replaces earlier ones of its kind. */
export const isFileImportOfKind = (item: Partial<Task>, asTaskCalendar: boolean) =>
  item.importSource === 'file' &&
  (asTaskCalendar ? Boolean(item.isTaskCalendar) : Boolean(item.imported) && !item.isTaskCalendar)

/**
 * Whether an item can be given another time or title. What a feed or a server brings returns to its own with the next
 * refresh.
 */
export const isMovable = (item: Pick<Task, 'imported' | 'importSource' | 'isTaskCalendar' | 'nativeEventId'>) =>
  !item.imported || Boolean(item.nativeEventId) || isFileImportOfKind(item, true)

const isSameItem = (one: Task, other: Task) => {
  if (one === other) return true
  const names = Object.keys(one) as (keyof Task)[]
  return names.length === Object.keys(other).length && names.every(name => one[name] === other[name])
}

/** Makes the function that answers the earlier object for an item that is as it was. */
export function unlessChanged(earlier: Task[]) {
  const known = new Map(earlier.map(item => [item.id, item]))
  return (item: Task): Task => {
    const before = known.get(item.id)
    return before && isSameItem(before, item) ? before : item
  }
}

/**
 * Puts new items in place of the earlier ones of all feeds but those named. What is as it was stays the same object, and
 * where nothing has changed, so does the list.
 */
export function replaceFeedItems(tasks: Task[], newItems: Task[], keepFeedIds: string[] = []): Task[] {
  const isKept = (task: Task) => !isUrlFeedEvent(task) || keepFeedIds.includes(task.feedId ?? primaryFeedId)
  const earlier = tasks.filter(task => !isKept(task))
  const items = newItems.map(unlessChanged(earlier))
  return sameEntries(items, earlier) ? tasks : [...tasks.filter(isKept), ...items]
}

// Addresses

/** Calendars are often published under a scheme of their own. */
export const fetchableAddress = (address: string) => address.trim().replace(/^webcals?:\/\//i, 'https://')

export const isCalendarText = (text: string) => text.includes('BEGIN:VCALENDAR')

/** Some servers show a web page at a calendar's address and the calendar itself at this one. */
export const exportAddress = (url: string) => `${url}${url.includes('?') ? '&' : '?'}export`
