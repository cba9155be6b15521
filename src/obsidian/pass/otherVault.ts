import { normalizeNewlines } from '../notes/sections'
import { fileTextOf } from './noteTexts'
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
