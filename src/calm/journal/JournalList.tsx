/*
 * Shows the diary as cards, with a search field, a liked-only switch and a button for a new entry.
 * The caller owns the filter: a control hands back a full copy with its own part changed, and the
 * matches are worked out anew at each render. Only the first `reach` matches are drawn, and a thin
 * marker after them raises that number when it is seen. What is done to an entry goes through
 * `actions`.
 */
import { Heart, NotebookPen, Plus, Search, StickyNote } from 'lucide-react'
import { memo } from 'react'
import type { HushProfile } from '../../accounts'
import { IconButton } from '../../ui/IconButton'
import { TextField } from '../../ui/TextField'
import { whenSeen } from '../../ui/whenSeen'
import { shownNoteText } from '../../vaultText'
import { ProfileAvatar } from '../profile/ProfileAvatar'
import { JournalEntryHeader } from './JournalEntryHeader'
import { type JournalActions, JournalMenu } from './JournalMenu'
import { JournalWeatherLine } from './JournalWeatherLine'
import { commentsOf, findEntries, formatEntryTime, hours, type JournalEntry } from './journalEntries'

interface JournalFilter {
  search: string
  /**
   * Whether the search field is open. Turning it either way also empties `search`, so a closed
   * field cannot go on filtering.
   */
  isSearching: boolean
  likedOnly: boolean
  /** How many entries are drawn: more as one scrolls towards them. */
  reach: number
}

/**
 * The page also returns to this after saving a new entry, which ends the search and cuts the list
 * back to four cards.
 */
export const allEntries: JournalFilter = { search: '', isSearching: false, likedOnly: false, reach: 4 }
/**
 * Added at each step: of 15 matches the list draws 4, then 12, then all 15, as a reach of 20
 * leaves no marker.
 */
const entriesAtOnce = 8

interface JournalListProps {
  entries: JournalEntry[]
  profile: HushProfile
  filter: JournalFilter
  setFilter(filter: JournalFilter): void
  actions: JournalActions
  isDrawing: boolean
  onWrite(): void
}

export function JournalList({ entries, profile, filter, setFilter, actions, isDrawing, onWrite }: JournalListProps) {
  const { search, isSearching, likedOnly, reach } = filter
  // Filtered before the cut to `reach`, so matches far down count too and `found.length` tells
  // whether more are left.
  const found = findEntries(entries, search, likedOnly)
  // The search field takes the focus only while it is empty. Coming back from an entry with a
  // search still set mounts it again without drawing the focus there.
  return (
    <>
      <header className="flex items-center">
        <h1 tabIndex={-1} className="grow text-xl font-semibold outline-none">
          <span className="font-wordmark">HUSH</span> · 我的日记
        </h1>
        <IconButton
          label="搜索日记"
          aria-pressed={isSearching}
          onClick={() => setFilter({ ...filter, isSearching: !isSearching, search: '' })}
        >
          <Search size={20} />
        </IconButton>
        <IconButton
          label="只看喜欢"
          aria-pressed={likedOnly}
          onClick={() => setFilter({ ...filter, likedOnly: !likedOnly })}
        >
          <Heart size={20} fill={likedOnly ? 'currentColor' : 'none'} />
        </IconButton>
      </header>
      {isSearching && (
        <TextField
          type="search"
          label="搜索日记内容"
          placeholder="搜索文字、城市或日期"
          autoFocus={search === ''}
          value={search}
          onChange={event => setFilter({ ...filter, search: event.target.value })}
        />
      )}
      <button
        type="button"
        onClick={onWrite}
        className="flex items-center gap-3 rounded-lg bg-surface p-4 text-left text-soft shadow-card transition-colors hover:text-ink"
      >
        <ProfileAvatar profile={profile} />
        <span className="grow">写点什么</span>
        <Plus size={20} className="text-accent" aria-hidden />
      </button>
      {found.length > 0 ? (
        <ul className="grid grid-cols-1 gap-4">
          {found.slice(0, reach).map(entry => (
            <JournalCard key={entry.id} entry={entry} profile={profile} actions={actions} isDrawing={isDrawing} />
          ))}
          {found.length > reach && (
            <li ref={whenSeen(() => setFilter({ ...filter, reach: reach + entriesAtOnce }))} className="h-px" />
          )}
        </ul>
      ) : (
        <p className="grid justify-items-center gap-3 py-16 text-soft">
          <NotebookPen size={32} strokeWidth={1.25} aria-hidden />
          {entries.length > 0 ? '没有符合条件的日记。' : '还没有日记。写下一句，留下这一刻。'}
        </p>
      )}
    </>
  )
}

type JournalCardProps = Pick<JournalListProps, 'profile' | 'actions' | 'isDrawing'> & { entry: JournalEntry }

/**
 * `memo` compares props by identity, so a card is spared a redraw only while the caller passes the
 * same objects. JournalPage finds a card again by its `data-entry` and focuses the first button in
 * it, so the one that opens the entry has to stay ahead of those in the footer.
 */
const JournalCard = memo(function JournalCard({ entry, profile, actions, isDrawing }: JournalCardProps) {
  // The opening button is named by the first 30 characters of this. 60 code units are cut off
  // first, as a character can take two of them; the spread then counts whole code points, so no
  // surrogate pair is split and a long text is not spread in full.
  const text = shownNoteText(entry.text)
  // Zero becomes an empty string, so no digit stands by the icon and the label is trimmed to its
  // bare words.
  const noteCount = commentsOf(entry).length || ''
  // The opening button lies over the header and text only; the footer is outside its box, so the
  // buttons there can still be clicked.
  return (
    <li data-row data-entry={entry.id} className="rounded-lg bg-surface shadow-card">
      <div className="relative grid grid-cols-1 gap-3 p-5 pb-2">
        <JournalEntryHeader profile={profile} entry={entry} listMode />
        <p className="line-clamp-10 whitespace-pre-line wrap-anywhere">{text}</p>
        <button
          type="button"
          aria-label={`打开日记：${[...text.slice(0, 60)].slice(0, 30).join('')}`}
          onClick={() => actions.open(entry)}
          className="absolute inset-0 rounded-lg -outline-offset-2"
        />
      </div>
      <footer className="flex items-center pr-2 pb-2 pl-5">
        <span className="min-w-0 grow">
          <JournalWeatherLine entry={entry} />
        </span>
        <IconButton label="喜欢日记" aria-pressed={Boolean(entry.liked)} onClick={() => actions.turnLike(entry)}>
          <Heart size={18} fill={entry.liked ? 'currentColor' : 'none'} />
        </IconButton>
        <IconButton
          label="查看小纸条"
          aria-label={`查看小纸条 ${noteCount}`.trim()}
          className="flex! w-auto! min-w-touch items-center justify-center gap-1 px-2 text-sm"
          onClick={() => actions.open(entry)}
        >
          <StickyNote size={18} />
          {noteCount}
        </IconButton>
        <span className="px-1 text-sm text-soft tabular-nums">{formatEntryTime(entry, hours)}</span>
        <JournalMenu entry={entry} actions={actions} isDrawing={isDrawing} />
      </footer>
    </li>
  )
})
