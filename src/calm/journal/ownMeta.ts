import { type NotesReader, ownKey, partsOfKey } from '../../tasks'
import type { JournalMeta, JournalMetaRecord } from '../calmRecords'
import { isDayNote } from './noteChanges'

// Where several people use one device, what belongs to the note of a day is each one's own, as the note is, and so are the
// entries that somebody adds.

const isOwn = (id: string) => isDayNote(id) && id.includes(':')

/** The ids under which the reader's own ones stand, the present one first. */
function usersIn(meta: JournalMeta, { users, isAnybodys }: NotesReader): readonly string[] {
  if (!isAnybodys) return users
  const all = new Set(Object.keys(meta).flatMap(id => (isOwn(id) ? (partsOfKey(id).user ?? []) : [])))
  return all.size === 1 ? [...all] : []
}

/** The journal's records as the user of the device knows them, days by their date. */
export function seenMeta(meta: JournalMeta, reader: NotesReader): JournalMeta {
  const ids = Object.keys(meta)
  const { isShared, isAnybodys } = reader
  if (!isShared && !ids.some(id => isOwn(id) || meta[id]?.ownerSyncId)) return meta
  const users = usersIn(meta, reader)
  const isSeen = (id: string) => {
    const { ownerSyncId, deletedAt } = meta[id] ?? {}
    // What somebody has deleted before the planner was shared says nothing of the others' notes.
    if (isDayNote(id)) return !(deletedAt && isShared && users.length > 0)
    return !ownerSyncId || isAnybodys || users.includes(ownerSyncId)
  }
  const common = ids.filter(id => !isOwn(id) && isSeen(id))
  const own = users.toReversed().flatMap(user => ids.filter(id => isOwn(id) && partsOfKey(id).user === user))
  return Object.fromEntries([...common.map(id => [id, meta[id]]), ...own.map(id => [partsOfKey(id).name, meta[id]])])
}

/** The stored records after the seen ones have changed. */
export function withSeenMeta(meta: JournalMeta, after: JournalMeta, reader: NotesReader): JournalMeta {
  const before = seenMeta(meta, reader)
  const [user] = usersIn(meta, reader)
  if (before === meta) return after
  const changed = Object.entries(after).filter(([id, record]) => before[id] !== record)
  const entries = changed.map(([id, record]): [string, JournalMetaRecord] => {
    if (user === undefined) return [id, record]
    if (!isDayNote(id)) return [id, reader.isShared && !meta[id] ? { ...record, ownerSyncId: user } : record]
    const key = ownKey(id, user)
    return [reader.isShared || meta[key] ? key : id, record]
  })
  return entries.length > 0 ? { ...meta, ...Object.fromEntries(entries) } : meta
}
