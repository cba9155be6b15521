import { sameData } from '../../lib/canonicalJson'
import { stampAfter, toInstant } from '../../lib/mergeStamp'
import { canBeMadeOf } from '../../lib/mergeText'
import { type DailyNote, type DailyNotes, dailyNoteText, withoutTemplate } from '../../tasks'
import { joinTexts } from '../../vaultText/lines/joinTexts'
import type { PresentId } from '../../vaultText/lines/matchLines'
import { seenText } from '../../vaultText/lines/noteVersions'
import type { AgreedNote, FoldSettings, NoteWrite, ReadNote } from './passTypes'

// Whose texts are whose: the file's, the planner's, and the one on which both last agreed.

/** An editor that hasn't seen what was written may save its older text over it. */
export const restMs = 10_000

/** What the file holds, as far as is known. */
export const fileTextOf = ({ text, written }: AgreedNote): string | null => written?.at(-1)?.text ?? text
export const plannedTextOf = (note: AgreedNote): string => note.planned ?? note.text ?? ''

/** The texts that the file can have been made of: an editor may save over what was written here without having seen it. */
export const basesOf = ({ text, written = [] }: AgreedNote) => [text ?? '', ...written.map(other => other.text)]

/** Whether whoever has changed the note since had seen what the planner wrote. By a clock that is ahead, nobody can tell. */
export function hasRested(agreed: AgreedNote | undefined, read: ReadNote | undefined, now: Date): boolean {
  const [last, savedAt] = [agreed?.written?.at(-1), toInstant(read?.lastModified)]
  return last !== undefined && last.text === agreed?.planned && savedAt - last.at >= restMs && savedAt <= now.getTime()
}

interface Folded {
  read: ReadNote | undefined
  /** What the file holds. */
  file: string | null
  /** What it is to hold. */
  text: string
  now: Date
}

interface Agreeing extends Folded {
  changedAt: Record<string, number>
}

/** The very record when nothing has changed. */
export function nextAgreement(agreed: AgreedNote | undefined, folded: Agreeing): AgreedNote {
  const { read, file, text, changedAt, now } = folded
  const { observed } = read ?? agreed ?? {}
  const written = [...(agreed?.written ?? [])]
  // Written, but the page was closed before that could be kept.
  if (read && file !== null && file === agreed?.planned && !written.some(other => other.text === file))
    written.push({ text: file, at: toInstant(read.lastModified) })
  const recent = written.filter(({ at }) => now.getTime() >= at && now.getTime() - at < restMs)
  // What goes by way of the plugin needs no rest.
  const isResting = observed === undefined && recent.some(other => other.text === file)
  const known = agreed && (!read || isResting) ? agreed : { text: file, lastModified: read?.lastModified ?? '' }
  const [present, replaced] = [true, false].map(isFile => recent.filter(other => (other.text === file) === isFile))
  const stillWritten = !read ? agreed?.written : isResting ? [...(replaced ?? []), ...(present ?? [])] : undefined
  const next: AgreedNote = {
    text: known.text,
    lastModified: known.lastModified,
    ...(text !== (known.text ?? '') && { planned: text }),
    ...(stillWritten && { written: stillWritten }),
    ...(observed !== undefined && { observed }),
    ...(Object.keys(changedAt).length > 0 && { changedAt }),
  }
  return agreed && sameData(agreed, next) ? agreed : next
}

/** What the day's note becomes in the planner. `next`: the agreement from now on. */
export function nextDailyNote(
  note: DailyNote | undefined,
  { read, file, text, agreed, next }: Folded & { agreed: AgreedNote | undefined; next: AgreedNote },
): DailyNote | undefined {
  const present = dailyNoteText(note)
  const hasNoWords = !note || Boolean(note.fromObsidian)
  const isAgreed = text === (next.text ?? '')
  const isSame = hasNoWords || (!isAgreed && note?.typedOver === (next.text ?? ''))
  if (present === text && isSame) return note
  // It may come out of another vault that is ahead of this one.
  const isElsewhere = agreed !== undefined && present !== plannedTextOf(agreed)
  const isFileNews = read !== undefined && file !== (agreed && fileTextOf(agreed))
  if (note && hasNoWords && isElsewhere && !isFileNews) return note
  const changedAt = isFileNews ? toInstant(read?.lastModified) || 0 : 0
  return {
    text: text.trim() && text,
    lastModified: stampAfter(new Date(changedAt), note?.lastModified),
    ...(!text.trim() && { deleted: true }),
    ...(hasNoWords || isAgreed ? { fromObsidian: true } : { typedOver: next.text ?? '' }),
  }
}

