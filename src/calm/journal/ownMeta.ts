import { type NotesReader, ownKey, partsOfKey } from '../../tasks'
import type { JournalMeta, JournalMetaRecord } from '../calmRecords'
import { isDayNote } from './noteChanges'

// Where several people use one device, what belongs to the note of a day is each one's own, as the note is.

const isOwn = (id: string) => isDayNote(id) && id.includes(':')

/** The journal's records as the user of the device knows them, days by their date. */
export function seenMeta(meta: JournalMeta, { users: [user], isShared }: NotesReader): JournalMeta {
  const ids = Object.keys(meta)
  if (!isShared && !ids.some(isOwn)) return meta
  // What somebody has deleted before the planner was shared says nothing of the others' notes.
  const common = ids.filter(id => !isOwn(id) && !(user && isShared && isDayNote(id) && meta[id]?.deletedAt))
  const own = ids.filter(id => isOwn(id) && partsOfKey(id).user === user)
  return Object.fromEntries([...common.map(id => [id, meta[id]]), ...own.map(id => [partsOfKey(id).name, meta[id]])])
}

/** The stored records after the seen ones have changed. */
export function withSeenMeta(meta: JournalMeta, after: JournalMeta, reader: NotesReader): JournalMeta {
  const before = seenMeta(meta, reader)
  if (before === meta) return after
  const [user] = reader.users
  const changed = Object.entries(after).filter(([id, record]) => before[id] !== record)
  const entries = changed.map(([id, record]): [string, JournalMetaRecord] => {
    const key = user === undefined || !isDayNote(id) ? id : ownKey(id, user)
    return [reader.isShared || meta[key] ? key : id, record]
  })
  return entries.length > 0 ? { ...meta, ...Object.fromEntries(entries) } : meta
}
