import { addDays, toDateKey } from '../lib/civilDate'
import { isMap } from '../lib/isMap'
import { indexBy } from '../lib/longLists'
import { hasDeviceCalendars } from '../platform/bridges'
import { readText, writeText } from '../platform/localStore'
import { isFeedItem, isFetched, primaryFeedId, type Task } from '../tasks'
import { projectionCacheKey } from './feeds/calendarsEnding'

// Events of feeds and of the device never travel with the plans, nor do to-do lists where several users share the planner.
// To be shown elsewhere all the same, each device tells of its own, some weeks around today. A day is only known once its
// calendars were read: a cache keeps the last reading of each.

const PROJECTION_WINDOW_DAYS = 35

/** Fields of an item that are left out of the cache while they say nothing. */
const furtherFields = [
  'color',
  'nativeCalendarColor',
  'calendarName',
  'location',
  'feedId',
  '_native',
  'isTaskCalendar',
  'importSource',
] as const

type CacheEvent = Pick<Task, 'id' | 'title' | (typeof furtherFields)[number]> & {
  date: string
  startTime: string | null
  duration: number | null
  isAllDay: boolean
  completed: boolean
  imported: boolean
}

interface ProjectionCache {
  v: 1
  /** By date, with the moment of the last reading. */
  days: Record<string, { at: string; events: CacheEvent[] }>
}

interface DateRange {
  from: string
  to: string
}

interface Reading {
  now: Date
  multiUserEnabled?: boolean
}

export const emptyProjectionCache: ProjectionCache = { v: 1, days: {} }

/** Whether only this device has it. */
export const isProjectableEvent = (item: Task, { multiUserEnabled = false } = {}): boolean =>
  Boolean(item.date) && (item._native === true || (multiUserEnabled ? isFetched(item) : isFeedItem(item)))

const toProjectionCacheEvent = (item: Task): CacheEvent => ({
  id: item.id,
  title: item.title,
  date: item.date ?? '',
  startTime: item.startTime || null,
  duration: item.duration ?? null,
  isAllDay: item.isAllDay === true,
  completed: item.completed === true,
  imported: item.imported === true,
  ...Object.fromEntries(furtherFields.flatMap(name => (item[name] ? [[name, item[name]]] : []))),
})

export function loadProjectionCache(): ProjectionCache {
  try {
    const stored = JSON.parse(readText(projectionCacheKey) ?? 'null')
    if (stored?.v === 1 && isMap(stored.days)) return stored
  } catch {
    // The cache fills again by itself.
  }
  return emptyProjectionCache
}

export function saveProjectionCache(cache: ProjectionCache): void {
  try {
    writeText(projectionCacheKey, JSON.stringify(cache))
  } catch {
    // What is cached can be read again.
  }
}

function withReading(
  cache: ProjectionCache,
  dates: string[],
  items: Task[],
  { now, multiUserEnabled }: Reading,
  isKept = (_: CacheEvent) => false,
): ProjectionCache {
  const byDate = indexBy(
    items.filter(item => isProjectableEvent(item, { multiUserEnabled })),
    item => item.date,
  )
  const days = dates.map(date => {
    const kept = cache.days[date]?.events.filter(isKept) ?? []
    const events = [...kept, ...(byDate.get(date) ?? []).map(toProjectionCacheEvent)]
    return [date, { at: now.toISOString(), events }]
  })
  return { v: 1, days: { ...cache.days, ...Object.fromEntries(days) } }
}

const lastDate = '9999-12-31'

const cutProjectionCache = ({ v, days }: ProjectionCache, { from, to }: DateRange): ProjectionCache => ({
  v,
  days: Object.fromEntries(Object.entries(days).filter(([date]) => date >= from && date <= to)),
})

