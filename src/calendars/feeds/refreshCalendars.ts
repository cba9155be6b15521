import { textToBase64 } from '../../lib/base64'
import { underLock } from '../../platform/locks'
import { relayKeys } from '../../platform/ownRelay'
import { inPieces } from '../../platform/thread'
import { hasShellNetwork, isRelayRefusal, type RelayRefusal } from '../../sync'
import { type CalendarFeed, fetchableAddress, primaryFeedId } from '../../tasks'
import type { calendarItems } from '../calendarItems'
import { tooLarge } from '../ical/countUpTo'
import { type CalendarLogin, passwordFor } from '../passwords'
import { calendarThread } from './calendarThread'
import { type FeedSource, placeOf, taskCalendarId } from './feedSources'
import { fetchIcsFeed } from './fetchIcsFeed'
import type { FeedsOutcome, TodosOutcome } from './refreshReport'

export interface RefreshParts {
  feeds: FeedSource[]
  showFeed(feed: FeedSource): Promise<number>
  setSyncUrl(change: (address: string) => string): void
  setIcsCalendars(change: (feeds: CalendarFeed[]) => CalendarFeed[]): void
  taskCalendar: { address: string; login: CalendarLogin }
  setTaskCalendarUrl: { (address: string): void; now(): string }
  /** Is told of each calendar that was read, and of each that is too large for it. */
  noteSize(address: string, isTooLarge: boolean): void
  /** Puts the to-dos of the task calendar among the tasks, and answers their number. */
  takeTodos(read: ReturnType<typeof calendarItems>): number
}

async function authorization(address: string, login: CalendarLogin): Promise<string | undefined> {
  const password = await passwordFor(login, address)
  return login.username && password ? `Basic ${textToBase64(`${login.username}:${password}`)}` : undefined
}

/** A thread can't ask the planner's shell. */
async function fetchByShell(id: string, place: string, address: string, auth: string | undefined, now: number) {
  const { icsContent, effectiveUrl } = await fetchIcsFeed(address, auth)
  await calendarThread.keep(id, place, inPieces({ text: icsContent }), now)
  return effectiveUrl
}

/** Fetches a calendar, unless another window has done so since. Answers the address that has it, if it is another. */
async function renewText(id: string, address: string, login: CalendarLogin, since: number) {
  const place = placeOf(address)
  if (await calendarThread.isFresh(id, place, since)) return undefined
  const auth = await authorization(address, login)
  const effectiveUrl = hasShellNetwork()
    ? await fetchByShell(id, place, address, auth, Date.now())
    : await calendarThread.fetch(id, place, address, auth, Date.now(), await relayKeys())
  return effectiveUrl === address ? undefined : effectiveUrl
}

const feedErrorOf = (message: string): 'not-ical' | typeof tooLarge | 'calendar' | RelayRefusal =>
  message === 'not-ical' || message === tooLarge || isRelayRefusal(message) ? message : 'calendar'

async function refreshFeed(feed: FeedSource, parts: RefreshParts, since: number) {
  const { id, address, login, name } = feed
  try {
    const replaced = await renewText(id, address, login, since)
    const mended = (url = '') => (replaced && fetchableAddress(url) === address ? replaced : url)
    if (replaced && id === primaryFeedId) parts.setSyncUrl(mended)
    else if (replaced) {
      parts.setIcsCalendars(feeds => feeds.map(one => (one.id === id ? { ...one, url: mended(one.url) } : one)))
    }
    const count = await parts.showFeed(feed)
    parts.noteSize(address, false)
    return { name, count, urlUpdated: replaced !== undefined }
  } catch (error) {
    const { message } = error as Error
    console.error(`Sync error (${name}):`, message)
    if (message === tooLarge) parts.noteSize(address, true)
    return { name, error: feedErrorOf(message) }
  }
}

async function syncWithCalendar(parts: RefreshParts, since: number): Promise<FeedsOutcome> {
  const results = await Promise.all(parts.feeds.map(feed => refreshFeed(feed, parts, since)))
  const failed = results.flatMap(result => (result.error ? result : []))
  const read = results.flatMap(result => (result.error ? [] : result))
  const [error = 'no-url', ...others] = new Set(failed.map(({ error }) => error))
  return {
    count: read.reduce((sum, { count }) => sum + count, 0),
    urlUpdated: read.some(({ urlUpdated }) => urlUpdated),
    failedFeeds: failed.map(({ name }) => name),
    // Said of all: it must be true of each.
    error: read.length > 0 ? undefined : others.length > 0 ? 'calendar' : error,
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
    parts.noteSize(address, false)
    return { success: true, count: takeTodos(read), urlUpdated: replaced !== undefined }
  } catch (error) {
    const { message } = error as Error
    console.error('Task calendar sync error:', message)
    if (message === tooLarge) parts.noteSize(address, true)
    return { success: false, error: isRelayRefusal(message) ? message : 'task-calendar' }
  }
}

/** Fetches all calendars, in one window at a time. Each is shown as soon as it is there; one that fails stays as it was. */
export function refreshCalendars(parts: () => RefreshParts): Promise<[FeedsOutcome, TodosOutcome]> {
  const since = Date.now()
  return underLock('calendar-refresh', () =>
    Promise.all([syncWithCalendar(parts(), since), syncTaskCalendar(parts(), since)]),
  )
}
