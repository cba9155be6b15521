import { useAppContext, useCommands, useSyncContext } from '../../core'
import { dailyNoteText } from '../../tasks'
import type { JournalMetaRecord } from '../shellRecords'
import { useShell } from '../useShell'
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

export const dailyNotesKey = 'dar-adarave-daily-notes'

/**
 * What the shell does with the notes of the days and with the journal. Each answers whether it is kept: what the store
 * refuses has to stay where it was typed.
 */
export function useShellNotes() {
  const { setDailyNotes, updateDailyNote } = useAppContext()
  const { saveData } = useSyncContext()
  const { setJournalMeta } = useShell()

  const isNewText = (date: string, text: string) => text !== dailyNoteText(setDailyNotes.now()[date])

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
      const isStored = !entry.legacy || storeNote(entry.date, '')
      return setJournalMeta(meta => withDeletedEntry(meta, entry.id, new Date())) && isStored
    },
    turnJournalPin: (date: string) => setJournalMeta(meta => withTurnedPin(meta, date, new Date())),
  })
}
