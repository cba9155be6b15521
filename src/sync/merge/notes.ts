import { isMap } from '../../lib/isMap'
import { type Merge, mergeEntries } from '../../lib/mergeLists'
import { isLaterStamp, justAfter } from '../../lib/mergeStamp'
import { canBeMadeOf, commonLines, mergeText } from '../../lib/mergeText'
import { type DailyNote, type DailyNotes, dailyNoteText } from '../../tasks'

// A note that was changed on two devices keeps the words of both. What tells the changes apart are the texts on which this
// device's own began.

/** By date, the texts that the shared copy held when both last met, or may hold since then. */
export type NoteBases = Record<string, string[]>

/**
 * The text that two notes began with, the earlier first; none while nothing was written here since both last met, null if they
 * never have. `origin` is the one that they tell themselves.
 */
type BaseOf = (date: string, texts: [string, string], theirs: string, origin?: string) => string | null | undefined

/** The merged note, which is the same whichever side merges. */
function mergeNote(own: DailyNote, theirs: DailyNote, baseOf: BaseOf, date: string) {
  const isOwnEarlier = isLaterStamp(theirs.lastModified, own.lastModified)
  const haveSameTime = !isOwnEarlier && !isLaterStamp(own.lastModified, theirs.lastModified)
  // At the same time, the one that isn't only out of a vault counts as later.
  const rankOf = (note: DailyNote) => `${note.fromObsidian ? 0 : 1}${dailyNoteText(note)}`
  const isOwnFirst = isOwnEarlier || (haveSameTime && rankOf(own) < rankOf(theirs))
  const [earlier, later] = isOwnFirst ? [own, theirs] : [theirs, own]
  const texts: [string, string] = [dailyNoteText(earlier), dailyNoteText(later)]
  // Out of a vault, both have no words of their own. Blank lines alone would grow with each merge.
  const [before, after] = texts.map(text => text.replace(/\n\s*\n/g, '\n').trim())
  if (before === after || (earlier.fromObsidian && later.fromObsidian)) return later
  const read = [earlier, later].find(note => note.fromObsidian)
  // Devices that sync in two ways may know two bases: then one would turn the lines round that the other has turned, for ever.
  const [linesBefore, linesAfter] = [before, after].map(text => text?.split('\n').sort().join('\n'))
  if (!read && linesBefore === linesAfter) return later
  const typed = earlier === read ? later : earlier
  // The later one may have been typed into just what the earlier one says.
  const isMadeOfEarlier = later.typedOver === texts[0]
  const typedOver =
    read || earlier.typedOver === later.typedOver ? typed.typedOver : isMadeOfEarlier ? texts[0] : undefined
  // Two laptops may each have begun a note of their own for that day.
  const isOtherNote = read && typedOver !== undefined && !canBeMadeOf(dailyNoteText(read), typedOver)
  const origin = isOtherNote ? '' : typedOver
  const known = baseOf(date, texts, dailyNoteText(theirs), origin)
  // What a vault's text was before says nothing about words that were typed elsewhere, nor does a day without any.
  const isUnheard = known === '' || (own.fromObsidian && known !== undefined && known !== dailyNoteText(theirs))
  // Without a base, theirs has replaced this one. If it is older, it has come from somewhere else.
  const unmet = isOwnEarlier && known !== null ? texts[0] : (origin ?? commonLines(...texts))
  // Of a day that both never had in common, what an older text of the vault lacks may have yet to come there.
  const isBehind = (known === null || known === '') && read === earlier && origin !== undefined
  const base = isBehind ? commonLines(origin, texts[0]) : ((isUnheard ? origin : undefined) ?? known ?? unmet)
  const text = mergeText(base, texts[1], texts[0], true)
  if (text === texts[1]) return later
  // All that was typed stands in the vault.
  if (read && text === dailyNoteText(read)) return { ...read, lastModified: justAfter(later.lastModified) }
  return {
    ...(isMap(later) && later),
    text,
    lastModified: justAfter(later.lastModified),
    deleted: !text.trim() || undefined,
    fromObsidian: undefined,
    typedOver: read ? dailyNoteText(read) : (later.typedOver ?? earlier.typedOver),
  }
}

export const mergeDailyNotes = (local: DailyNotes, remote: DailyNotes, baseOf: BaseOf): Merge<DailyNotes> =>
  mergeEntries(local, remote, (own, theirs, date) => mergeNote(own, theirs, baseOf, date))

/** Which of the bases the other text goes back to. */
export const baseOfNote = (bases: string[] | undefined, theirs: string): string | undefined =>
  bases?.find(base => base === theirs) ?? bases?.findLast(base => commonLines(base, theirs) === base) ?? bases?.[0]
