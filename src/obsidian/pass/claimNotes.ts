import { addedLines } from '../../lib/addedLines'
import { stampAfter } from '../../lib/mergeStamp'
import { commonLines } from '../../lib/mergeText'
import { type DailyNote, type DailyNotes, dailyNoteText, ownKey } from '../../tasks'
import { isDailyNote } from '../../vaultText/lines/noteLines'
import { plannedTextOf, withinRoom } from './noteTexts'
import type { AgreedNote } from './passTypes'

// Before the people of a household had notes of their own, those of a vault were everybody's.

const isOutOfVault = (note: DailyNote | undefined) => Boolean(note?.fromObsidian || note?.typedOver)

/** What is left of everybody's note. An empty text as if by hand would empty the file of a device with an earlier version. */
function leftOf(note: DailyNote, agreed: string, now: Date): DailyNote {
  const text = dailyNoteText(note)
  // Everybody's words may say the same as the vault's.
  const taken = note.fromObsidian ? (text === agreed ? text : '') : commonLines(note.typedOver ?? '', agreed)
  if (!taken.trim()) return note
  const left = note.fromObsidian ? '' : addedLines(taken, text)
  const lastModified = stampAfter(now, note.lastModified)
  return left.trim()
    ? { text: left, lastModified, typedOver: '' }
    : { text: '', lastModified, deleted: true, fromObsidian: true }
}

/** Gives the vault's person what came out of the vault. Words that were typed there since then stay everybody's. */
export function claimNotes(
  notes: DailyNotes,
  agreed: Record<string, AgreedNote>,
  person: string,
  now: Date,
): DailyNotes {
  const [own, left]: [DailyNotes, DailyNotes] = [{}, {}]
  for (const [date, agreement] of Object.entries(agreed)) {
    const note = isDailyNote(date) ? notes[date] : undefined
    if (!note || !isOutOfVault(note)) continue
    const text = plannedTextOf(agreement)
    if (!notes[ownKey(date, person)] && text.trim())
      own[date] = { text, lastModified: note.lastModified, fromObsidian: true }
    const rest = leftOf(note, text, now)
    if (rest !== note) left[date] = rest
  }
  const claimed = Object.entries(withinRoom(own)).map(([date, note]) => [ownKey(date, person), note])
  if (claimed.length + Object.keys(left).length === 0) return notes
  return { ...notes, ...left, ...Object.fromEntries(claimed) }
}
