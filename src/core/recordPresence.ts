import { recordStamp, stampAfter } from '../lib/mergeStamp'
import { recordTombstones, tombstoneOf } from '../platform/tombstones'
import type { SharedSetter } from './members'

/**
 * Writes whether a record is there, for the steps of undo: it goes as a deletion, and comes back to its place as it went,
 * with a stamp later than that. False when it can't go or come: the store may have no room for the deletion.
 */
export function recordPresence<T extends { id: string }>(setList: SharedSetter<T[]>, deletedIds: string, id: string) {
  let gone: { record: T; place: number } | undefined
  return (isThere: boolean): boolean => {
    const list = setList.now()
    const record = list.find(other => other.id === id)
    if (isThere) {
      if (record || !gone) return false
      const stampName = 'updatedAt' in gone.record ? 'updatedAt' : 'lastModified'
      const back = { ...gone.record, [stampName]: stampAfter(new Date(), tombstoneOf(deletedIds, id)) }
      setList(list.toSpliced(gone.place, 0, back))
      return true
    }
    if (!record || !recordTombstones(deletedIds, [{ id, lastModified: recordStamp(record) }], new Date())) return false
    gone = { record, place: list.indexOf(record) }
    setList(list.filter(other => other !== record))
    return true
  }
}
