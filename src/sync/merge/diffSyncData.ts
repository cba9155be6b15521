/*
 * Compares two copies of the data key by key, with at most one difference for each key. Values
 * that are both empty or hold the same data are settled first; after that their shape picks the
 * comparison: records by id, plain values as sets, maps by entry, and the rest as a whole. Each
 * comparison hands back a kind and a detail, or null, and the key is put in front at the end.
 */
import { canonicalJson, sameData } from '../../lib/canonicalJson'
import { isMap } from '../../lib/isMap'
import type { SyncData } from './syncData'

// Says in a line each how one copy of the data differs from another, in words for a log.

interface SyncDifference {
  key: string
  kind: 'added' | 'dropped' | 'items' | 'order' | 'duplicates' | 'set' | 'map' | 'value'
  summary: string
}

type Entries = Record<string, unknown>

/**
 * Null, a missing value, an empty list and an empty map all count as the same nothing; `0`,
 * `false` and an empty text don't.
 */
const isEmpty = (value: unknown) =>
  value == null || (Array.isArray(value) ? value.length === 0 : isMap(value) && Object.keys(value).length === 0)

const hasId = (entry: unknown): entry is Entries => isMap(entry) && entry.id != null
/**
 * An empty list is no record list, but it passes as a plain one, since `every` holds for no
 * entries.
 */
const isRecordList = (list: unknown[]) => list.length > 0 && list.every(hasId)
const isPlainList = (list: unknown[]) => list.every(entry => typeof entry !== 'object' || entry === null)

/**
 * `end` appears only if names were left out: six ids with a limit of 5 give `0, 1, 2, 3, 4, …`.
 */
const shortened = (names: string[], limit: number, end: string) =>
  names.slice(0, limit).join(', ') + (names.length > limit ? end : '')

function changedFields(mine: Entries, other: Entries): string {
  const fields = [...new Set([...Object.keys(mine), ...Object.keys(other)])].sort()
  return shortened(
    fields.filter(field => !sameData(mine[field], other[field])),
    4,
    ', …',
  )
}

type Difference = Pick<SyncDifference, 'kind'> & { detail: string }

/**
 * Looks records up by their id as text, so the ids `1` and `'1'` meet. Where an id is repeated in
 * a list, the map holds its last record.
 */
function diffRecords(mine: unknown[], other: unknown[]): Difference | null {
  const byId = (list: unknown[]) => new Map(list.filter(hasId).map(record => [String(record.id), record]))
  const [own, others] = [byId(mine), byId(other)]
  const changed: string[] = []
  const added: string[] = []
  for (const [id, record] of own) {
    const twin = others.get(id)
    if (!twin) added.push(id)
    else if (!sameData(record, twin)) {
      const fields = changedFields(record, twin)
      changed.push(fields ? `${id}: ${fields}` : id)
    }
  }
  const missing = [...others.keys()].filter(id => !own.has(id))
  // Order is looked at only when no record was changed, added or missing, as any of these would
  // shift the others anyway. Different lengths with the same ids also end up here.
  const isReordered =
    changed.length + added.length + missing.length === 0 &&
    (mine.length !== other.length || mine.some((record, index) => !sameId(record, other[index])))
  const listed = (ids: string[]) => `(${shortened(ids, 5, ', …')})`
  const parts = [
    changed.length > 0 && `${changed.length} changed ${listed(changed)}`,
    added.length > 0 && `+${added.length} only in result ${listed(added)}`,
    missing.length > 0 && `-${missing.length} only on other side ${listed(missing)}`,
    isReordered && 'order differs',
  ].filter(part => part !== false)
  return parts.length > 0 ? { kind: isReordered ? 'order' : 'items', detail: parts.join(', ') } : null
}

/**
 * Past the end of the shorter list the entry is undefined, which `?.` lets through.
 */
const sameId = (one: unknown, other: unknown) => String((one as Entries)?.id) === String((other as Entries)?.id)

function diffPlainLists(mine: unknown[], other: unknown[]): Difference | null {
  // As canonical text, entries can be compared in a set even if they aren't the same object.
  const [own, others] = [new Set(mine.map(canonicalJson)), new Set(other.map(canonicalJson))]
  const added = [...own].filter(entry => !others.has(entry)).length
  const missing = [...others].filter(entry => !own.has(entry)).length
  if (added + missing > 0) return { kind: 'set', detail: `+${added} / -${missing}` }
  // Both sets are equal here, so a different length can only come from repeats: `[1, 1]` and `[1]`
  // give 2 vs 1 entries. Mere order counts for nothing.
  return mine.length === other.length
    ? null
    : { kind: 'duplicates', detail: `same set, ${mine.length} vs ${other.length} entries` }
}

function diffMaps(mine: Entries, other: Entries): Difference | null {
  const names = Object.keys({ ...mine, ...other })
  // An entry that is null on one side and missing on the other is no difference, yet its name
  // counts in the total: `{ a: 1, b: 1 }` and `{ a: 2, b: 1, c: null }` give 1 of 3.
  const differing = names.filter(
    name => !(isEmpty(mine[name]) && isEmpty(other[name])) && !sameData(mine[name], other[name]),
  )
  return differing.length > 0 ? { kind: 'map', detail: `${differing.length} of ${names.length} entries differ` } : null
}

function diffValues(mine: unknown, other: unknown): Difference | null {
  if (mine === undefined) return { kind: 'dropped', detail: 'dropped' }
  if (other === undefined) return { kind: 'added', detail: 'added' }
  if (Array.isArray(mine) && Array.isArray(other)) {
    // One record list is enough, so that records against an empty list are still told by id.
    if (isRecordList(mine) || isRecordList(other)) return diffRecords(mine, other)
    if (isPlainList(mine) && isPlainList(other)) return diffPlainLists(mine, other)
  }
  if (isMap(mine) && isMap(other)) return diffMaps(mine, other)
  return { kind: 'value', detail: 'differs' }
}

/** `mine` is the side that is judged, such as the result of a merge. */
export function diffSyncKey(key: string, mine: unknown, other: unknown): SyncDifference | null {
  // Each device writes this key for itself.
  if (key === 'tombstonePrunedBefore' || (isEmpty(mine) && isEmpty(other)) || sameData(mine, other)) return null
  // Null becomes undefined, so that it is told as added or dropped like a missing key.
  const difference = diffValues(mine ?? undefined, other ?? undefined)
  return difference && { key, kind: difference.kind, summary: `${key}: ${difference.detail}` }
}

export const diffSyncData = (mine: SyncData, other: SyncData, without: readonly string[] = []): SyncDifference[] =>
  Object.keys({ ...mine, ...other })
    .sort()
    .filter(key => !without.includes(key))
    .flatMap(key => diffSyncKey(key, mine[key], other[key]) ?? [])
