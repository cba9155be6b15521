import { commonLines } from '../lib/mergeText'
import type { TextStore } from '../platform/textStore'
import { type DailyNotes, dailyNoteText } from '../tasks'
import { obsidianConfigKey } from './settings/obsidianConfig'

// What a sync or a restore has brought into the notes of days. The vault is told once somebody opens or changes that day:
// else its text, which knows nothing of it, would take the place of what was typed elsewhere.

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

/** Only what came is noted: no line leaves the vault because another device, or a backup, lacks it. */
export function noteUnseen(store: TextStore, before: DailyNotes, after: DailyNotes): void {
  if (!hasVault(store)) return
  const unseen = readUnseen(store)
  const news = Object.keys(after).flatMap(date => {
    const [former, text] = [dailyNoteText(before[date]), dailyNoteText(after[date])]
    if (text === former) return []
    const common = commonLines(unseen[date] ?? former, text)
    return common === text && !(date in unseen) ? [] : [[date, common]]
  })
  if (news.length === 0) return
  try {
    store.write(unseenNotesKey, JSON.stringify({ ...unseen, ...Object.fromEntries(news) }))
  } catch (error) {
    console.error('Error saving data:', unseenNotesKey, error)
  }
}

/** Hands over what the vault has yet to see of a day, if anything. */
export function tellUnseen(store: TextStore, date: string, tell: (origin: string) => void): void {
  const { [date]: origin, ...others } = readUnseen(store)
  if (origin === undefined) return
  tell(origin)
  if (Object.keys(others).length > 0) store.write(unseenNotesKey, JSON.stringify(others))
  else store.remove(unseenNotesKey)
}
