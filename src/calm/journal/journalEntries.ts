import { dayAtNoon, isValidCivilDate } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { oncePerRecord } from '../../lib/oncePerRecord'
import { queryPattern } from '../../lib/queryPattern'
import { dailyNoteText } from '../../tasks'
import type { DayNotes, JournalComment, JournalMeta, JournalMetaRecord } from '../calmRecords'

// What the journal lists: the notes of days, and entries of its own.

export interface JournalEntry extends JournalMetaRecord {
  id: string
  date: string
  text: string
  legacy: boolean
}

const isText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''

/** What belongs to the note of a day. A note written after a deletion is a new one, and inherits nothing. */
export const recordOfDay = (meta: JournalMeta, date: string): JournalMetaRecord => {
  const record = meta[date]
  return record && !record.deletedAt ? record : {}
}

function noteEntries(notes: DayNotes, meta: JournalMeta): JournalEntry[] {
  return Object.entries(notes).flatMap(([date, note]) => {
    const text = dailyNoteText(note)
    const deletedAt = meta[date]?.deletedAt
    const lastModified = (typeof note === 'object' && note?.lastModified) || ''
    if (!isValidCivilDate(date) || !isText(text) || (deletedAt && deletedAt >= lastModified)) return []
    const record = recordOfDay(meta, date)
    const createdAt = record.createdAt || lastModified || `${date}T12:00:00`
    return [{ ...record, id: date, date, text, legacy: true, createdAt }]
  })
}

function ownEntries(meta: JournalMeta): JournalEntry[] {
  return Object.entries(meta).flatMap(([id, record]) =>
    id.startsWith('entry:') && !record?.deletedAt && isValidCivilDate(record?.date) && isText(record.text)
      ? [{ ...record, id, date: record.date, text: record.text, legacy: false }]
      : [],
  )
}

const descending = (a = '', b = '') => (a < b ? 1 : a > b ? -1 : 0)

const pinnedThenLatest = (a: JournalEntry, b: JournalEntry) =>
  Number(Boolean(b.pinned)) - Number(Boolean(a.pinned)) ||
  descending(a.date, b.date) ||
  descending(a.createdAt, b.createdAt) ||
  descending(a.id, b.id)

// Outlasts the page, which is left and opened again far more often than a note changes.
const entriesOf = oncePerRecord((notes: DayNotes) =>
  oncePerRecord((meta: JournalMeta) => [...noteEntries(notes, meta), ...ownEntries(meta)].sort(pinnedThenLatest)),
)

export const buildJournalEntries = (notes: DayNotes, meta: JournalMeta): JournalEntry[] => entriesOf(notes)(meta)

/** The day as the cards write it, and as it is said with its year. */
function dayNames(date: string): string[] {
  const [year, month, day] = date.split('-').map(Number)
  return [`${month}月${day}日`, `${year}年${month}月${day}日`]
}

export function findEntries(entries: JournalEntry[], search: string, likedOnly: boolean): JournalEntry[] {
  const typed = search.trim()
  const wanted = queryPattern(typed)
  return entries.filter(
    ({ liked, text, date, city = '' }) =>
      (liked || !likedOnly) &&
      (wanted.test(`${text} ${date} ${city}`) || dayNames(date).some(name => name.startsWith(typed))),
  )
}

/** The private notes of an entry, oldest first. */
export const commentsOf = ({ comments }: Pick<JournalEntry, 'comments'>): JournalComment[] =>
  Object.values(comments ?? {})
    .filter(comment => isText(comment?.text))
    .sort((a, b) => descending(b.createdAt, a.createdAt))

function formatIn(timeZone: string | undefined, options: Intl.DateTimeFormatOptions, moment: Date): string {
  try {
    return formatDateForLocale(moment, { ...options, timeZone }, 'zh-CN')
  } catch {
    // A zone that this device doesn't know.
    return formatDateForLocale(moment, options, 'zh-CN')
  }
}

export const hours: Intl.DateTimeFormatOptions = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' }

export const dateAndTime: Intl.DateTimeFormatOptions = { year: 'numeric', month: '2-digit', day: '2-digit', ...hours }

type TimedEntry = Pick<JournalMetaRecord, 'createdAt' | 'date' | 'timeZone'>

/**
 * The day that an entry is for, and the hour at which it was written, as it was there. What has no date of its own is of
 * the day on which it was written.
 */
export function formatEntryTime({ createdAt, date = '', timeZone }: TimedEntry, options: Intl.DateTimeFormatOptions) {
  const moment = createdAt ? new Date(createdAt) : dayAtNoon(date)
  if (Number.isNaN(moment.getTime())) return date
  if (!date) return formatIn(timeZone || undefined, options, moment)
  const hour = formatIn(timeZone || undefined, hours, moment)
  return formatIn('UTC', options, new Date(`${date}T${hour}Z`))
}
