import { recordTombstones, tombstoneOf } from '../platform/tombstones'
import type { TaskId, TaskLists } from './records'

// The ids of deleted tasks and series.

export const deletedTaskIdsKey = 'dar-adarave-deleted-task-ids'

export const taskTombstone = (id: TaskId) => tombstoneOf(deletedTaskIdsKey, id)

/** The tombstones of these ids, later than every record that bears one of them. */
export function recordDeletedTasks(ids: TaskId[], lists: TaskLists, now: Date): boolean {
  const deleted = new Set(ids.map(String))
  const records = [...lists.tasks, ...lists.unscheduledTasks, ...lists.recurringTasks, ...lists.recycleBin]
  const bearers = records.filter(record => deleted.has(String(record.id)))
  return recordTombstones(deletedTaskIdsKey, [...ids.map(id => ({ id })), ...bearers], now)
}
