/*
 * Shows one day's note with the profile's name above it and place, weather and time below. The
 * text comes from the note, the pin, city and weather from the journal's record of that day, and
 * the profile and the choice of dark or light from the shell. The card keeps no state, and a day
 * without text or time gets a prompt in its place.
 */
import { Clock, Pin } from 'lucide-react'
import { dateAndTime, formatEntryTime } from './journal/journalEntries'
import { ProfileAvatar } from './ProfileAvatar'
import { dailyNoteText } from './periodFigures'
import type { DayNote, JournalMetaRecord } from './shellRecords'
import { useShell } from './useShell'

interface ShellJournalCardProps {
  note: DayNote | undefined
  meta: JournalMetaRecord
}

/** A day's note as a signed card, by night or by day as the user has chosen for the journal. */
export function ShellJournalCard({ note, meta }: ShellJournalCardProps) {
  const { profile, isJournalDark } = useShell()
  // The record's own time goes first, then the note's last change, which a note that isn't an
  // object can't give. An empty string counts as missing at each step and in the end brings up the
  // prompt in the footer.
  const createdAt = meta.createdAt || (typeof note === 'object' && note.lastModified) || ''
  return (
    <article
      className={`${isJournalDark ? 'dark' : 'light'} grid grid-cols-1 gap-4 rounded-lg border bg-surface p-5 text-ink`}
    >
      <header className="flex items-center gap-3">
        <ProfileAvatar profile={profile} />
        <span className="grid min-w-0 grow leading-normal">
          <b className="truncate font-semibold">{profile.nickname}</b>
          <span className="truncate text-sm text-soft">@{profile.handle}</span>
        </span>
        {meta.pinned && (
          <span className="flex shrink-0 items-center gap-1 text-sm text-gold">
            <Pin size={14} aria-hidden />
            置顶
          </span>
        )}
      </header>
      <p className="max-h-72 overflow-y-auto text-lg whitespace-pre-line wrap-anywhere">
        {dailyNoteText(note) || '还没有写下这一天。'}
      </p>
      <footer className="flex flex-wrap items-center justify-between gap-x-4 border-t pt-3 text-sm text-soft">
        {(meta.city || meta.weather) && (
          <span>
            ☁ {meta.city} {meta.weather}
          </span>
        )}
        <span className="flex items-center gap-1.5 tabular-nums">
          <Clock size={14} aria-hidden />
          {createdAt ? formatEntryTime({ ...meta, createdAt }, dateAndTime) : '写下一句，留下这一刻'}
        </span>
      </footer>
    </article>
  )
}
