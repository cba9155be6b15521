import { addedLines } from '../lib/addedLines'
import { isSameMap } from '../lib/isSameMap'
import { isLaterStamp } from '../lib/mergeStamp'
import { type DailyNote, type DailyNotes, dailyNoteText, hasNoteText, withDailyNote } from './dailyNotes'
import { ownKey, partsOfKey } from './ownKeys'

// Which note of a day is whose. Everybody's stands under its date, a user's own beside it. What is seen of them goes by date
// alone: so whoever shows notes need not know of users.

/** Who looks at the notes. */
export interface NotesReader {
  /** The ids under which their own ones stand, the present one first. Nobody's own sees everybody's alone. */
  users: readonly string[]
  /** What they change of everybody's note becomes their own. */
  isShared: boolean
  /** It was never said whose device this is: the only user who has notes is the one. */
  isAnybodys?: boolean
  /** For a notes vault, which is one person's: what is everybody's stays out of it. */
  isVault?: boolean
}

export const everybodysReader: NotesReader = { users: [], isShared: false }

const isOwn = (key: string) => key.includes(':')

/** Who has notes of their own. */
export const writersOf = (notes: DailyNotes) =>
  new Set(Object.keys(notes).flatMap(key => (hasNoteText(notes[key]) ? (partsOfKey(key).user ?? []) : [])))

function loneUserOf(notes: DailyNotes): string[] {
  const users = writersOf(notes)
  return users.size === 1 ? [...users] : []
}

function shownKey(notes: DailyNotes, date: string, { users, isAnybodys, isVault }: NotesReader): string {
  if (isAnybodys && hasNoteText(notes[date])) return date
  const keys = users.map(user => ownKey(date, user))
  if (isVault) return keys.find(key => hasNoteText(notes[key])) ?? keys[0] ?? date
  // An emptied note hides what everybody's said then, and no later word.
  const hides = (key: string) => notes[key] && !isLaterStamp(notes[date]?.lastModified, notes[key].lastModified)
  return keys.find(key => hasNoteText(notes[key])) ?? keys.find(hides) ?? date
}

const withUsers = (notes: DailyNotes, reader: NotesReader): NotesReader =>
  reader.isAnybodys ? { ...reader, users: loneUserOf(notes) } : reader

/** By date, what a reader sees. The map itself while nobody has notes of their own. */
export function seenNotes(notes: DailyNotes, reader: NotesReader): DailyNotes {
  const keys = Object.keys(notes)
  if (!keys.some(isOwn) && !(reader.isVault && reader.users.length > 0)) return notes
  const known = withUsers(notes, reader)
  const dates = new Set(keys.map(key => partsOfKey(key).name))
  return Object.fromEntries(
    [...dates].flatMap(date => {
      const note = notes[shownKey(notes, date, known)]
      return note ? [[date, note]] : []
    }),
  )
}

/** The same, as the very object of before while none of its notes has changed. */
export function keptView() {
  let last: { notes: DailyNotes; reader: NotesReader; seen: DailyNotes } | undefined
  return (notes: DailyNotes, reader: NotesReader): DailyNotes => {
    if (last?.notes === notes && last.reader === reader) return last.seen
    const seen = seenNotes(notes, reader)
    const isSame = last && seen !== notes && isSameMap(last.seen, seen)
    last = { notes, reader, seen: isSame && last ? last.seen : seen }
    return last.seen
  }
}

/** Under which a text that a reader writes is stored. */
const writtenKey = (notes: DailyNotes, date: string, reader: NotesReader): string =>
  reader.isShared && reader.users[0] !== undefined ? ownKey(date, reader.users[0]) : shownKey(notes, date, reader)

export const keyOfNote = (notes: DailyNotes, date: string, reader: NotesReader) =>
  writtenKey(notes, date, withUsers(notes, reader))

/** The stored map after a reader's notes have changed from `before` to `after`, both by date. */
export function withSeenNotes(
  notes: DailyNotes,
  before: DailyNotes,
  after: DailyNotes,
  reader: NotesReader,
): DailyNotes {
  if (before === notes) return after
  const known = withUsers(notes, reader)
  const changed = Object.keys({ ...before, ...after }).filter(date => before[date] !== after[date])
  const entries = new Map<string, DailyNote | undefined>(Object.entries(notes))
  for (const date of changed) {
    const [key, note] = [writtenKey(notes, date, known), after[date]]
    if (note) entries.set(key, note)
    else entries.delete(key)
  }
  return Object.fromEntries(entries) as DailyNotes
}

/** `base`: the stored text that the typed one began with. */
export function withTypedNote(
  notes: DailyNotes,
  date: string,
  typed: string,
  { reader, now, base }: { reader: NotesReader; now: Date; base?: string },
): DailyNotes {
  const known = withUsers(notes, reader)
  const [shown, key] = [shownKey(notes, date, known), writtenKey(notes, date, known)]
  // Everybody's words, of which this text was made, are no former state of the own note.
  const isCopy = shown !== key && hasNoteText(notes[shown])
  return withDailyNote(notes, key, typed, now, isCopy ? undefined : base)
}

/** What others' texts of the day say beyond the one that is seen: everybody's, and what stands under a former id. */
export function textBeside(notes: DailyNotes, date: string, reader: NotesReader): string {
  const known = withUsers(notes, reader)
  const shown = shownKey(notes, date, known)
  const others = [...known.users.map(user => ownKey(date, user)), date].filter(key => key !== shown)
  const text = dailyNoteText(notes[shown])
  return others
    .flatMap(key => (hasNoteText(notes[key]) ? addedLines(text, dailyNoteText(notes[key])) : []))
    .filter(lines => lines.trim())
    .join('\n')
}
