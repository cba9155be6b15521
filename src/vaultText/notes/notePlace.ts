import type { NoteOperation } from './applyNoteOperation'

// Which note an edit is for.

/** A daily note, or a note by the name that a wiki link gives it. */
export type NotePlace = { date: string } | { name: string }

export function placeOf(record: NoteOperation): NotePlace {
  if (record.type === 'wiki_note_write') return { name: record.noteName }
  return record.date && !('noteTask' in record && record.noteTask)
    ? { date: record.date }
    : { name: (record.path ?? '').replace(/\.md$/, '') }
}

export const placeKey = (place: NotePlace) =>
  'date' in place ? place.date : `/${place.name.normalize('NFC').toLowerCase()}`
