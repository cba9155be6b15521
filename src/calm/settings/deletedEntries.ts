import type { HushBackupFile } from '../../accounts'
import { stampAfter } from '../../lib/mergeStamp'
import { dailyNoteText } from '../../tasks'
import { calmRecordKinds, type DayNotes, type JournalMeta } from '../calmRecords'
import { buildJournalEntries } from '../journal/journalEntries'

// Diary entries of a file that were deleted here. The deletion is later than the file: without new stamps it would win.

interface Diary {
  notes: DayNotes
  meta: JournalMeta
}

const readDiary = ({ payload }: HushBackupFile): Diary => ({
  notes: JSON.parse(payload['dar-adarave-daily-notes'] ?? '{}'),
  meta: calmRecordKinds['hush-journal-meta'](JSON.parse(payload['hush-journal-meta'] ?? '{}')) ?? {},
})

/** When an entry was deleted, if it was. */
function deletionOf({ notes, meta }: Diary, id: string): string | null | undefined {
  const note = notes[id]
  return meta[id]?.deletedAt ?? (typeof note === 'object' && note.deleted ? note.lastModified : undefined)
}

export function deletedEntryIds(backup: HushBackupFile, own: Diary): string[] {
  const file = readDiary(backup)
  const present = new Set(buildJournalEntries(own.notes, own.meta).map(({ id }) => id))
  const ids = buildJournalEntries(file.notes, file.meta).map(({ id }) => id)
  return ids.filter(id => !present.has(id) && deletionOf(own, id))
}

/** The file, with these entries as if they had been written now. */
export function withEntriesBack<File extends HushBackupFile>(backup: File, ids: string[], own: Diary, now: Date): File {
  const { notes, meta } = readDiary(backup)
  for (const id of ids) {
    const stamp = stampAfter(now, deletionOf(own, id))
    if (notes[id]) notes[id] = { text: dailyNoteText(notes[id]), lastModified: stamp }
    meta[id] = { ...meta[id], deletedAt: null, updatedAt: stamp }
  }
  const diary = { 'dar-adarave-daily-notes': JSON.stringify(notes), 'hush-journal-meta': JSON.stringify(meta) }
  return { ...backup, payload: { ...backup.payload, ...diary } }
}
