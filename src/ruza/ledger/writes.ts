import { hasId, mergeRuzaRecordsById, type PickRecord, pickRuzaRecord, sameRecordData } from '../pickRecord'
import { type RuzaRecord, validateRuzaRecord } from '../records'

// How Dos that are to be written meet the list that stands. The window and its database both go by this.

export interface LedgerWrite {
  record: RuzaRecord
  /** The copy that was edited. Where another one stands by now, nothing is written. Without it, the pick rule decides. */
  replaces?: RuzaRecord
}

export interface WriteOutcome {
  /** What stands under the ids of the writes. */
  copies: RuzaRecord[]
  /** The ids whose edited copy was no longer there. */
  refused: string[]
}

/** One copy that can't be compared must not keep all others from being stored. */
function pickSound(a: RuzaRecord, b: RuzaRecord): RuzaRecord {
  try {
    return pickRuzaRecord(a, b)
  } catch {
    return validateRuzaRecord(a).ok ? a : b
  }
}

/** One copy of each Do in both lists. What is stored may be anything. */
export const joinLists = (stored: unknown, more: RuzaRecord[]) =>
  mergeRuzaRecordsById(Array.isArray(stored) ? stored : [], more, pickSound)

export function applyWrites(stored: unknown, writes: LedgerWrite[]): WriteOutcome & { list: RuzaRecord[] } {
  const ids = new Set(writes.map(({ record }) => record.id))
  const list = joinLists(stored, [])
  const standing = new Map(list.filter(({ id }) => ids.has(id)).map(record => [record.id, record]))
  const refused: string[] = []
  for (const { record, replaces } of writes) {
    const present = standing.get(record.id)
    // Another window may have stored it already, from the list of what waits.
    const isEditable = !replaces || [replaces, record].some(copy => sameRecordData(copy, present))
    if (isEditable) standing.set(record.id, present ? pickSound(present, record) : record)
    else refused.push(record.id)
  }
  const copies = [...standing.values()]
  return { list: joinLists(list, copies), copies, refused }
}

/** For copies that are known to stand in the store. */
export const pickStored: PickRecord = (known, stored) => (sameRecordData(known, stored) ? known : stored)

/** Sorting a long list anew takes much longer than to find the places of a few copies. */
const fewCopies = 20

/** The list with these copies. All other records stay the very same objects, and so does a list that they don't change. */
export function withCopies(list: RuzaRecord[], copies: RuzaRecord[], pick: PickRecord = pickSound): RuzaRecord[] {
  if (copies.length > fewCopies) return mergeRuzaRecordsById(list, copies, pick)
  // What bears no id leaves the store with the next write, too.
  let next = list.some(record => !hasId(record)) ? list.filter(hasId) : list
  for (const copy of copies) {
    const index = next.findIndex(({ id }) => id === copy.id)
    const known = next[index]
    const place = known ? index : next.findIndex(({ id }) => id > copy.id)
    const picked = known ? pick(known, copy) : copy
    if (picked !== known) next = next.toSpliced(place < 0 ? next.length : place, known ? 1 : 0, picked)
  }
  return next
}