/** The store has room for some of the notes that can be read from the vault at any time. */
const mostCharacters = 1_000_000

/** The newest notes, as many as there is room for, and all that has words of its own. */
export function withinRoom(notes: DailyNotes): DailyNotes {
  let length = 0
  const kept = Object.keys(notes)
    .sort()
    .reverse()
    .filter(date => {
      length += dailyNoteText(notes[date]).length
      return length <= mostCharacters || !notes[date]?.fromObsidian
    })
  if (kept.length === Object.keys(notes).length) return notes
  const isKept = new Set(kept)
  return Object.fromEntries(Object.entries(notes).filter(([date]) => isKept.has(date)))
}

/** What the file is to hold; undefined when it has changed since it was read, and has to be read again. */
export function textToWrite(present: string | null, { from, text }: NoteWrite): string | undefined {
  const clean = present?.replace(/\r\n?/g, '\n') ?? null
  if (clean === text) return present ?? text
  if (clean !== from) return undefined
  return present?.includes('\r\n') ? text.replaceAll('\n', '\r\n') : text
}

/** Once an edit is on its way to the vault's plugin. */
export function withSent<A extends { notes: Record<string, AgreedNote> }>(agreement: A, { date, text }: NoteWrite): A {
  const note = agreement.notes[date]
  if (!note) return agreement
  const { planned: _, written: __, observed = fileTextOf(note), ...kept } = note
  return { ...agreement, notes: { ...agreement.notes, [date]: { ...kept, text, observed } } }
}

function changeTold<A extends { notes: Record<string, AgreedNote> }>(
  agreement: A,
  change: (note: AgreedNote) => AgreedNote,
): A {
  const told = Object.entries(agreement.notes).filter(([, { observed }]) => observed !== undefined)
  if (told.length === 0) return agreement
  const changed = told.map(([date, note]) => [date, change(note)])
  return { ...agreement, notes: { ...agreement.notes, ...Object.fromEntries(changed) } }
}

/** What was still on its way is to be written now. */
function asUnsent(note: AgreedNote): AgreedNote {
  const { observed = null, planned: _, ...kept } = note
  const text = plannedTextOf(note)
  return { ...kept, text: observed, ...(text !== (observed ?? '') && { planned: text }) }
}

/** For a planner that writes the notes by itself again. */
export const withoutPlugin = <A extends { notes: Record<string, AgreedNote> }>(agreement: A): A =>
  changeTold(agreement, asUnsent)

/** For a server that has forgotten edits. */
export const withUnsent = <A extends { notes: Record<string, AgreedNote> }>(agreement: A): A =>
  changeTold(agreement, note => (note.observed === note.text ? note : { ...asUnsent(note), observed: note.observed }))

/** Once a text is written. It is the agreement when the note has kept it for a while. */
export function withWritten<A extends { notes: Record<string, AgreedNote> }>(
  agreement: A,
  write: NoteWrite,
  now: Date,
): A {
  const note = agreement.notes[write.date]
  if (!note) return agreement
  const written = [...(note.written ?? []), { text: write.text, at: now.getTime() }]
  return { ...agreement, notes: { ...agreement.notes, [write.date]: { ...note, written } } }
}

/**
 * The text of `agreed` with what was typed into the day's note of the planner; null when nothing was. A text that came out of a
 * vault has no words of its own.
 */
export function typedText(
  note: DailyNote | undefined,
  date: string,
  agreed: AgreedNote,
  settings: FoldSettings,
  presentId: PresentId,
): string | null {
  if (!note || note.fromObsidian) return null
  const [text, before] = [dailyNoteText(note), note.typedOver]
  const known = plannedTextOf(agreed)
  // Typed into what the last pass has left, which tells the vault's text of then.
  if (before === known || before === (agreed.text ?? '')) return text
  if (text === before || text === known) return known
  // Two laptops may each have begun a note of their own for that day.
  // What another vault's text had may have yet to come into this one.
  const base = before !== undefined && canBeMadeOf(known, before) ? seenText(before, '', known) : null
  const typed = before ? text : withoutTemplate(text, settings.templateOf?.(date) ?? '', known)
  return joinTexts(date, base, typed, known, settings, presentId)
}
