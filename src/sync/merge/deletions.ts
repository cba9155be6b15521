import { isMap } from '../../lib/isMap'
import { lazily } from '../../lib/lazily'
import { isDeletedBy, type Merge } from '../../lib/mergeLists'
import { recordStamp } from '../../lib/mergeStamp'
import { mergeStamps } from './stampedMaps'
import type { SyncData } from './syncData'
import { isForgettable, type TombstoneMap, tombstoneKeys } from './tombstones'

/** The records of all lists, and of lists by name. */
function recordsIn(data: SyncData): object[] {
  const lists = Object.values(data).flatMap(value => (isMap(value) ? Object.values(value) : [value]))
  return lists.flatMap(list => (Array.isArray(list) ? list.filter(isMap) : []))
}

type Deletions = Record<string, Merge<TombstoneMap>>

/**
 * The deletions that both sides know from now on, by key. Those that are older than the fence are forgotten, but for two
 * cases. By some a record still goes: they spread with that. And when some have only just come in, all that the other side
 * holds stay for now: whoever has made them may have a slow clock, and others may not have heard of them yet.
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
    const forgotten = new Set(
      Object.keys(merged).filter(id => isOld(id, merged[id]) && !(hasNews && Object.hasOwn(theirs, id))),
    )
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
