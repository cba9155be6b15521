import type { TaskId, TaskLists } from './records'
import type { ListChanges } from './taskChanges'
import type { SyncNotification, TasksInput } from './tasksInput'
import { recordDeletedTasks } from './tombstones'

/** A deletion has to be remembered, or other devices would bring the record back. */
export const nothingDeleted: SyncNotification = {
  type: 'error',
  title: 'Nothing Deleted',
  message: 'The storage is full, so your other devices would not learn of it. Free some space and try again.',
}

/** For operations: the lists as they are now, and the way by which changes reach them. */
export function listWriter({
  setTasks,
  setUnscheduledTasks,
  setRecycleBin,
  setRecurringTasks,
  pushUndo,
  setSyncNotification,
}: TasksInput) {
  const lists = (): TaskLists => ({
    tasks: setTasks.now(),
    unscheduledTasks: setUnscheduledTasks.now(),
    recycleBin: setRecycleBin.now(),
    recurringTasks: setRecurringTasks.now(),
  })

  /** False when there is nothing to change. */
  function write(changes: ListChanges): boolean {
    if (!changes) return false
    if (changes.tasks) setTasks(changes.tasks)
    if (changes.unscheduledTasks) setUnscheduledTasks(changes.unscheduledTasks)
    if (changes.recycleBin) setRecycleBin(changes.recycleBin)
    if (changes.recurringTasks) setRecurringTasks(changes.recurringTasks)
    return true
  }

  /** A step that the user can take back. */
  function change(changes: ListChanges): boolean {
    if (changes) pushUndo()
    return write(changes)
  }

  /**
   * To be asked before anything is deleted for good: writes the tombstones. Without room for them the records have to
   * stay, and the user is told.
   */
  function mayDelete(ids: TaskId[]): boolean {
    if (recordDeletedTasks(ids, lists(), new Date())) return true
    setSyncNotification(nothingDeleted)
    return false
  }

  return { lists, write, change, mayDelete }
}
