import { useAppContext } from '../../core'
import { useCalm } from '../useCalm'
import { buildJournalEntries, type JournalEntry } from './journalEntries'

/** All that the journal holds, as every page counts and lists it. */
export function useJournalEntries(): JournalEntry[] {
  const { dailyNotes } = useAppContext()
  const { journalMeta } = useCalm()
  return buildJournalEntries(dailyNotes, journalMeta)
}

/** Outside the journal, a day's note opens in a dialog of its own. */
export function useEntryOpener() {
  const { openDialog, setPage, setJournalEntryId } = useCalm()
  return (entry: JournalEntry) => {
    if (entry.legacy) return openDialog({ type: 'journal', date: entry.date })
    setJournalEntryId(entry.id)
    setPage('journal')
  }
}
