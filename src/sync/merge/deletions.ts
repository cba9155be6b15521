import { isMap } from '../../lib/isMap'
import { lazily } from '../../lib/lazily'
import { isDeletedBy, type Merge } from '../../lib/mergeLists'
import { recordStamp } from '../../lib/mergeStamp'
import { followRetiredChain, type RetiredTaskMap } from '../retiredIds'
import { mergeRetiredTaskIds } from '../retiredLists'
import type { Merging } from './rules'
import { mergeStamps } from './stampedMaps'
import type { SyncData } from './syncData'
import { taskPlaces } from './taskLists'
import { isForgettable, type TombstoneMap, tombstoneKeys } from './tombstones'

/** The records of all lists, and of lists by name. */
function recordsIn(data: SyncData): object[] {
  const lists = Object.values(data).flatMap(value => (isMap(value) ? Object.values(value) : [value]))
  return lists.flatMap(list => (Array.isArray(list) ? list.filter(isMap) : []))
}

type Deletions = Record<string, Merge<TombstoneMap>>

/**
 * The deletions that both sides know from now on, by key. Those that are older than the fence are forgotten, but for two
 * cases. By some a record still goes: they spread with that. And when some have only just come in, all of them stay for now:
 * whoever has made them may have a slow clock, and others may not have heard of them yet.
 */
export function mergeDeletions(local: SyncData, remote: SyncData, fence: Date): Deletions {
  const isOld = (id: string, deletedAt = '') => isForgettable(id, deletedAt, fence)
  const mapOf = (side: SyncData, key: string) => (side[key] ?? {}) as TombstoneMap
  const hasNews = tombstoneKeys.some(key =>
    Object.entries(mapOf(remote, key)).some(
      ([id, deletedAt]) => isOld(id, deletedAt) && !Object.hasOwn(mapOf(local, key), id),
    ),
  )
  const records = lazily(() => [local, remote].flatMap(recordsIn))

  function merge(own: TombstoneMap, theirs: TombstoneMap): Merge<TombstoneMap> {
    const { merged } = mergeStamps(own, theirs)
    const forgotten = new Set(Object.keys(merged).filter(id => isOld(id, merged[id]) && !hasNews))
    if (forgotten.size > 0) {
      for (const record of records()) {
        const id = String(Reflect.get(record, 'id'))
        if (forgotten.has(id) && isDeletedBy(merged[id], recordStamp(record))) forgotten.delete(id)
      }
    }
    const kept = Object.entries(merged).filter(([id]) => !forgotten.has(id))
    const lacksSome = (side: TombstoneMap) => kept.some(([id, at]) => side[id] !== at)
    return { merged: Object.fromEntries(kept), localChanged: lacksSome(own), remoteChanged: lacksSome(theirs) }
  }
  return Object.fromEntries(tombstoneKeys.map(key => [key, merge(mapOf(local, key), mapOf(remote, key))]))
}

const retiredIn = (side: SyncData) => (side.retiredTaskIds ?? {}) as RetiredTaskMap

/**
 * The deletions that take a task along. A retired one is folded into its successor instead: what somebody has typed under the
 * old id, before they heard of the new one, would be lost.
 */
export function goneTaskIds({ deletedTaskIds }: Deletions, local: SyncData, remote: SyncData): TombstoneMap {
  const deletedIds = deletedTaskIds?.merged ?? {}
  const retired = mergeRetiredTaskIds(retiredIn(local), retiredIn(remote))
  if (Object.keys(retired).length === 0) return deletedIds
  const lists = [local, remote].flatMap(side => taskPlaces.map(place => side[place]))
  const present = new Set(lists.flatMap(list => (Array.isArray(list) ? list.map(({ id }) => String(id)) : [])))
  const isFolded = (id: string) => present.has(followRetiredChain(retired, id) ?? '')
  return Object.fromEntries(Object.entries(deletedIds).filter(([id]) => !isFolded(id)))
}

/** Retired, with a successor that lives. */
export const isFolded = (id: string, { deletions, goneTaskIds }: Pick<Merging, 'deletions' | 'goneTaskIds'>): boolean =>
  Object.hasOwn(deletions.deletedTaskIds?.merged ?? {}, id) && !Object.hasOwn(goneTaskIds, id)
