import { useAppContext, useCommands, useSyncContext } from '../../core'
import { dailyNoteText } from '../../tasks'
import type { JournalMetaRecord } from '../calmRecords'
import { useCalm } from '../useCalm'
import type { JournalEntry } from './journalEntries'
import {
  hasChanged,
  type JournalDraft,
  withDeletedEntry,
  withPatchedEntry,
  withSavedEntry,
  withSavedNote,
  withTurnedPin,
} from './noteChanges'
import { useEntrySteps } from './useEntrySteps'

export const dailyNotesKey = 'dar-adarave-daily-notes'

/**
 * What the calm layout does with the notes of the days and with the journal. Each answers whether it is kept: what the
 * store refuses has to stay where it was typed.
 */
export function useCalmNotes() {
  const { dailyNotesNow, updateDailyNote } = useAppContext()
  const { saveData } = useSyncContext()
  const { setJournalMeta } = useCalm()

  const noteOf = (date: string) => dailyNoteText(dailyNotesNow()[date])
  const isNewText = (date: string, text: string) => text !== noteOf(date)

  /** Written at once: the page may be about to go, and the user is told when there is no room. */
  function storeNote(date: string, text: string): boolean {
    if (isNewText(date, text)) updateDailyNote(date, text)
    return !saveData().includes(dailyNotesKey)
  }
  const asStep = useEntrySteps(storeNote)

  /** Where nothing has changed, nothing gets a new stamp. */
  function saveNoteWithMeta(date: string, text: string, fields: JournalMetaRecord = {}, begunAt?: string): boolean {
    const isNew = isNewText(date, text)
    const isStored = storeNote(date, text)
    const isKept = setJournalMeta(meta =>
      isNew || hasChanged(meta[date], fields) ? withSavedNote(meta, date, text, fields, new Date(), begunAt) : meta,
    )
    return isKept && isStored
  }

  function deleteEntry({ id, date, legacy }: JournalEntry): boolean {
    // Before the note's own deletion: what a merge brings back of the note is later than that, and has to be seen.
    const now = new Date()
    const isStored = !legacy || storeNote(date, '')
    return setJournalMeta(meta => withDeletedEntry(meta, id, now)) && isStored
  }

  return useCommands({
    /** For a text that is saved while it is being written. */
    saveNoteWithMeta: (date: string, text: string) => asStep(date, () => saveNoteWithMeta(date, text), true),
    /** The id of the saved entry; null when it is not kept. */
    saveJournalEntry(draft: JournalDraft): string | null {
      const id = draft.legacy ? draft.date : (draft.id ?? `entry:${crypto.randomUUID()}`)
      const isKept = asStep(id, () => {
        if (!draft.legacy) return setJournalMeta(meta => withSavedEntry(meta, id, draft, new Date()))
        const { id: _, legacy, date, text, begunAt, ...fields } = draft
        return saveNoteWithMeta(date, text, fields, begunAt)
      })
      return isKept ? id : null
    },
    patchJournalEntry: (id: string, fields: JournalMetaRecord) =>
      asStep(id, () => setJournalMeta(meta => withPatchedEntry(meta, id, fields))),
    deleteJournalEntry: (entry: JournalEntry) => asStep(entry.id, () => deleteEntry(entry)),
    turnJournalPin: (date: string) => asStep(date, () => setJournalMeta(meta => withTurnedPin(meta, date, new Date()))),
  })
}
