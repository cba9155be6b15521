/*
 * Lists the journal entries of the selected day's year as buttons that open them. The year is the
 * first four characters of the day, so "2025-03-03" keeps the dates that start with "2025". Each
 * row shows the beginning of the text as `shownNoteText` gives it, and the list keeps the order in
 * which the hook delivers the entries.
 */
import { ChevronRight, NotebookPen } from 'lucide-react'
import { shownNoteText } from '../../vaultText'
import { EmptyState } from '../controls/EmptyState'
import { useEntryOpener, useJournalEntries } from '../journal/useJournalEntries'
import { useCalm } from '../useCalm'

/** The first characters, none of them cut in half. */
const beginningOf = (text: string) => [...text.slice(0, 300)].slice(0, 150).join('')

/** What was written on the days of the selected year. */
export function YearJournals() {
  const { selectedDay } = useCalm()
  const openEntry = useEntryOpener()
  const entries = useJournalEntries()
  // Looks at the entries before the year is applied: the invitation is for a journal in which
  // nothing has been written yet.
  if (entries.length === 0) {
    return (
      <div className="rounded-lg bg-surface py-6 shadow-card">
        <EmptyState icon={NotebookPen}>先去“今日”留下一点随想吧。</EmptyState>
      </div>
    )
  }
  // A row's text is cut twice. The first 300 code units bound the work on a long note, and they
  // hold at least 150 whole characters even if each takes two units, as many emoji do.
  return (
    <ul className="grid grid-cols-1 gap-3">
      {entries
        .filter(({ date }) => date.startsWith(selectedDay.slice(0, 4)))
        .map(entry => (
          <li key={entry.id} data-row>
            <button
              type="button"
              onClick={() => openEntry(entry)}
              className="flex w-full items-center gap-4 rounded-lg bg-surface px-5 py-4 text-left shadow-card transition-shadow hover:shadow-float"
            >
              <span className="min-w-0 grow">
                <span className="block text-sm text-soft tabular-nums">
                  {entry.date}
                  {entry.pinned && <span className="text-gold"> · 置顶</span>}
                </span>
                <span className="line-clamp-3 wrap-anywhere">{beginningOf(shownNoteText(entry.text))}</span>
              </span>
              <ChevronRight size={18} className="shrink-0 text-soft" aria-hidden />
            </button>
          </li>
        ))}
    </ul>
  )
}
