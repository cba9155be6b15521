import { textToBase64 } from '../../lib/base64'
import { underLock } from '../../platform/locks'
import { inPieces } from '../../platform/thread'
import { hasShellNetwork } from '../../sync'
import { type CalendarFeed, fetchableAddress, primaryFeedId } from '../../tasks'
import type { calendarItems } from '../calendarItems'
import { type CalendarLogin, passwordFor } from '../passwords'
import { calendarThread } from './calendarThread'
import { type FeedSource, placeOf } from './feedSources'
import { fetchIcsFeed } from './fetchIcsFeed'
import type { FeedsOutcome, TodosOutcome } from './refreshReport'

export const taskCalendarId = 'task-calendar'

export interface RefreshParts {
  feeds: FeedSource[]
  showFeed(feed: FeedSource): Promise<number>
  setSyncUrl(change: (address: string) => string): void
  setIcsCalendars(change: (feeds: CalendarFeed[]) => CalendarFeed[]): void
  taskCalendar: { address: string; login: CalendarLogin }
  setTaskCalendarUrl: { (address: string): void; now(): string }
  /** Puts the to-dos of the task calendar among the tasks, and answers their number. */
  takeTodos(read: ReturnType<typeof calendarItems>): number
}

async function authorization(address: string, login: CalendarLogin): Promise<string | undefined> {
  const password = await passwordFor(login, address)
  return login.username && password ? `Basic ${textToBase64(`${login.username}:${password}`)}` : undefined
}

/** A thread can't ask the planner's shell. */
async function fetchByShell(...[id, place, address, auth, now]: Parameters<typeof calendarThread.fetch>) {
  const { icsContent, effectiveUrl } = await fetchIcsFeed(address, auth)
  await calendarThread.keep(id, place, inPieces({ text: icsContent }), now)
  return effectiveUrl
}

/** Fetches a calendar, unless another window has done so since. Answers the address that has it, if it is another. */
async function renewText(id: string, address: string, login: CalendarLogin, since: number) {
  const place = placeOf(address)
  if (await calendarThread.isFresh(id, place, since)) return undefined
  const fetchText = hasShellNetwork() ? fetchByShell : calendarThread.fetch
  const effectiveUrl = await fetchText(id, place, address, await authorization(address, login), Date.now())
  return effectiveUrl === address ? undefined : effectiveUrl
}

async function refreshFeed(feed: FeedSource, parts: RefreshParts, since: number) {
  const { id, address, login, name } = feed
  try {
    const replaced = await renewText(id, address, login, since)
    const mended = (url = '') => (replaced && fetchableAddress(url) === address ? replaced : url)
    if (replaced && id === primaryFeedId) parts.setSyncUrl(mended)
    else if (replaced) {
      parts.setIcsCalendars(feeds => feeds.map(one => (one.id === id ? { ...one, url: mended(one.url) } : one)))
    }
    return { name, count: await parts.showFeed(feed), urlUpdated: replaced !== undefined }
  } catch (error) {
    const { message } = error as Error
    console.error(`Sync error (${name}):`, message)
    return { name, error: message === 'not-ical' ? ('not-ical' as const) : ('calendar' as const) }
  }
}

async function syncWithCalendar(parts: RefreshParts, since: number): Promise<FeedsOutcome> {
  const results = await Promise.all(parts.feeds.map(feed => refreshFeed(feed, parts, since)))
  const failed = results.flatMap(result => (result.error ? result : []))
  const read = results.flatMap(result => (result.error ? [] : result))
  return {
    count: read.reduce((sum, { count }) => sum + count, 0),
    urlUpdated: read.some(({ urlUpdated }) => urlUpdated),
    failedFeeds: failed.map(({ name }) => name),
    error: read.length > 0 ? undefined : (failed[0]?.error ?? 'no-url'),
  }
}

async function syncTaskCalendar(parts: RefreshParts, since: number): Promise<TodosOutcome> {
  const { taskCalendar, setTaskCalendarUrl, takeTodos } = parts
  const address = fetchableAddress(taskCalendar.address)
  if (!address) return { success: false, error: 'no-url' }
  try {
    const replaced = await renewText(taskCalendarId, address, taskCalendar.login, since)
    const read = await calendarThread.readTodos(taskCalendarId, placeOf(address), new Date())
    // Meanwhile the user has named another one.
    if (!read || fetchableAddress(setTaskCalendarUrl.now()) !== address) return { success: false, error: 'no-url' }
    if (replaced) setTaskCalendarUrl(replaced)
    return { success: true, count: takeTodos(read), urlUpdated: replaced !== undefined }
  } catch (error) {
    console.error('Task calendar sync error:', (error as Error).message)
    return { success: false, error: 'task-calendar' }
  }
}

/** Fetches all calendars, in one window at a time. Each is shown as soon as it is there; one that fails stays as it was. */
export function refreshCalendars(parts: () => RefreshParts): Promise<[FeedsOutcome, TodosOutcome]> {
  const since = Date.now()
  return underLock('calendar-refresh', () =>
    Promise.all([syncWithCalendar(parts(), since), syncTaskCalendar(parts(), since)]),
  )
}
