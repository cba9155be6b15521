import { isMap } from '../lib/isMap'
import { pieceByPiece } from '../lib/longLists'
import { sameEntries } from '../lib/sameEntries'
import type { SharedSetter } from './members'

/**
 * One stored key and the state behind it. A feature's hook returns what it stores as slices; the planner loads them all
 * before the first picture, saves each when its state has changed, and takes over what another window has written.
 */
export interface StoredSlice {
  key: string
  /** The state's latest value; its identity changes exactly when its content does. */
  now(): unknown
  /** What to store of the state, or of an earlier value of it; null when that is nothing. */
  text(value?: unknown): string | null
  /** Replaces the state by a stored text. Throws, and changes nothing, when the text is none of its own. */
  load(text: string): void
  /** The stored map of deleted ids that speaks of this list. Lists that share it are written and merged as one. */
  deletedIds?: string
  /** Never leaves this device: a change of it is no edit that a sync has to carry. */
  deviceOnly?: boolean
}

const synced = new WeakSet<object>()

/** Marks a list or map that comes from a sync, not from the user: it is saved as it is, without a sign of an edit. */
export function fromSync<T>(value: T): T {
  if (typeof value === 'object' && value !== null) synced.add(value)
  return value
}

export const isFromSync = (value: unknown) => typeof value === 'object' && value !== null && synced.has(value)

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : isMap(value) ? 'map' : typeof value)

function like<T>(value: unknown, example: T): T {
  if (value === null || kindOf(value) !== kindOf(example)) throw new TypeError(`Not a ${kindOf(example)}`)
  return (Array.isArray(value) ? value.filter(entry => entry !== null) : value) as T
}

/** The JSON value of a text, without empty entries. Throws when it is of another kind than the example. */
export const parseLike = <T>(text: string, example: T): T => like(JSON.parse(text), example)

/** The text that a list or map was read from, if nothing had to be completed; kept until its first save. */
const loadedTexts = new WeakMap<object, string>()

const isUntouched = (value: unknown, parsed: unknown): value is object =>
  Array.isArray(value) && Array.isArray(parsed) ? sameEntries(value, parsed) : isMap(value) && value === parsed

const longText = 100_000
const wideLetters = /[^\0-\xff]/g
const escapeOf = (letter: string) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`
/** What an escape takes more than its letter. */
const escapeRoom = 5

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
    // With the comma between them, so that it does not matter where the list is cut.
    length += piece.text.length + 1 - (piece.hasEscapes ? escapeRoom * piece.wide : 0)
  }
  const hasEscapes = length > longText && escapeRoom * wide < 0.04 * length
  for (const piece of pieces) {
    if (piece.hasEscapes === hasEscapes) continue
    piece.text = hasEscapes ? piece.text.replace(wideLetters, escapeOf) : bareText(JSON.parse(`[${piece.text}]`))
    piece.hasEscapes = hasEscapes
  }
  return pieces.map(({ text }) => text)
}

/** For a store that has no room for the escapes of a long list. */
export const withoutEscapes = (text: string) =>
  text.length > longText && text.startsWith('[') ? JSON.stringify(JSON.parse(text)) : text

/** `JSON.stringify`, quick for a long list of which little has changed. */
export function jsonText(value: unknown): string {
  const loaded = loadedTexts.get(value as object)
  loadedTexts.delete(value as object)
  if (!Array.isArray(value) || value.length === 0) return loaded ?? JSON.stringify(value)
  if (loaded) {
    // So that the first change is saved as quickly as all others.
    pieceTexts(value)
    return loaded
  }
  const texts = storedPieces(value)
  // Not by `join`: so the browser copies the pieces right into its store, and no second long text is made on the way.
  return `${texts.reduce((text, piece, index) => text + (index > 0 ? ',' : '') + piece, '[')}]`
}

interface JsonSliceOptions<T> {
  deletedIds?: string
  /** Completes what older versions have stored. */
  complete?: (stored: T) => T
  deviceOnly?: boolean
}

/** State stored as JSON: a list of records, a map, a switch or a number. */
export function jsonSlice<T>(key: string, state: SharedSetter<T>, options: JsonSliceOptions<T> = {}): StoredSlice {
  const { complete = stored => stored, ...rest } = options
  return {
    key,
    now: state.now,
    text: (value = state.now()) => jsonText(value),
    load(text) {
      const parsed: unknown = JSON.parse(text)
      const value = complete(like(parsed, state.now()))
      if (isUntouched(value, parsed)) loadedTexts.set(value, text)
      state(fromSync(value))
    },
    ...rest,
  }
}

/** State stored as the bare text; nothing is stored while it is null. */
export function textSlice<T extends string | null>(key: string, state: SharedSetter<T>): StoredSlice {
  return { key, now: state.now, text: (value: T = state.now()) => value, load: text => state(text as T) }
}
