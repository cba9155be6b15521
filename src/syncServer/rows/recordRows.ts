/*
 * Merges pulled rows into one of the planner's record lists. Only ids with a pulled row or a newly
 * heard deletion are looked at, and each is settled alone by the shared merge rules. The result
 * leaves in two ways: the returned list is what the planner should hold, and `merge.dirty` gathers
 * the rows that the server must hold otherwise. If nothing changes, the very same list comes back,
 * which comparisons by identity rely on.
 */
import { sameData } from '../../lib/canonicalJson'
import { isFolded } from '../../sync/merge/deletions'
import { mergeKey } from '../../sync/merge/rules'
import { carryLocalTaskFields } from '../../sync/merge/takenTasks'
import { tombstoneKeys } from '../../sync/merge/tombstones'
import type { Task, TombstoneMap } from '../../tasks'
import { entityIdOf, idIn, type ListKind, listOf, splitEntityId } from './entities'
import { isGoneWithRow, type RowMerge } from './rowMerge'

const taskKinds: ListKind[] = ['tasks', 'unscheduledTasks', 'recycleBin']

/** A task with what another copy alone knows. */
const withFieldsOf = (kind: ListKind, record: object, other: object | undefined): object =>
  other && taskKinds.includes(kind) ? (carryLocalTaskFields([record as Task], [other as Task])[0] ?? record) : record

/** The ids of which the planner hears only now that they were deleted. */
const newlyDeleted = ({ data, pulled }: RowMerge): string[] =>
  tombstoneKeys.flatMap(key => {
    const known = (data[key] ?? {}) as TombstoneMap
    return Object.keys(pulled[key] ?? {}).filter(id => !Object.hasOwn(known, id))
  })

/** What the planner has to hold of a record that it, the server or both have. */
function mergeRecord(kind: ListKind, id: string, own: object | undefined, theirs: object | undefined, merge: RowMerge) {
  const entityId = entityIdOf(kind, id)
  const row = merge.rows.get(entityId)
  const isRetired = kind !== 'recycleBin' && isFolded(id, merge.merging)
  // `isGoneWithRow` also marks the row dirty when the planner's copy outlives the deletion. For a
  // folded id it isn't asked, so the copy stays without being marked here.
  if (row && !row.entity) return !isRetired && isGoneWithRow(row, own, merge) ? undefined : own
  const { routinesDate } = merge.data
  const { merged, remoteChanged } = mergeKey(kind, {
    ...merge.merging,
    local: { routinesDate, [kind]: own ? [own] : [] },
    remote: { routinesDate: row?.entity?._key ?? routinesDate, [kind]: theirs ? [theirs] : [] },
  })
  const [record] = merged as object[]
  const kept = record && withFieldsOf(kind, record, record === own ? theirs : own)
  // Compares by identity: the server knows the record if the merge left its side alone and the
  // kept copy adds no field to it. Without a pulled copy, a record that stays needs no sending,
  // but one that a new deletion removed marks its row.
  const isKnownThere = theirs ? !remoteChanged && (!kept || withFieldsOf(kind, theirs, kept) === theirs) : kept
  if (!isKnownThere) merge.dirty.add(entityId)
  return kept
}

/** The planner's list with what was pulled of it: changed records stay in their places, new ones follow. */
export function mergeRecordRows(kind: ListKind, merge: RowMerge): object[] {
  const list = listOf(merge.data, kind)
  const idOf = idIn(kind)
  // Ids in row names are text, so a record's id is made text before the two are matched.
  const theirs = new Map(listOf(merge.pulled, kind).map(record => [String(idOf(record)), record]))
  const rowIds = [...merge.rows.keys()].map(splitEntityId).flatMap(([rowKind, id]) => (rowKind === kind ? id : []))
  const deleted = new Set(newlyDeleted(merge))
  const ids = new Set([...rowIds, ...deleted])
  if (ids.size === 0) return list
  const own = new Map<string, object>()
  for (const record of list) {
    const id = String(idOf(record))
    if (ids.has(id)) own.set(id, record)
  }
  const changes = new Map<string, object | undefined>()
  for (const id of ids) {
    const [mine, other] = [own.get(id), theirs.get(id)]
    // Equal copies still need the merge if a deletion has just been heard of. Deletions come from
    // all tombstone keys, so many ids may belong to other lists; those are found on neither side
    // and skipped.
    if (mine ? sameData(mine, other) && !deleted.has(id) : !other) continue
    const kept = mergeRecord(kind, id, mine, other, merge)
    if (kept !== mine) changes.set(id, kept)
  }
  if (changes.size === 0) return list
  const present = list.map(record => {
    const id = String(idOf(record))
    return changes.has(id) ? changes.get(id) : record
  })
  // Records that already have a place yield undefined here, lest they appear twice; the filter
  // below drops these along with the removed ones.
  const added = [...changes].map(([id, record]) => (own.has(id) ? undefined : record))
  return [...present, ...added].filter(record => record !== undefined)
}
