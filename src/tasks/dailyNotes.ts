import { stampAfter } from '../lib/mergeStamp'
import { mergeText } from '../lib/mergeText'
import { flag, mapOf, record, text, type ValueOf } from '../lib/recordKinds'

const dailyNoteKind = record(
  {
    /** Empty for a deleted note. */
    text,
    lastModified: text,
    /** The entry of an emptied note stays, so that other devices learn of it. */
    deleted: flag,
    /** The text stands as it was read from the vault. */
    fromObsidian: flag,
    /** The vault's text that the typing began with: how it differs is yet to be written there. */
    typedOver: text,
  },
  [],
  { text: '' },
)
export type DailyNote = ValueOf<typeof dailyNoteKind>

/** By date. Older versions stored the bare text. */
export const dailyNotesKind = mapOf(
  (note, leftOut) => (text(note) as DailyNote | undefined) ?? dailyNoteKind(note, leftOut),
)
export type DailyNotes = ValueOf<typeof dailyNotesKind>

/** Older versions stored the bare text. */
export function dailyNoteText(note: DailyNote | string | undefined): string {
  if (typeof note === 'string') return note
  return (!note?.deleted && note?.text) || ''
}

/**
 * `base`: the stored text that the typed one began with. What has come into the note since then stays. Of a note that only the
 * vault holds, nothing is stored.
 */
export function withDailyNote(notes: DailyNotes, date: string, typed: string, now: Date, base?: string): DailyNotes {
  const before = notes[date]
  const text = base === undefined || !before ? typed : mergeText(base, typed, dailyNoteText(before))
  const lastModified = stampAfter(now, before?.lastModified)
  const typedOver = before ? (before.fromObsidian ? dailyNoteText(before) : before.typedOver) : base || undefined
  const note = text.trim() ? { text, lastModified } : { text: '', lastModified, deleted: true }
  return { ...notes, [date]: typedOver === undefined ? note : { ...note, typedOver } }
}

export const hasNoteText = (note: DailyNote | undefined) => dailyNoteText(note).trim() !== ''
