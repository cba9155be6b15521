import { useAppContext, useCommands, useSyncContext } from '../../core'
import { mergeText } from '../../lib/mergeText'
import { dailyNoteText } from '../../tasks'
import type { JournalMetaRecord } from '../calmRecords'
import { useCalm } from '../useCalm'
import type { JournalEntry } from './journalEntries'
import {
  hasChanged,
  type JournalDraft,
  withDeletedEntry,
  withPatchedEntry,
  withRestoredEntry,
  withSavedEntry,
  withSavedNote,
  withTurnedPin,
} from './noteChanges'

export const dailyNotesKey = 'dar-adarave-daily-notes'

/**
 * What the calm layout does with the notes of the days and with the journal. Each answers whether it is kept: what the
 * store refuses has to stay where it was typed.
 */
export function useCalmNotes() {
  const { setDailyNotes, updateDailyNote, pushUndoAction } = useAppContext()
  const { saveData } = useSyncContext()
  const { setJournalMeta } = useCalm()

  const noteOf = (date: string) => dailyNoteText(setDailyNotes.now()[date])
  const isNewText = (date: string, text: string) => text !== noteOf(date)

  /** Written at once: the page may be about to go, and the user is told when there is no room. */
  function storeNote(date: string, text: string): boolean {
    if (isNewText(date, text)) updateDailyNote(date, text)
    return !saveData().includes(dailyNotesKey)
  }

  /** Where nothing has changed, nothing gets a new stamp. */
  function saveNoteWithMeta(date: string, text: string, fields: JournalMetaRecord = {}, begunAt?: string): boolean {
    const isNew = isNewText(date, text)
    const isStored = storeNote(date, text)
    const isKept = setJournalMeta(meta =>
      isNew || hasChanged(meta[date], fields) ? withSavedNote(meta, date, text, fields, new Date(), begunAt) : meta,
    )
    return isKept && isStored
  }

  /** Answers what undo needs; null when the store refuses. */
  function deleteEntry({ id, date, legacy }: JournalEntry) {
    const deleted = { text: legacy ? noteOf(date) : '', record: {} as JournalMetaRecord }
    const isStored = !legacy || storeNote(date, '')
    const isMarked = setJournalMeta(meta => {
      deleted.record = meta[id] ?? {}
      return withDeletedEntry(meta, id, new Date())
    })
    return isStored && isMarked ? deleted : null
  }

  function restoreEntry(
    { id, date, legacy }: JournalEntry,
    { text, record }: { text: string; record: JournalMetaRecord },
  ) {
    // The day may have another note by now: both stay.
    const isStored = !legacy || storeNote(date, mergeText('', text, noteOf(date)))
    return setJournalMeta(meta => withRestoredEntry(meta, id, record, new Date())) && isStored
  }

  return useCommands({
    saveNoteWithMeta,
    /** The id of the saved entry; null when it is not kept. */
    saveJournalEntry(draft: JournalDraft): string | null {
      if (draft.legacy) {
        const { id, legacy, date, text, begunAt, ...fields } = draft
        return saveNoteWithMeta(date, text, fields, begunAt) ? date : null
      }
      const id = draft.id ?? `entry:${crypto.randomUUID()}`
      return setJournalMeta(meta => withSavedEntry(meta, id, draft, new Date())) ? id : null
    },
    patchJournalEntry: (id: string, fields: JournalMetaRecord) =>
      setJournalMeta(meta => withPatchedEntry(meta, id, fields)),
    deleteJournalEntry(entry: JournalEntry): boolean {
      let deleted = deleteEntry(entry)
      if (!deleted) return false
      pushUndoAction({
        undo: () => ({ ok: deleted !== null && restoreEntry(entry, deleted) }),
        redo() {
          deleted = deleteEntry(entry)
          return { ok: deleted !== null }
        },
      })
      return true
    },
    turnJournalPin: (date: string) => setJournalMeta(meta => withTurnedPin(meta, date, new Date())),
  })
}
