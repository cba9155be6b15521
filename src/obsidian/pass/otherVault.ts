import { addDays, toDateKey } from '../../lib/civilDate'
import { withoutCompletion } from '../../vaultText/lines/matchLines'
import { isDailyNote, isTaskNoteLine, noteLines } from '../../vaultText/lines/noteLines'
import { normalizeNewlines } from '../../vaultText/notes/sections'
import { fileTextOf } from './noteTexts'
import { vaultScanDays } from './openChangedNotes'
import type { Agreement, ReadNote } from './passTypes'
import type { Reading } from './readNotes'

/**
 * Whether these notes are those of another vault than the agreed ones. A folder can be shown anew, and bear any name. Null when
 * they have too little in common to tell.
 */
export function isOtherVault({ notes: agreed }: Agreement, notes: ReadNote[]): boolean | null {
  const texts = Object.values(agreed).map(fileTextOf)
  // The same template stands in many a note.
  const isTelling = (text: string | null) => Boolean(text?.trim()) && texts.indexOf(text) === texts.lastIndexOf(text)
  const known = notes.flatMap(({ date, text }) => {
    const agreedText = agreed[date] && fileTextOf(agreed[date])
    return agreedText && isTelling(agreedText) ? [agreedText === normalizeNewlines(text ?? '')] : []
  })
  return known.length > 2 ? known.filter(Boolean).length * 2 < known.length : null
}

/** Headings are the template's, and a line that was ticked is still the same one. */
const linesOf = (text: string | null, date: string) =>
  noteLines(normalizeNewlines(text ?? ''), date)
    .filter(({ raw }) => raw.trim() && !raw.startsWith('#'))
    .map(line => (isTaskNoteLine(line) ? withoutCompletion(line) : line.raw))

/**
 * The same of a folder that the user has just shown, all of it. Where whole notes can't tell, or have changed, most of the
 * agreed ones have to be here, each with a line that it had. One that can't be read says nothing.
 */
export function isOtherFolder(agreement: Agreement, { notes, failures }: Reading, now: Date): boolean {
  const horizon = addDays(toDateKey(now), -vaultScanDays)
  const texts = new Map(notes.map(({ date, text }) => [date, text]))
  const agreed = Object.entries(agreement.notes).flatMap(([date, note]) => {
    const isAsked = isDailyNote(date) && date >= horizon && !failures.has(date)
    const lines = isAsked ? linesOf(fileTextOf(note), date) : []
    return lines.length > 0 ? [{ date, lines }] : []
  })
  // What stands in several notes is the template's, too.
  const all = agreed.flatMap(({ lines }) => lines)
  const isTelling = (line: string) => all.indexOf(line) === all.lastIndexOf(line)
  const telling = agreed.flatMap(({ date, lines }) =>
    lines.some(isTelling) ? [{ date, lines: lines.filter(isTelling) }] : [],
  )
  const asked = telling.length > 0 ? telling : agreed
  const isKnown = ({ date, lines }: (typeof agreed)[number]) =>
    linesOf(texts.get(date) ?? null, date).some(line => lines.includes(line))
  return isOtherVault(agreement, notes) !== false && asked.filter(isKnown).length * 2 < asked.length
}
