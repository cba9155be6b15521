/*
 * Draws the top line of an entry: the profile on the left, the pin mark and, in a list, the date
 * on the right. The date takes two calls of formatEntryTime, with month, day and weekday above and
 * the year below, beside the pin.
 */
import { Pin } from 'lucide-react'
import type { HushProfile } from '../../accounts'
import type { JournalMetaRecord } from '../calmRecords'
import { ProfileAvatar } from '../profile/ProfileAvatar'
import { formatEntryTime } from './journalEntries'

interface JournalEntryHeaderProps {
  profile: HushProfile
  /**
   * The record type is enough, as the text is not drawn here.
   */
  entry: JournalMetaRecord
  /** In a list the day stands beside the name. */
  listMode?: boolean
}

/**
 * Without `listMode`, an unpinned entry leaves the right side empty.
 */
export function JournalEntryHeader({ profile, entry, listMode }: JournalEntryHeaderProps) {
  return (
    <span className="flex items-center gap-3">
      <ProfileAvatar profile={profile} />
      <span className="grid min-w-0 grow">
        <b className="truncate font-semibold">{profile.nickname}</b>
        <span className="truncate text-sm text-soft">@{profile.handle}</span>
      </span>
      <span className="grid shrink-0 justify-items-end text-sm text-soft">
        {listMode && formatEntryTime(entry, { month: 'long', day: 'numeric', weekday: 'long' })}
        <span className="flex items-center gap-2">
          {entry.pinned && (
            <span className="flex items-center gap-1 text-gold">
              <Pin size={14} aria-hidden />
              置顶
            </span>
          )}
          {listMode && <span className="text-xs">{formatEntryTime(entry, { year: 'numeric' })}</span>}
        </span>
      </span>
    </span>
  )
}
