import type { HushBackupFile } from '../../accounts'
import { stampAfter } from '../../lib/mergeStamp'
import { type DailyNotes, dailyNoteText, type NotesReader, seenNotes, withSeenNotes } from '../../tasks'
import { calmRecordKinds, type DayNotes, type JournalMeta } from '../calmRecords'
import { buildJournalEntries } from '../journal/journalEntries'
import { seenMeta, withSeenMeta } from '../journal/ownMeta'

// Diary entries of a file that were deleted here. The deletion is later than the file: without new stamps it would win.

interface Diary {
  notes: DayNotes
  meta: JournalMeta
}

/** What the user of this device sees, by date. */
interface OwnDiary extends Diary {
  reader: NotesReader
}

const readDiary = ({ payload }: HushBackupFile): Diary => ({
  notes: JSON.parse(payload['dar-adarave-daily-notes'] ?? '{}'),
  meta: calmRecordKinds['hush-journal-meta'](JSON.parse(payload['hush-journal-meta'] ?? '{}')) ?? {},
})

const seenIn = ({ notes, meta }: Diary, reader: NotesReader): Diary => ({
  notes: seenNotes(notes as DailyNotes, reader),
  meta: seenMeta(meta, reader),
})

/** When an entry was deleted, if it was. */
function deletionOf({ notes, meta }: Diary, id: string): string | null | undefined {
  const note = notes[id]
  return meta[id]?.deletedAt ?? (typeof note === 'object' && note.deleted ? note.lastModified : undefined)
}

export function deletedEntryIds(backup: HushBackupFile, own: OwnDiary): string[] {
  const file = seenIn(readDiary(backup), own.reader)
  const present = new Set(buildJournalEntries(own.notes, own.meta).map(({ id }) => id))
  const ids = buildJournalEntries(file.notes, file.meta).map(({ id }) => id)
  return ids.filter(id => !present.has(id) && deletionOf(own, id))
}

/** The file, with these entries as if they had been written now. */
export function withEntriesBack<File extends HushBackupFile>(
  backup: File,
  ids: string[],
  own: OwnDiary,
  now: Date,
): File {
  const [file, { reader }] = [readDiary(backup), own]
  const seen = seenIn(file, reader)
  const [notes, meta] = [{ ...seen.notes }, { ...seen.meta }]
  for (const id of ids) {
    const stamp = stampAfter(now, deletionOf(own, id))
    if (notes[id]) notes[id] = { text: dailyNoteText(notes[id]), lastModified: stamp }
    meta[id] = { ...meta[id], deletedAt: null, updatedAt: stamp }
  }
  const before = { ...seen.notes } as DailyNotes
  const diary = {
    'dar-adarave-daily-notes': JSON.stringify(
      withSeenNotes(file.notes as DailyNotes, before, notes as DailyNotes, reader),
    ),
    'hush-journal-meta': JSON.stringify(withSeenMeta(file.meta, meta, reader)),
  }
  return { ...backup, payload: { ...backup.payload, ...diary } }
}
