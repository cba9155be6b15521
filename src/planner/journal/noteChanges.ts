import { dayAtNoon, toDateKey } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import type { JournalMeta, JournalMetaRecord } from '../shellRecords'

// How the journal's records change. The text of a day's note stands in the planner's daily notes; what is kept here
// belongs to it.

function withRecord(meta: JournalMeta, key: string, fields: JournalMetaRecord, now: Date): JournalMeta {
  const previous = meta[key]
  return { ...meta, [key]: { ...previous, ...fields, updatedAt: stampAfter(now, previous?.updatedAt) } }
}

/** To follow each save of a day's note. */
export function withSavedNote(meta: JournalMeta, date: string, text: string, fields: JournalMetaRecord, now: Date) {
  const firstSaved = text.trim() ? { createdAt: meta[date]?.createdAt ?? now.toISOString() } : {}
  return withRecord(meta, date, { ...fields, deletedAt: null, ...firstSaved }, now)
}

/** What the journal's editor hands over: the fields that it shows, and no others. */
export interface JournalDraft {
  /** Absent for a new entry. */
  id?: string
  /** The entry stands for a day's note. */
  legacy: boolean
  date: string
  text: string
  city: string
  weather: string
  timeZone: string
  weatherCapturedAt?: string
}

/** Saves an entry of the journal's own. One for another day than today stands under that day's noon. */
export function withSavedEntry(meta: JournalMeta, id: string, draft: JournalDraft, now: Date): JournalMeta {
  const { date, createdAt } = meta[id] ?? {}
  const moment = draft.date === toDateKey(now) ? now : dayAtNoon(draft.date)
  const standsUnder = (date === draft.date && createdAt) || moment.toISOString()
  return withRecord(meta, id, { ...draft, id, createdAt: standsUnder, deletedAt: null }, now)
}

/** The fields bring their own stamp. */
export const withPatchedEntry = (meta: JournalMeta, id: string, fields: JournalMetaRecord): JournalMeta => ({
  ...meta,
  [id]: { ...meta[id], ...fields },
})

/** The record stays, so that other devices learn of the deletion. */
export const withDeletedEntry = (meta: JournalMeta, id: string, now: Date): JournalMeta =>
  withRecord(meta, id, { deletedAt: stampAfter(now, meta[id]?.updatedAt) }, now)

export const withTurnedPin = (meta: JournalMeta, date: string, now: Date): JournalMeta =>
  withRecord(meta, date, { pinned: !meta[date]?.pinned }, now)
