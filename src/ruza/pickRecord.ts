/*
 * Settles which of two copies of a Do holds, and merges whole lists by that rule. The later
 * updatedAt wins, then the earlier observedAt, then the smaller canonical text, so swapping the
 * two sides gives the same data. Merging folds both lists into one map by id, and the result is
 * then compared with each list to tell which side has to be written.
 */
import { sameData } from '../lib/canonicalJson'
import { canonicalRecordJson, instantOf, isPlainObject, type RuzaRecord } from './records'

// Which copy of a Do holds, wherever two meet: both sides have to come to the same one.

const lastInstant = 8.64e15

/** What is no instant counts as the earliest. */
export function recordStampInstant(stamp: unknown): number {
  // NaN fails this comparison as well, so it becomes 0 and can't spoil the subtractions in
  // pickRuzaRecord.
  if (typeof stamp === 'number') return Math.abs(stamp) <= lastInstant ? stamp : 0
  return instantOf(stamp) || 0
}

type Copy = RuzaRecord | null | undefined
export type PickRecord = (a: RuzaRecord, b: RuzaRecord) => RuzaRecord

export const hasId = (record: unknown): record is RuzaRecord => ((record as Copy)?.id ?? null) !== null

export function pickRuzaRecord(a: RuzaRecord, b: Copy): RuzaRecord
export function pickRuzaRecord(a: Copy, b: RuzaRecord): RuzaRecord
export function pickRuzaRecord(a: Copy, b: Copy): Copy
export function pickRuzaRecord(a: Copy, b: Copy): Copy {
  if (!a) return b
  if (!b) return a
  if (![a, b].every(copy => isPlainObject(copy) && hasId(copy)) || String(a.id) !== String(b.id))
    throw new TypeError('pickRuzaRecord requires two copies of the same id')
  // A difference of 0 falls through to observedAt, where the operands are swapped: there the
  // smaller instant gives a positive lead.
  const lead =
    recordStampInstant(a.updatedAt) - recordStampInstant(b.updatedAt) ||
    recordStampInstant(b.observedAt) - recordStampInstant(a.observedAt)
  if (lead !== 0) return lead > 0 ? a : b
  return a === b || canonicalRecordJson(a) <= canonicalRecordJson(b) ? a : b
}

type List = readonly RuzaRecord[] | null | undefined

/** One copy of each Do, sorted by id. */
export function mergeRuzaRecordsById(listA: List, listB: List, pick: PickRecord = pickRuzaRecord): RuzaRecord[] {
  const byId = new Map<string, RuzaRecord>()
  for (const record of [...(listA ?? []), ...(listB ?? [])]) {
    if (!hasId(record)) continue
    const key = String(record.id)
    const held = byId.get(key)
    byId.set(key, held ? pick(held, record) : record)
  }
  return [...byId].sort(([a], [b]) => (a < b ? -1 : 1)).map(([, record]) => record)
}

/** Whether two copies hold the same, in whatever order their keys stand. */
export const sameRecordData = sameData

/**
 * Order and null entries don't count as a difference, but an entry without an id does, since it
 * adds a key that the merged list lacks.
 */
function holdsExactly(list: unknown, merged: RuzaRecord[]): boolean {
  if (!Array.isArray(list)) return false
  const byId = new Map(list.filter(Boolean).map(record => [String(record.id), record]))
  return byId.size === merged.length && merged.every(record => sameRecordData(byId.get(String(record.id)), record))
}

export function mergeRuzaRecordLists(local: List, remote: List, pick?: PickRecord) {
  // With one side missing, that side counts as changed even if the merged list is empty.
  if (!local && !remote) return { merged: undefined, localChanged: false, remoteChanged: false }
  const merged = mergeRuzaRecordsById(local, remote, pick)
  return { merged, localChanged: !holdsExactly(local, merged), remoteChanged: !holdsExactly(remote, merged) }
}
