import { dayNumber, toDateKey } from '../../lib/civilDate'
import { kvStoreName, openKvDatabase } from '../../platform/kvDatabase'
import { fromPieces } from '../../platform/thread'
import type { TaskId } from '../../tasks'
import { type CalendarEvent, type CalendarSource, calendarItems } from '../calendarItems'
import { mostLetters } from '../calendarSize'
import { filterByDateWindow } from '../dateWindow'
import { countUpTo } from '../ical/countUpTo'
import { isWholeCalendar } from '../wholeCalendar'
import { calendarsDatabase } from './calendarsEnding'
import { fetchIcsFeed } from './fetchIcsFeed'

// The last good text of each calendar, and what it shows. This module runs in a worker: no picture waits while years of
// meetings are read.

interface KeptText {
  /** Under another address the text doesn't count. */
  address: string
  text: string
  fetchedAt: number
}

/** For a browser without databases, or without room. */
const unstored = new Map<string, KeptText>()

async function read(id: string): Promise<KeptText | undefined> {
  const database = await openKvDatabase(calendarsDatabase)
  return unstored.get(id) ?? (await database?.get(kvStoreName, id))
}

async function textOf(id: string, address: string): Promise<string | undefined> {
  const kept = await read(id)
  return kept?.address === address ? kept.text : undefined
}

interface ShownFeed {
  version: string
  text: string
  events: CalendarEvent[]
}
const shown = new Map<string, ShownFeed>()

/** Fails when it is too large to be shown: then the last one stays. */
async function keepText(id: string, kept: KeptText): Promise<void> {
  if (kept.text !== (await read(id))?.text) calendarItems(kept.text, { now: new Date(kept.fetchedAt) })
  unstored.delete(id)
  try {
    const database = await openKvDatabase(calendarsDatabase)
    if (!database) throw new Error('noDatabase')
    await database.put(kvStoreName, kept, id)
  } catch {
    unstored.set(id, kept)
  }
}

/** Short enough that no picture comes late while the page takes one in. */
const pieceLength = 300

export const calendarTexts = {
  /** Answers the address that has it. */
  async fetch(
    id: string,
    place: string,
    address: string,
    auth: string | undefined,
    fetchedAt: number,
    relayKeys: string[],
  ) {
    const { icsContent, effectiveUrl } = await fetchIcsFeed(address, auth, relayKeys)
    await keepText(id, { address: place, text: icsContent, fetchedAt })
    return effectiveUrl
  },

  /** Takes the text from `inPieces`, under the name "text". */
  async keep(id: string, address: string, pieces: MessagePort, fetchedAt: number): Promise<void> {
    const { text = '' } = await fromPieces(pieces)
    await keepText(id, { address, text, fetchedAt })
  },

  /** Whether a window has fetched it since that moment. */
  async isFresh(id: string, address: string, since: number): Promise<boolean> {
    const kept = await read(id)
    return kept?.address === address && kept.fetchedAt > since
  },

  async keepOnly(ids: string[]): Promise<void> {
    const database = await openKvDatabase(calendarsDatabase)
    const known = [...unstored.keys(), ...((await database?.getAllKeys(kvStoreName)) ?? []).map(String)]
    for (const id of known.filter(id => !ids.includes(id))) {
      unstored.delete(id)
      shown.delete(id)
      await database?.delete(kvStoreName, id)
    }
  },

  /**
   * What the feed shows from `days` ago on: the number of its events, and of the pieces in which they are to be fetched.
   * There are none when the page has that version already. Null when nothing is kept from this address.
   */
  async readEvents(address: string, source: CalendarSource & { feedId: string }, days: number, knownVersion?: string) {
    const text = await textOf(source.feedId, address)
    if (text === undefined) return null
    const events = filterByDateWindow(calendarItems(text, source).items, days, source.now)
    const made = JSON.stringify(events)
    const before = shown.get(source.feedId)
    const { version } = before?.text === made ? before : { version: crypto.randomUUID() }
    shown.set(source.feedId, { version, text: made, events })
    const pieces = version === knownVersion ? 0 : Math.ceil(events.length / pieceLength)
    return { version, count: events.length, pieces }
  },

  eventsInPiece: async (feedId: string, piece: number): Promise<CalendarEvent[]> =>
    shown.get(feedId)?.events.slice(piece * pieceLength, (piece + 1) * pieceLength) ?? [],

  /**
   * What a file shows from `days` ago on, and of older items those that are known. Where it has some, but none to show, a
   * text says why. Fails when it is no whole calendar, or too large.
   */
  async readFile(
    file: File,
    source: CalendarSource,
    days: number,
    knownIds: TaskId[],
  ): Promise<CalendarEvent[] | 'icalTooOld' | 'icalSeriesOver' | 'icalTooEarly'> {
    countUpTo(mostLetters)(file.size)
    const text = await file.text()
    if (!isWholeCalendar(text)) throw new Error('not-ical')
    const { items, lastStart } = calendarItems(text, source)
    const known = new Set(knownIds)
    const recent = new Set(filterByDateWindow(items, days, source.now))
    const shown = items.filter(item => recent.has(item) || known.has(item.id))
    if (shown.length > 0 || (items.length === 0 && lastStart === Number.NEGATIVE_INFINITY)) return shown
    // A series that ended years ago has no items any more, though `days` may allow them. One that begins in more than a year
    // has none yet.
    if (lastStart > dayNumber(toDateKey(source.now))) return 'icalTooEarly'
    return days > 0 ? 'icalTooOld' : 'icalSeriesOver'
  },

  /** Null when nothing is kept from this address. */
  async readTodos(id: string, address: string, now: Date) {
    const text = await textOf(id, address)
    return text === undefined ? null : calendarItems(text, { now, asTaskCalendar: true })
  },
}

export type CalendarTexts = typeof calendarTexts
