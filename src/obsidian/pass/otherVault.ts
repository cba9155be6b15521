import { addDays, toDateKey } from '../../lib/civilDate'
import { normalizeNewlines } from '../notes/sections'
import { isDailyNote } from './noteLines'
import { fileTextOf } from './noteTexts'
import { vaultScanDays } from './openNotes'
import type { Agreement, ReadNote } from './passTypes'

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

/** Headings are the template's. */
const linesOf = (text: string | null) =>
  normalizeNewlines(text ?? '')
    .split('\n')
    .filter(line => line.trim() && !line.startsWith('#'))

/**
 * The same of a folder that the user has just shown, all of it. Where few notes can tell, most of the agreed ones have to be
 * here, each with a line that it had.
 */
export function isOtherFolder(agreement: Agreement, notes: ReadNote[], now: Date): boolean {
  const horizon = addDays(toDateKey(now), -vaultScanDays)
  const texts = new Map(notes.map(({ date, text }) => [date, text]))
  const agreed = Object.entries(agreement.notes).flatMap(([date, note]) => {
    const lines = linesOf(fileTextOf(note))
    return isDailyNote(date) && date >= horizon && lines.length > 0 ? [{ date, lines }] : []
  })
  const isKnown = ({ date, lines }: (typeof agreed)[number]) =>
    linesOf(texts.get(date) ?? null).some(line => lines.includes(line))
  return isOtherVault(agreement, notes) ?? agreed.filter(isKnown).length * 2 < agreed.length
}
