import type { HushProfile } from '../accounts'
import type { FocusLog } from '../routines'
import type { DailyNote } from '../tasks'

// What the planner shell keeps beside the planner's own lists. Dates are local "YYYY-MM-DD", instants ISO texts.

/** Older data hold a day's note as the bare text. */
export type DayNote = DailyNote | string
/** By date. */
export type DayNotes = Record<string, DayNote>

/** The notes that the user leaves to themselves under a journal entry. */
export interface JournalComment {
  id: string
  text: string
  createdAt: string
}

/**
 * Under a date: what belongs to that day's note, whose text stays in the daily notes. Under "entry:" and a UUID: an entry
 * of its own, which exists only here.
 */
export interface JournalMetaRecord {
  id?: string
  date?: string
  text?: string
  /** The entry stands for a day's note. */
  legacy?: boolean
  city?: string
  weather?: string
  /** Where the entry was written, as an IANA name. */
  timeZone?: string
  weatherCapturedAt?: string
  pinned?: boolean
  liked?: boolean
  comments?: Record<string, JournalComment>
  createdAt?: string
  updatedAt?: string
  deletedAt?: string | null
}
export type JournalMeta = Record<string, JournalMetaRecord>

/** Under the id of a goal or project. Those made elsewhere have neither category nor priority. */
export type PlanMeta = Record<string, { category?: string; priority?: number; started: boolean; updatedAt: string }>

/** Under "YYYY" or "YYYY-MM". */
export type PeriodNotes = Record<string, { text: string; updatedAt: string }>

/** Under the id of the block of focused work that it records. */
interface FocusRecord {
  id: string
  date: string
  minutes: number
  updatedAt: string
}
export type FocusRecords = Record<string, FocusRecord>

/** A running block; its moments are milliseconds since the epoch. */
export interface FocusSession {
  id: string
  minutes: number
  startsAt: number
  endsAt: number
}

/** Every stored key of the shell. */
export interface ShellRecords {
  'hush-profile': HushProfile
  'hush-journal-meta': JournalMeta
  'hush-plan-meta': PlanMeta
  'hush-period-notes': PeriodNotes
  'hush-focus-records': FocusRecords
  /** The focus log without the focus records; null until the shell has first seen a log. */
  'hush-focus-base': FocusLog | null
  'hush-focus-session': FocusSession | null
  'hush-theme': 'light' | 'dark' | 'system'
  'hush-journal-dark': boolean
  'hush-hide-done': boolean
}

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
