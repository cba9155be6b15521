import { readText } from '../platform/localStore'
import { recordTombstones, tombstoneOf } from '../platform/tombstones'
import type { Task, TaskId, TaskLists } from './records'

// The ids of deleted tasks and series.

export const deletedTaskIdsKey = 'dar-adarave-deleted-task-ids'

/** By id and date, what has gone from the notes vault. */
export const deletedVaultKeysKey = 'dar-adarave-deleted-obsidian-keys'

export const recycleBinKey = 'dar-adarave-recycle-bin'
export const scheduledTasksKey = 'dar-adarave-tasks'

/** Of a list as the store holds it, the records that pass. Null when its text can't be read. */
export function storedRecords(key: string, passes: (record: Task) => boolean): Task[] | null {
  try {
    return JSON.parse(readText(key) ?? '[]').filter(passes)
  } catch {
    return null
  }
}

/** What the store would hold of a list without these. */
export function storedWithout(key: string, ids: TaskId[]): Record<string, string> {
  const gone = new Set(ids.map(String))
  const rest = storedRecords(key, record => !gone.has(String(record?.id)))
  return rest ? { [key]: JSON.stringify(rest) } : {}
}

export const taskTombstone = (id: TaskId) => tombstoneOf(deletedTaskIdsKey, id)

/** The tombstones of these ids, later than every record that bears one of them. `rest`: as with `recordTombstones`. */
export function recordDeletedTasks(ids: TaskId[], lists: TaskLists, now: Date, rest?: Record<string, string>): boolean {
  const deleted = new Set(ids.map(String))
  const records = [...lists.tasks, ...lists.unscheduledTasks, ...lists.recurringTasks, ...lists.recycleBin]
  const bearers = records.filter(record => deleted.has(String(record.id)))
  if (!recordTombstones(deletedTaskIdsKey, [...ids.map(id => ({ id })), ...bearers], now, rest)) return false
  // What goes on as a series would come back beside it, as its line still stands in a note.
  const withLines = [...lists.tasks, ...lists.unscheduledTasks].filter(
    task => task.importSource === 'obsidian' && bearers.includes(task),
  )
  if (withLines.length > 0) recordTombstones(deletedVaultKeysKey, withLines, now)
  return true
}
