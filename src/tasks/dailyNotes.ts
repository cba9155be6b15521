import { stampAfter } from '../lib/mergeStamp'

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

export function withDailyNote(notes: DailyNotes, date: string, text: string, now: Date): DailyNotes {
  const lastModified = stampAfter(now, notes[date]?.lastModified)
  return { ...notes, [date]: text.trim() ? { text, lastModified } : { text: '', lastModified, deleted: true } }
}

export const hasNoteText = (note: DailyNote | undefined) => !note?.deleted && Boolean(note?.text?.trim())
