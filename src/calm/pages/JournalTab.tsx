/*
 * Connects the journal page to the calm layout: entries and the selection flow down as props, and
 * saving, patching and deleting go back through the commands of `useCalmNotes`.
 */
import { useAppContext } from '../../core'
import { JournalPage } from '../journal/JournalPage'
import { useCalmNotes } from '../journal/useCalmNotes'
import { useJournalEntries } from '../journal/useJournalEntries'
import { useCalm } from '../useCalm'

/** The journal with the calm layout's records. */
export function JournalTab() {
  const { darkMode } = useAppContext()
  const entries = useJournalEntries()
  // Either flag is enough to darken the journal: its own, or the dark mode of the whole app.
  const { profile, isJournalDark, journalEntryId, setJournalEntryId, showShellToast } = useCalm()
  const { saveJournalEntry, patchJournalEntry, deleteJournalEntry } = useCalmNotes()
  return (
    <JournalPage
      entries={entries}
      profile={profile}
      dark={isJournalDark || darkMode}
      selectedId={journalEntryId}
      onSelect={setJournalEntryId}
      onSave={saveJournalEntry}
      onPatch={patchJournalEntry}
      onDelete={deleteJournalEntry}
      notify={showShellToast}
    />
  )
}
