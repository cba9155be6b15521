import { recordStamp, toInstant } from '../../lib/mergeStamp'
import { commonLines, mergeText } from '../../lib/mergeText'
import type { ListKind } from './entities'

// Of a record that two devices have changed, the later copy counts. But no device can bring back what was typed into the
// notes of the other: they are joined.

const typedFields = ['notes', 'description']
const stampFields: Partial<Record<ListKind, string>> = { goals: 'updatedAt', projects: 'updatedAt', areas: 'updatedAt' }

const textIn = (record: object, field: string) => String(Reflect.get(record, field) ?? '')

const stampOf = (record: object) => toInstant(recordStamp(record))

/** A text that has been joined once, and comes again, adds nothing. */
function joined(base: string | null, mine: string, theirs: string): string {
  const lines = mine.split('\n')
  const isPart = mine !== base && theirs.split('\n').every(line => lines.includes(line))
  return isPart ? mine : mergeText(base ?? commonLines(mine, theirs), mine, theirs)
}

/** The copy that is kept, with what was typed into the others since all were one. */
export function withTypedTexts(kind: ListKind, kept: object, others: object[], base: object): object {
  const news = typedFields.flatMap(field => {
    const mine = textIn(kept, field)
    const whole = others.reduce((text, other) => {
      // An older one was written by a device that had not seen it.
      const before = stampOf(other) < stampOf(base) ? null : textIn(base, field)
      return joined(before, text, textIn(other, field))
    }, mine)
    return whole === mine ? [] : [[field, whole]]
  })
  if (news.length === 0) return kept
  // Later than each of them, so that every device takes it.
  const stamp = new Date(stampOf(kept) + 1).toISOString()
  return { ...kept, ...Object.fromEntries(news), [stampFields[kind] ?? 'lastModified']: stamp }
}
