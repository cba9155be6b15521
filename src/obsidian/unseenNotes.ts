import { commonLines } from '../lib/mergeText'
import type { TextStore } from '../platform/textStore'
import { type DailyNotes, dailyNoteText } from '../tasks'
import { obsidianConfigKey } from './settings/obsidianConfig'

// What a sync or a restore has brought into the notes of days, and what they held before there was a vault. The vault is
// told once somebody opens or changes that day: else its text, which knows nothing of it, would take the place of what was
// typed.

export const unseenNotesKey = 'tolvane-vault-unseen-notes'

/** By date, the lines that the note had before. */
function readUnseen(store: TextStore): Record<string, string> {
  try {
    return JSON.parse(store.read(unseenNotesKey) ?? '{}')
  } catch {
    return {}
  }
}

const hasVault = (store: TextStore) => store.read(obsidianConfigKey)?.includes('"enabled":true')

/**
 * Only what came is noted: no line leaves the vault because another device, or a backup, lacks it. What was read from a
 * vault is known there.
 */
export function noteUnseen(
  store: TextStore,
  before: DailyNotes,
  after: DailyNotes,
  isConnected = hasVault(store),
): void {
  if (!isConnected) return
  const unseen = readUnseen(store)
  const news = Object.keys(after).flatMap(date => {
    const [former, text] = [dailyNoteText(before[date]), dailyNoteText(after[date])]
    if (text === former || (after[date]?.fromObsidian && !(date in unseen))) return []
    const common = commonLines(former && (unseen[date] ?? former), text)
    return common === text && !(date in unseen) ? [] : [[date, common]]
  })
  if (news.length === 0) return
  try {
    store.write(unseenNotesKey, JSON.stringify({ ...unseen, ...Object.fromEntries(news) }))
  } catch (error) {
    console.error('Error saving data:', unseenNotesKey, error)
  }
}

/**
 * Hands over what the vault has yet to see of a day, if anything; `edited` is the text that an edit of this planner began
 * with. Answers whether there is nothing left to tell.
 */
export function tellUnseen(
  store: TextStore,
  date: string,
  tell: (origin: string) => boolean,
  edited?: string,
): boolean {
  const { [date]: noted, ...others } = readUnseen(store)
  const origin = noted ?? edited
  if (origin === undefined) return true
  if (!tell(origin)) return false
  if (Object.keys(others).length > 0) store.write(unseenNotesKey, JSON.stringify(others))
  else store.remove(unseenNotesKey)
  return true
}
