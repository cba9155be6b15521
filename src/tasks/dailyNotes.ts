import { stampAfter } from '../lib/mergeStamp'
import { mergeText } from '../lib/mergeText'

export interface DailyNote {
  /** Empty for a deleted note. */
  text: string
  lastModified: string
  /** The entry of an emptied note stays, so that other devices learn of it. */
  deleted?: boolean
  /** As it was read from the vault. */
  fromObsidian?: boolean
}

/** By date. */
export type DailyNotes = Record<string, DailyNote>

/** Older versions stored the bare text. */
export function dailyNoteText(note: DailyNote | string | undefined): string {
  if (typeof note === 'string') return note
  return (!note?.deleted && note?.text) || ''
}

/** `base`: the stored text that the typed one began with. What has come into the note since then stays. */
export function withDailyNote(notes: DailyNotes, date: string, typed: string, now: Date, base?: string): DailyNotes {
  const text = base === undefined ? typed : mergeText(base, typed, dailyNoteText(notes[date]))
  const lastModified = stampAfter(now, notes[date]?.lastModified)
  return { ...notes, [date]: text.trim() ? { text, lastModified } : { text: '', lastModified, deleted: true } }
}

export const hasNoteText = (note: DailyNote | undefined) => dailyNoteText(note).trim() !== ''
