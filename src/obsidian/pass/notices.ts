import type { TFunction } from 'i18next'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { displayTitle, stripTagFromTitle } from '../../lib/titleText'
import type { PassReport } from './pass'
import type { RestoredTask, TitleConflict } from './passTypes'
import type { Reading } from './readNotes'

// What a pass has to tell.

const writeFailedNotice =
  "Couldn't write to your Obsidian vault. Your changes are saved in Tolvane and will be written on the next edit."

/** Names the notes. */
function unreadNotice(unread: Reading['failures']): string | null {
  const [failure] = unread.values()
  if (!failure) return null
  const dates = [...unread.keys()].sort().join(', ')
  return `Not read from your vault: ${dates} (${failure.message}). Their tasks stay as they are.`
}

export function titleConflictMessage(vaultTitle: string): string {
  return `Title conflict: Obsidian's edit "${displayTitle(vaultTitle)}" won. Your Tolvane rename is saved in the task's notes.`
}

function titleConflictsNotice(conflicts: TitleConflict[]): string | null {
  const [conflict, ...others] = conflicts
  if (!conflict) return null
  if (others.length === 0) return titleConflictMessage(conflict.vaultTitle)
  return `${conflicts.length} title conflicts: Obsidian's edits won. Your Tolvane renames are saved in each task's notes.`
}

export function binRestoreMessage(restored: RestoredTask[], t: TFunction, language: string): string | null {
  const [task, ...others] = restored
  if (!task) return null
  if (others.length > 0) return t('sync.binRestoredCount', { count: restored.length })
  const title = displayTitle(stripTagFromTitle(task.title, 'obsidian'))
  if (!task.dateStr) return t('sync.binRestoredOneVault', { title })
  const date = formatDateForLocale(dayAtNoon(task.dateStr), { dateStyle: 'long' }, language)
  return t('sync.binRestoredOneDaily', { title, date })
}

/** Why something could not be done. */
export const passTrouble = ({ unread, unwritten }: PassReport): string | null =>
  unwritten.size > 0 ? writeFailedNotice : unreadNotice(unread)

/** What the user may want to know of what was done. */
export const passNotice = ({ titleConflicts, restored }: PassReport, t: TFunction, language: string): string | null =>
  [titleConflictsNotice(titleConflicts), binRestoreMessage(restored, t, language)].filter(Boolean).join(' ') || null
