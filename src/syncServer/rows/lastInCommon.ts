import { sameData } from '../../lib/canonicalJson'
import { commonLines } from '../../lib/mergeText'
import { type Agreed, holdsWords, type Words, withSureTitles, wordsOf } from '../../sync/merge/bases'
import { changedAt } from './entities'

/** A record as a living row has it. */
export interface RowCopy {
  record: object
  /** When the copy was last changed that its writer knew of the server, in ms; NaN for a client that doesn't say so. */
  madeFrom: number
}

/** What was sent of a record. Earlier versions have noted no words, or nothing but the instant. */
export interface SentCopy extends Agreed {
  /** When it was last changed, in ms; 0 for a copy that others may have got without this device's knowledge. */
  at: number
}

export const sentCopyOf = (record: object): SentCopy => ({ ...wordsOf(record), at: changedAt(record) })

const idsIn = ({ subtasks = [] }: Words) => subtasks.map(({ id }) => id)

const sharedWords = (one: Words, other: Words): Words => ({
  notes: commonLines(one.notes ?? '', other.notes ?? ''),
  description: commonLines(one.description ?? '', other.description ?? ''),
  subtasks: one.subtasks?.filter(({ id }) => idsIn(other).includes(id)),
})

/**
 * What this device and the others last had in common of a record. `agreed`: the copies on which it has agreed with the server,
 * the latest first. `sent`: those that it has sent since, and that may have arrived although no answer came.
 *
 * | All rows of the record                         | Words in common                | Titles and ticks, also of subtasks        |
 * |------------------------------------------------|--------------------------------|-------------------------------------------|
 * | are one sent copy, or made from its instant    | of that copy, if they hold all | of that copy                              |
 * | have read an agreed copy                       | of that copy                   | that it shares with all they may have got |
 * | neither                                        | nobody knows                   | nobody knows                              |
 *
 * If they lack words of the sent copy, only those count that the latest agreed copy has, too, or a row where nothing is agreed:
 * they may come from another copy of its instant, as devices whose clocks are behind both give a record the next millisecond.
 *
 * Rows have read an agreed copy if they are it, or were made from it or a later one. They may have got what was sent up to the
 * instant from which they were made, whenever they were written themselves. A row that names no such instant, or a deletion,
 * counts as one that has read the latest agreed copy and may have got all that was sent.
 */
export function lastInCommon(
  rows: readonly RowCopy[],
  agreed: readonly object[],
  sent: readonly SentCopy[],
): Agreed | null {
  const areAll = (test: (row: RowCopy) => boolean) => rows.length > 0 && rows.every(test)
  const isFrom = ({ record, madeFrom }: RowCopy, copy: SentCopy) =>
    madeFrom === copy.at || sameData(sentCopyOf(record), copy)
  const copy = sent.findLast(copy => copy.at > 0 && areAll(row => isFrom(row, copy)))
  if (copy) {
    const words = 'notes' in copy ? copy : wordsOf(agreed[0] ?? {})
    const isWhole = areAll(({ record }) => holdsWords(record, words))
    const known = agreed[0] ?? rows[0]?.record ?? {}
    const common = isWhole ? words : sharedWords(words, known)
    return withSureTitles({ ...common, lastModified: new Date(copy.at).toISOString() }, [copy])
  }
  const hasRead = ({ record, madeFrom }: RowCopy, copy: object) =>
    sameData(record, copy) || !(madeFrom < changedAt(copy))
  const read = agreed.find(copy => rows.every(row => hasRead(row, copy)))
  if (!read) return null
  const sentByThen = sent.filter(({ at }) => !areAll(({ madeFrom }) => madeFrom < at))
  return withSureTitles(read, [read, ...sentByThen])
}
