import { type MergeRules, mergeMaps } from '../../core'
import { changedFields } from '../../lib/changedFields'
import { dayAtNoon, toDateKey } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import { mergeText } from '../../lib/mergeText'
import type { JournalMeta, JournalMetaRecord } from '../calmRecords'
import { recordOfDay } from './journalEntries'

// How the journal's records change. The text of a day's note stands in the planner's daily notes; what is kept here
// belongs to it.

/** A deletion leaves its two stamps, and nothing of what was written. */
function settled(key: string, record: JournalMetaRecord): JournalMetaRecord {
  const { deletedAt, updatedAt, ownerSyncId } = record
  if (deletedAt) return { deletedAt, updatedAt, ...(ownerSyncId && { ownerSyncId }) }
  if (!isDayNote(key) || record.text === undefined) return record
  const { text: _, ...fields } = record
  return fields
}

/** The fields bring their own stamp. Texts that earlier versions have left in other records go with this change. */
export function withPatchedEntry(meta: JournalMeta, id: string, fields: JournalMetaRecord): JournalMeta {
  const records = Object.entries(meta).map(([key, record]) => [key, settled(key, record)] as const)
  const others: JournalMeta = Object.fromEntries(records)
  return { ...others, [id]: settled(id, { ...others[id], deletedAt: null, ...fields }) }
}

const withRecord = (meta: JournalMeta, key: string, fields: JournalMetaRecord, now: Date): JournalMeta =>
  withPatchedEntry(meta, key, { ...fields, updatedAt: stampAfter(now, meta[key]?.updatedAt) })

/** Whether writing the fields would make the record another one. */
export const hasChanged = (record: JournalMetaRecord | undefined, fields: JournalMetaRecord) =>
  Object.keys(changedFields(record ?? {}, fields)).length > 0

/** To follow each save of a day's note. What was begun before midnight was written then. */
export function withSavedNote(
  meta: JournalMeta,
  date: string,
  text: string,
  fields: JournalMetaRecord,
  now: Date,
  begunAt = now.toISOString(),
) {
  const firstSaved = text.trim() ? { createdAt: recordOfDay(meta, date).createdAt ?? begunAt } : {}
  return withRecord(meta, date, { ...fields, ...firstSaved }, now)
}

/** What a form of the diary hands over: of an entry that is there already, only what was changed. */
export interface JournalDraft extends Pick<JournalMetaRecord, 'city' | 'weather' | 'timeZone' | 'weatherCapturedAt'> {
  /** Absent for a new entry. */
  id?: string
  /** The entry stands for a day's note. */
  legacy: boolean
  date: string
  text: string
  /** When its first letter was typed. */
  begunAt?: string
}

/** Saves an entry of the journal's own. Begun on another day than its own, it stands under that day's noon. */
export function withSavedEntry(
  meta: JournalMeta,
  id: string,
  { begunAt, ...draft }: JournalDraft,
  now: Date,
): JournalMeta {
  const record = meta[id]
  if (record && !record.deletedAt && !hasChanged(record, draft)) return meta
  const isOfItsDay = (moment: Date) => toDateKey(moment) === draft.date
  const moment = [now, new Date(begunAt ?? now)].find(isOfItsDay) ?? dayAtNoon(draft.date)
  const createdAt = (record?.date === draft.date && record.createdAt) || moment.toISOString()
  return withRecord(meta, id, { ...draft, id, createdAt }, now)
}

/** The record stays, so that other devices learn of the deletion. */
export const withDeletedEntry = (meta: JournalMeta, id: string, now: Date): JournalMeta =>
  withRecord(meta, id, { deletedAt: stampAfter(now, meta[id]?.updatedAt) }, now)

export const withTurnedPin = (meta: JournalMeta, date: string, now: Date): JournalMeta =>
  withRecord(meta, date, { pinned: !meta[date]?.pinned }, now)

// Undo

export const isDayNote = (id: string) => !id.startsWith('entry:')

export interface EntryState {
  /** Of a day's note; an entry of the journal's own has its text in the record. */
  text: string
  record: JournalMetaRecord
}
export interface EntryChange {
  from: EntryState
  to: EntryState
}

const textOf = ({ text, record }: EntryState) => text || record.text

/** Of what has been written since, nothing goes. */
const takeBack: MergeRules = {
  prefer: () => undefined,
  conflict(before = '', present = '', made = '', name) {
    if (name === 'text') return mergeText(String(made), String(before), String(present))
    return name === 'deletedAt' ? before || null : present || before
  },
}

/** The entry without the change. Null when it was deleted since, or when that would delete what was written since. */
export function withoutChange({ from, to }: EntryChange, present: EntryState): EntryState | null {
  const [before, made, now] = [from, to, present].map(textOf)
  if (made && (!now || (!before && now !== made))) return null
  return mergeMaps({ ...to }, { ...from }, { ...present }, takeBack) as unknown as EntryState
}

/** The record in place of the present one. */
export const withRecordAgain = (meta: JournalMeta, id: string, record: JournalMetaRecord, now: Date): JournalMeta =>
  record.deletedAt || !(record.text || isDayNote(id))
    ? withDeletedEntry(meta, id, now)
    : withRecord({ ...meta, [id]: { updatedAt: meta[id]?.updatedAt } }, id, { ...record, deletedAt: null }, now)
