import { profileKind } from '../accounts'
import { civilDate, flag, mapOf, number, orNull, record, text, type ValueOf } from '../lib/recordKinds'
import { focusLogKind } from '../routines'
import type { DailyNote } from '../tasks'

// What the calm layout keeps beside the planner's own lists. Dates are local "YYYY-MM-DD", instants ISO texts.

/** Older data hold a day's note as the bare text. */
export type DayNote = DailyNote | string
/** By date. */
export type DayNotes = Record<string, DayNote>

/** The notes that the user leaves to themselves under a journal entry. */
const journalCommentKind = record({ id: text, text, createdAt: text }, ['id', 'text'])
export type JournalComment = ValueOf<typeof journalCommentKind>

/**
 * Under a date: what belongs to that day's note, whose text stays in the daily notes. Under "entry:" and a UUID: an entry
 * of its own, which exists only here.
 */
const journalMetaKind = record({
  id: text,
  /** Whose entry it is, where several people share the planner. */
  ownerSyncId: text,
  date: civilDate,
  text,
  /** The entry stands for a day's note. */
  legacy: flag,
  city: text,
  weather: text,
  /** Where the entry was written, as an IANA name. */
  timeZone: text,
  weatherCapturedAt: text,
  pinned: flag,
  liked: flag,
  comments: mapOf(journalCommentKind),
  createdAt: text,
  updatedAt: text,
  deletedAt: orNull(text),
})
export type JournalMetaRecord = ValueOf<typeof journalMetaKind>
export type JournalMeta = Record<string, JournalMetaRecord>

/** What the calm layout adds to a plan. Plans made elsewhere have neither category nor priority. */
const planMetaKind = record({ category: text, priority: number, started: flag, updatedAt: text })
/** Under the id of a goal or project. */
export type PlanMeta = Record<string, ValueOf<typeof planMetaKind>>

const periodNoteKind = record({ text, updatedAt: text }, ['text'])
/** Under "YYYY" or "YYYY-MM". */
export type PeriodNotes = Record<string, ValueOf<typeof periodNoteKind>>

const focusRecordKind = record({ id: text, date: civilDate, minutes: number, updatedAt: text }, ['date', 'minutes'])
/** Under the id of the block of focused work that it records. */
export type FocusRecords = Record<string, ValueOf<typeof focusRecordKind>>

/** A running block; its moments are milliseconds since the epoch. */
const focusSessionKind = record({ id: text, minutes: number, startsAt: number, endsAt: number }, [
  'id',
  'minutes',
  'startsAt',
  'endsAt',
])
export type FocusSession = ValueOf<typeof focusSessionKind>

/** Every stored key of the calm layout. */
export const calmRecordKinds = {
  'hush-profile': profileKind,
  'hush-journal-meta': mapOf(journalMetaKind),
  'hush-plan-meta': mapOf(planMetaKind),
  'hush-period-notes': mapOf(periodNoteKind),
  'hush-focus-records': mapOf(focusRecordKind),
  /** The focus log without the focus records; null until the calm layout has first seen a log. */
  'hush-focus-base': orNull(focusLogKind),
  'hush-focus-session': orNull(focusSessionKind),
  'hush-theme': text<'light' | 'dark' | 'system'>,
  'hush-journal-dark': flag,
  'hush-hide-done': flag,
}
export type CalmRecords = { [Key in keyof typeof calmRecordKinds]: ValueOf<(typeof calmRecordKinds)[Key]> }

export const shellCategories = [
  { id: 'health', label: '健康', symbol: '🌿' },
  { id: 'study', label: '学习', symbol: '📚' },
  { id: 'work', label: '工作', symbol: '💼' },
  { id: 'finance', label: '财务', symbol: '🪙' },
  { id: 'family', label: '生活', symbol: '☕️' },
  { id: 'other', label: '其他', symbol: '✦' },
] as const

/** Monday first; `day` counts from 0, Sunday. */
export const shellWeekdays = [
  { day: 1, label: '一' },
  { day: 2, label: '二' },
  { day: 3, label: '三' },
  { day: 4, label: '四' },
  { day: 5, label: '五' },
  { day: 6, label: '六' },
  { day: 0, label: '日' },
] as const
