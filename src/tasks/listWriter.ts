import type { TFunction } from 'i18next'
import type { SyncNotification } from '../core'
import { locateTask } from './lookup'
import type { TaskId } from './records'
import { type ListChanges, seriesMadeOf } from './taskChanges'
import type { TasksInput } from './tasksInput'
import { recordDeletedTasks } from './tombstones'

/** A deletion has to be remembered, or other devices would bring the record back. */
export const nothingDeleted = (t: TFunction): SyncNotification => ({
  type: 'error',
  title: t('task.nothingDeletedTitle'),
  message: t('task.nothingDeleted'),
})

const arrivalMs = 500

/** For operations whose changes the user can take back, or that delete something for good. */
export function listWriter({
  listsNow,
  changeLists,
  pushUndo,
  setSyncNotification,
  t,
}: Pick<TasksInput, 'listsNow' | 'changeLists' | 'pushUndo' | 'setSyncNotification' | 't'>) {
  /** A step that the user can take back. False when there is nothing to change. */
  function change(changes: ListChanges): boolean {
    if (changes) pushUndo(() => changeLists(changes))
    return changes !== null
  }

  /** For typed text. Another window's lists arrive one by one: in between, a task that has moved stands in none. */
  function whenArrived(id: TaskId, store: () => void) {
    if (locateTask(id, listsNow()) || seriesMadeOf(listsNow(), id)) store()
    else setTimeout(store, arrivalMs)
  }

  /**
   * To be asked before anything is deleted for good: writes the tombstones. Without room for them the records have to
   * stay, and the user is told. `rest`: as with `recordTombstones`.
   */
  function mayDelete(ids: TaskId[], rest?: Record<string, string>): boolean {
    if (recordDeletedTasks(ids, listsNow(), new Date(), rest)) return true
    setSyncNotification(nothingDeleted(t))
    return false
  }

  return { change, whenArrived, mayDelete }
}
