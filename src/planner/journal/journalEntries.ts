import { dayAtNoon, isValidCivilDate } from '../../lib/civilDate'
import { oncePerRecord } from '../../lib/oncePerRecord'
import { dailyNoteText } from '../../tasks'
import type { DayNotes, JournalComment, JournalMeta, JournalMetaRecord } from '../shellRecords'

// What the journal lists: the notes of days, and entries of its own.

export interface JournalEntry extends JournalMetaRecord {
  id: string
  date: string
  text: string
  legacy: boolean
}

const isText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''

function noteEntries(notes: DayNotes, meta: JournalMeta): JournalEntry[] {
  return Object.entries(notes).flatMap(([date, note]) => {
    const text = dailyNoteText(note)
    const record = meta[date]
    const lastModified = (typeof note === 'object' && note?.lastModified) || ''
    // A note written after the deletion is a new one.
    const isDeleted = Boolean(record?.deletedAt && record.deletedAt >= lastModified)
    if (!isValidCivilDate(date) || !isText(text) || isDeleted) return []
    const createdAt = record?.createdAt || lastModified || `${date}T12:00:00`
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
  descending(a.createdAt, b.createdAt) ||
  descending(a.id, b.id)

// Outlasts the page, which is left and opened again far more often than a note changes.
const entriesOf = oncePerRecord((notes: DayNotes) =>
  oncePerRecord((meta: JournalMeta) => [...noteEntries(notes, meta), ...ownEntries(meta)].sort(pinnedThenLatest)),
)

export const buildJournalEntries = (notes: DayNotes, meta: JournalMeta): JournalEntry[] => entriesOf(notes)(meta)

export function findEntries(entries: JournalEntry[], search: string, likedOnly: boolean): JournalEntry[] {
  const wanted = search.toLowerCase()
  return entries.filter(
    ({ liked, text, date, city = '' }) =>
      (liked || !likedOnly) && (!wanted || `${text} ${date} ${city}`.toLowerCase().includes(wanted)),
  )
}

/** The private notes of an entry, oldest first. */
export const commentsOf = ({ comments }: Pick<JournalEntry, 'comments'>): JournalComment[] =>
  Object.values(comments ?? {})
    .filter(comment => isText(comment?.text))
    .sort((a, b) => descending(b.createdAt, a.createdAt))

// Making a format takes longer than using it, and a year's journal shows thousands of times.
const formats = new Map<string, Intl.DateTimeFormat>()

function formatFor(options: Intl.DateTimeFormatOptions, timeZone?: string): Intl.DateTimeFormat {
  const key = JSON.stringify([options, timeZone])
  const known = formats.get(key)
  if (known) return known
  let format: Intl.DateTimeFormat
  try {
    format = new Intl.DateTimeFormat('zh-CN', { ...options, timeZone })
  } catch {
    // A zone that this device doesn't know.
    format = new Intl.DateTimeFormat('zh-CN', options)
  }
  formats.set(key, format)
  return format
}

export const dateAndTime: Intl.DateTimeFormatOptions = {
  year: 'numeric',
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
}

type TimedEntry = Pick<JournalMetaRecord, 'createdAt' | 'date' | 'timeZone'>

/** When the entry was written, as it was there. */
export function formatEntryTime({ createdAt, date = '', timeZone }: TimedEntry, options: Intl.DateTimeFormatOptions) {
  const moment = createdAt ? new Date(createdAt) : dayAtNoon(date)
  return Number.isNaN(moment.getTime()) ? date : formatFor(options, timeZone || undefined).format(moment)
}
