import { useAppContext } from '../../core'
import { JournalPage } from '../journal/JournalPage'
import { buildJournalEntries } from '../journal/journalEntries'
import { useShellNotes } from '../journal/useShellNotes'
import { useShell } from '../useShell'

/** The journal with the shell's records. */
export function JournalTab() {
  const { dailyNotes, darkMode } = useAppContext()
  const { journalMeta, profile, isJournalDark, journalEntryId, setJournalEntryId, showShellToast } = useShell()
  const { saveJournalEntry, patchJournalEntry, deleteJournalEntry } = useShellNotes()
  return (
    <JournalPage
      entries={buildJournalEntries(dailyNotes, journalMeta)}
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
