/*
 * Puts what a pass reports into words for the user, or gives null when there is nothing to tell.
 * Of troubles only one is told: the report's own first, then failed writes, then unread notes.
 * Title conflicts and restored tasks can both be told, joined by a space. A single one is named by
 * its title, several are only counted.
 */
import type { TFunction } from 'i18next'
import { i18n } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale, withOneStop } from '../../lib/localeText'
import { displayTitle, stripTagFromTitle, withoutBackslash } from '../../lib/titleText'
import type { PassReport, RestoredTask, TitleConflict } from './passTypes'
import type { Reading } from './readNotes'

// What a pass has to tell.

/** Names the notes. */
function unreadNotice(unread: Reading['failures']): string | null {
  const [failure] = unread.values()
  if (!failure) return null
  // Dates that start with the year sort as plain text. The message is that of the first failure in
  // the map, not of the earliest date.
  const dates = [...unread.keys()].sort().join(', ')
  return i18n.t('settings.obsidianNotesUnread', { dates, error: failure.message })
}

export const titleConflictMessage = (vaultTitle: string): string =>
  i18n.t('settings.obsidianTitleConflict', { title: displayTitle(withoutBackslash(vaultTitle)) })

function titleConflictsNotice(conflicts: TitleConflict[]): string | null {
  const [conflict, ...others] = conflicts
  if (!conflict) return null
  if (others.length === 0) return titleConflictMessage(conflict.vaultTitle)
  // Three conflicts give 3: the first, split off above, still counts.
  return i18n.t('settings.obsidianTitleConflicts', { count: conflicts.length })
}

export function binRestoreMessage(restored: RestoredTask[], t: TFunction, language: string): string | null {
  const [task, ...others] = restored
  if (!task) return null
  if (others.length > 0) return t('sync.binRestoredCount', { count: restored.length })
  const title = displayTitle(stripTagFromTitle(task.title, 'obsidian'))
  if (!task.dateStr) return t('sync.binRestoredOneVault', { title })
  const date = formatDateForLocale(dayAtNoon(task.dateStr), { dateStyle: 'long' }, language)
  // In Hungarian, for one, a long date ends with a stop, which could meet that of the sentence.
  return withOneStop(t('sync.binRestoredOneDaily', { title, date }))
}

/** Why something could not be done. */
export const passTrouble = ({ trouble, unread, unwritten }: PassReport): string | null =>
  trouble ?? (unwritten.size > 0 ? i18n.t('settings.obsidianWriteFailed') : unreadNotice(unread))

/** What the user may want to know of what was done. */
export const passNotice = ({ titleConflicts, restored }: PassReport, t: TFunction, language: string): string | null =>
  [titleConflictsNotice(titleConflicts), binRestoreMessage(restored, t, language)].filter(Boolean).join(' ') || null
