/*
 * Connects the journal page to its data: the entries come from one hook, the functions that write
 * them from another, and the selected entry from the shell's shared state, so nothing is held
 * here. The page is dark as soon as either the journal's own setting or the app's dark mode is on.
 */
import { useAppContext } from '../../core'
import { JournalPage } from '../journal/JournalPage'
import { useJournalEntries } from '../journal/useJournalEntries'
import { useShellNotes } from '../journal/useShellNotes'
import { useShell } from '../useShell'

/** The journal with the shell's records. */
export function JournalTab() {
  const { darkMode } = useAppContext()
  const entries = useJournalEntries()
  const { profile, isJournalDark, journalEntryId, setJournalEntryId, showShellToast } = useShell()
  const { saveJournalEntry, patchJournalEntry, deleteJournalEntry } = useShellNotes()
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