/** After the device's calendars were read for some dates. Days that nobody is told of any more go. */
export const writeProjectionDays = (cache: ProjectionCache, dates: string[], items: Task[], reading: Reading) =>
  cutProjectionCache(withReading(cache, dates, items, reading), {
    from: addDays(toDateKey(reading.now), -PROJECTION_WINDOW_DAYS),
    to: lastDate,
  })

/** After the feeds were fetched. Those that could not be keep what the cache has of them. */
export function updateProjectionCache(
  cache: ProjectionCache,
  items: Task[],
  { from, to, keepFeedIds = [], ...reading }: Reading & DateRange & { keepFeedIds?: string[] },
): ProjectionCache {
  const dates: string[] = []
  for (let date = from; date <= to; date = addDays(date, 1)) dates.push(date)
  return withReading(cache, dates, items, reading, ({ feedId }) => keepFeedIds.includes(feedId ?? primaryFeedId))
}

/** All events of a range, and by date how fresh they are. */
export function readProjectionCache(cache: ProjectionCache, range: DateRange) {
  const days = Object.entries(cutProjectionCache(cache, range).days).sort(([one], [other]) => (one < other ? -1 : 1))
  return {
    tasks: days.flatMap(([, { events }]) => events),
    days: Object.fromEntries(days.map(([date, { at }]) => [date, at])),
  }
}

interface ProjectionOptions {
  today: string
  deviceId: string
  now: Date
  multiUserEnabled?: boolean
  /** By date, when the day was last read. */
  days?: Record<string, string>
  userSyncId?: string
}

type CalendarProjection = ReturnType<typeof buildCalendarProjection>

/** What other places are told of this device's calendars. */
export function buildCalendarProjection(items: Task[], options: ProjectionOptions) {
  const { today, deviceId, now, multiUserEnabled, days, userSyncId } = options
  const [from, to] = [addDays(today, -PROJECTION_WINDOW_DAYS), addDays(today, PROJECTION_WINDOW_DAYS)]
  const isInWindow = (date: string) => date >= from && date <= to
  const events = items
    .filter(item => isProjectableEvent(item, { multiUserEnabled }) && isInWindow(item.date ?? ''))
    .map(item => ({
      id: String(item.id),
      title: String(item.title ?? ''),
      date: item.date ?? '',
      startTime: item.isAllDay ? null : item.startTime || null,
      duration: item.duration ?? null,
      isAllDay: item.isAllDay === true,
      color: item.color || item.nativeCalendarColor || null,
      completed: item.completed === true,
      ...(item.calendarName && { calendarName: item.calendarName }),
      ...(item.location && { location: item.location }),
    }))
    .sort((one, other) => one.date.localeCompare(other.date) || one.id.localeCompare(other.id))
  return {
    v: 1,
    kind: 'projection',
    type: 'calendar',
    deviceId,
    from,
    to,
    publishedAt: now.toISOString(),
    events,
    ...(userSyncId && { userSyncId }),
    ...(days && { days: Object.fromEntries(Object.entries(days).filter(([date]) => isInWindow(date))) }),
  }
}

/** While it stays the same, there is nothing new to tell. */
export const projectionFingerprint = ({ publishedAt, days, ...lasting }: CalendarProjection) => JSON.stringify(lasting)

interface Projecting {
  now: Date
  deviceId: string
  multiUserEnabled?: boolean
  userSyncId?: string
}

/** This device's events around today. Of its own calendars, only the days that were shown are known. */
export function projectCalendars(items: Task[], { now, ...options }: Projecting) {
  const today = toDateKey(now)
  const range = { from: addDays(today, -PROJECTION_WINDOW_DAYS), to: addDays(today, PROJECTION_WINDOW_DAYS) }
  const cache = loadProjectionCache()
  const { tasks, days } = readProjectionCache(
    hasDeviceCalendars() ? cache : updateProjectionCache(cache, items, { ...range, ...options, now }),
    range,
  )
  const record = buildCalendarProjection(tasks as Task[], { ...options, today, now, days })
  return { record, fingerprint: projectionFingerprint(record) }
}
