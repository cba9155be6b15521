/*
 * Renders a day's note with its signature, place, weather and time. The text comes from the daily
 * note; where that is empty, the day's journal entry stands in, but only for the time and for a
 * hint that the day was written about elsewhere. The `dark` or `light` class on the article sets
 * the colours of this card alone.
 */
import { Clock } from 'lucide-react'
import { dailyNoteText } from '../../tasks'
import { shownNoteText } from '../../vaultText'
import type { DayNote, JournalMetaRecord } from '../calmRecords'
import { JournalEntryHeader } from '../journal/JournalEntryHeader'
import { dateAndTime, formatEntryTime } from '../journal/journalEntries'
import { useJournalEntries } from '../journal/useJournalEntries'
import { useCalm } from '../useCalm'

interface CalmJournalCardProps {
  date: string
  /**
   * Undefined for a day that has no note; the card then shows a hint in place of the text.
   */
  note: DayNote | undefined
  meta: JournalMetaRecord
}

/** A day's note as a signed card, by night or by day as the user has chosen for the journal. */
export function ShellJournalCard({ date, note, meta }: CalmJournalCardProps) {
  const { profile, isJournalDark } = useCalm()
  // Takes the first entry of that date, or undefined when the journal has none.
  const inJournal = useJournalEntries().find(entry => entry.date === date)
  const text = shownNoteText(dailyNoteText(note))
  // The meta record's time goes first, then the note's last change. A note may also be plain text
  // without a time, and since `typeof null` is "object" too, the `?.` is needed. The empty string
  // makes the footer show its invitation.
  const createdAt = meta.createdAt || (typeof note === 'object' && note?.lastModified) || ''
  // An emptied note still has its time.
  const written = text ? { ...meta, date, createdAt } : inJournal
  return (
    <article
      className={`${isJournalDark ? 'dark' : 'light'} grid grid-cols-1 gap-4 rounded-lg border bg-surface p-5 text-ink`}
    >
      <JournalEntryHeader profile={profile} entry={meta} />
      <p className="line-clamp-8 text-lg whitespace-pre-line wrap-anywhere">
        {text || (inJournal ? '这一天写在“日记”里。' : '还没有写下这一天。')}
      </p>
      <footer className="flex flex-wrap items-center justify-between gap-x-4 border-t pt-3 text-sm text-soft">
        {(meta.city || meta.weather) && (
          <span className="min-w-0 truncate">
            ☁ {meta.city} {meta.weather}
          </span>
        )}
        <span className="flex items-center gap-1.5 tabular-nums">
          <Clock size={14} aria-hidden />
          {written?.createdAt ? formatEntryTime(written, dateAndTime) : '写下一句，留下这一刻'}
        </span>
      </footer>
    </article>
  )
}
