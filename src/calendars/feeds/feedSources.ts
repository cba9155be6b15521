import { type CalendarFeed, fetchableAddress, type PrimaryFeedMeta, primaryFeedId } from '../../tasks'
import type { CalendarLogin } from '../passwords'

interface FeedSettings {
  syncUrl: string
  calendarUrlAuth: CalendarLogin
  primaryCalendarMeta: PrimaryFeedMeta
  icsCalendars: CalendarFeed[]
}

/** A calendar that is switched on. */
export interface FeedSource {
  id: string
  address: string
  name: string
  color: string
  login: CalendarLogin
}

/** Names the to-dos beside the feeds. */
export const taskCalendarId = 'task-calendar'

/** An address may hold a token: only its host is shown. */
export const nameOf = ({ name, url = '' }: Pick<CalendarFeed, 'name' | 'url'>) =>
  name || (url.match(/^(?:\w+:\/\/)?(?:[^/@]*@)?([^/?#]*)/)?.[1] ?? '')

/** All feeds, the main one first. */
export const allFeeds = ({ syncUrl, calendarUrlAuth, primaryCalendarMeta, icsCalendars }: FeedSettings) => [
  ...(syncUrl ? [{ ...primaryCalendarMeta, ...calendarUrlAuth, id: primaryFeedId, url: syncUrl }] : []),
  ...icsCalendars,
]

export const feedSources = (settings: FeedSettings): FeedSource[] =>
  allFeeds(settings).flatMap((feed: CalendarFeed) => {
    const address = fetchableAddress(feed.url ?? '')
    if (!address || feed.enabled === false) return []
    return { id: feed.id, address, name: nameOf(feed), color: feed.color || 'bg-gray-600', login: feed }
  })

/** The same for both addresses of a server that has the calendar itself only at one of them. */
export const placeOf = (address: string) => fetchableAddress(address).replace(/[?&]export$/, '')
