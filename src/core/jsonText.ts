import { isMap } from '../lib/isMap'
import { pieceByPiece } from '../lib/longLists'
import { sameEntries } from '../lib/sameEntries'

// How state becomes the JSON that is stored: quickly also for a list of ten years, of which an edit changes one record.

/** The text that a list or map was read from, if nothing had to be completed; kept until its first save. */
const loadedTexts = new WeakMap<object, string>()

/** Whether nothing of a text's parsed value had to be changed. */
export const isUntouched = (value: unknown, parsed: unknown): value is object =>
  Array.isArray(value) && Array.isArray(parsed) ? sameEntries(value, parsed) : isMap(value) && value === parsed

/** `value` is what was made of the text's `parsed` value. */
export function rememberLoaded(value: unknown, parsed: unknown, text: string): void {
  if (isUntouched(value, parsed)) loadedTexts.set(value, text)
}

const longText = 100_000
const wideLetters = /[^\0-\xff]/g
const escapeOf = (letter: string) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`
/** What an escape takes more than its letter. */
const escapeRoom = 5

const [encoder, decoder] = [new TextEncoder(), new TextDecoder()]
/** The same text. What is left after `replace` still takes twice the room, although no wide letter is in it. */
const compact = (text: string) => decoder.decode(encoder.encode(text))

/** The text of some records. Only one form of it is kept. */
interface PieceText {
  text: string
  hasEscapes: boolean
  /** How many letters are, or would be, written as escapes. Counted when it is first asked for. */
  wide?: number
}

const bareText = (records: unknown[]) => JSON.stringify(records).slice(1, -1)

const pieceTexts = pieceByPiece((records: object[]): PieceText => ({ text: bareText(records), hasEscapes: false }))

/**
 * A single letter beyond Latin-1 makes browsers keep, copy and store a text in twice the room. In a long one that has few
 * of them, they are written as escapes.
 */
function storedPieces(value: object[]): string[] {
  const pieces = pieceTexts(value)
  let [length, wide] = [0, 0]
  for (const piece of pieces) {
    piece.wide ??= piece.text.match(wideLetters)?.length ?? 0
    wide += piece.wide
    // Each piece counts with its comma, so that it does not matter where the list is cut.
    length += piece.text.length + 1 - (piece.hasEscapes ? escapeRoom * piece.wide : 0)
  }
  const hasEscapes = length > longText && escapeRoom * wide < 0.04 * length
  for (const piece of pieces) {
    if (piece.hasEscapes === hasEscapes) continue
    piece.text = hasEscapes
      ? compact(piece.text.replace(wideLetters, escapeOf))
      : bareText(JSON.parse(`[${piece.text}]`))
    piece.hasEscapes = hasEscapes
  }
  return pieces.map(({ text }) => text)
}

/** Makes a loaded list's texts ahead, so that its first change is saved as quickly as all others: later, and by parts. */
function prepareText(list: object[]): void {
  const partLength = 500
  for (let start = 0; start < list.length; start += partLength)
    setTimeout(() => pieceTexts(list.slice(start, start + partLength)), 1000)
}

/** The text for a store that has no room for the escapes of a long list. */
export const withoutEscapes = (text: string) =>
  text.length > longText && text.startsWith('[') ? JSON.stringify(JSON.parse(text)) : text

/** `JSON.stringify`, quick for a long list of which little has changed. */
export function jsonText(value: unknown): string {
  const loaded = loadedTexts.get(value as object)
  loadedTexts.delete(value as object)
  if (!Array.isArray(value) || value.length === 0) return loaded ?? JSON.stringify(value)
  if (loaded) {
    prepareText(value)
    return loaded
  }
  const texts = storedPieces(value)
  // Not by `join`: so the browser copies the pieces right into its store, and no second long text is made on the way.
  return `${texts.reduce((text, piece, index) => text + (index > 0 ? ',' : '') + piece, '[')}]`
}
