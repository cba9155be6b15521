import type { TextStore } from '../platform/textStore'
import { type DailyNotes, dailyNoteText, seenNotes } from '../tasks'
import { obsidianConfigKey } from './settings/obsidianConfig'
import { vaultPersonKey, vaultReaderFor } from './vaultPerson'

// Days into which somebody has written, and whose note the next pass has to look for by name: the vault may have none yet.

export const unseenNotesKey = 'tolvane-vault-unseen-notes'

export function readUnseen(store: Pick<TextStore, 'read'>): string[] {
  try {
    return Object.keys(JSON.parse(store.read(unseenNotesKey) ?? '{}'))
  } catch {
    return []
  }
}

function writeUnseen(store: TextStore, dates: string[]): void {
  try {
    if (dates.length > 0) store.write(unseenNotesKey, JSON.stringify(Object.fromEntries(dates.map(date => [date, 1]))))
    else store.remove(unseenNotesKey)
  } catch (error) {
    console.error('Error saving data:', unseenNotesKey, error)
  }
}

export function noteWritten(store: TextStore, dates: string[]): void {
  const unseen = readUnseen(store)
  const news = dates.filter(date => !unseen.includes(date))
  if (news.length > 0) writeUnseen(store, [...unseen, ...news])
}

export function forgetUnseen(store: TextStore, dates: string[]): void {
  const unseen = readUnseen(store)
  const left = unseen.filter(date => !dates.includes(date))
  if (left.length < unseen.length) writeUnseen(store, left)
}

/** The days whose text somebody has changed. What came out of a vault has no words of its own. */
export const writtenDays = (before: DailyNotes, after: DailyNotes): string[] =>
  Object.keys(after).filter(
    date =>
      after[date] !== before[date] &&
      !after[date]?.fromObsidian &&
      dailyNoteText(before[date]) !== dailyNoteText(after[date]),
  )

const monthMs = 30 * 86_400_000

/** What other devices have typed gets a note, but not the years that come with a first sync. */
export function noteSynced(store: TextStore, before: DailyNotes, after: DailyNotes, now: Date): void {
  if (!store.read(obsidianConfigKey)?.includes('"enabled":true')) return
  // Others' notes stand in no file of this vault.
  const reader = vaultReaderFor(store.read(vaultPersonKey))
  const [own, next] = [seenNotes(before, reader), seenNotes(after, reader)]
  const isRecent = (date: string) => now.getTime() - Date.parse(next[date]?.lastModified ?? '') < monthMs
  noteWritten(store, writtenDays(own, next).filter(isRecent))
}
