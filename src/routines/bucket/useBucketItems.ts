/*
 * Gives the rows and columns their actions on the bucket list. Each takes the inbox, lets a pure
 * function of bucketItems or moveOutOfBucket work out the new tasks, and stores the result within
 * pushUndo.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { displayTitle } from '../../lib/titleText'
import { type BucketId, moveOutOfBucket, type Task } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { inOtherList, newBucketItem, toggledItem, withItemAt } from './bucketItems'

/** What is done with the items of the bucket list. */
export function useBucketItems() {
  const { t } = useTranslation()
  const { setUnscheduledTasks, reorderUnscheduledTasks, pushUndo, setUndoToast } = useAppContext()
  const { multiUserEnabled, meUserSyncId } = useFeatureContext()
  // The task is looked up by id in the current inbox, so changes made since the row was drawn
  // aren't overwritten by its older item.
  const change = (item: Task, changed: (item: Task, now: Date) => Task) =>
    pushUndo(() =>
      setUnscheduledTasks(inbox => inbox.map(task => (task.id === item.id ? changed(task, new Date()) : task))),
    )
  return {
    add(title: string, bucket: BucketId) {
      // Made outside the updater, so the random id stays the same however often that runs.
      const item = newBucketItem(title, bucket, multiUserEnabled ? meUserSyncId : null, new Date())
      pushUndo(() => setUnscheduledTasks(inbox => [...inbox, item]))
    },
    toggle: (item: Task) => change(item, toggledItem),
    moveToOtherList: (item: Task) => change(item, inOtherList),
    sendToInbox(item: Task) {
      change(item, moveOutOfBucket)
      setUndoToast({ message: t('task.sentToInbox', { title: displayTitle(item.title) }), actionable: true })
    },
    /** Both are open items of one list. */
    moveTo(item: Task | undefined, target: Task | undefined) {
      const inbox = setUnscheduledTasks.now()
      const reordered = withItemAt(inbox, item?.id, target?.id)
      // withItemAt returns the very same array if nothing moves, so no undo step is made for it.
      if (reordered === inbox) return
      pushUndo(() => reorderUnscheduledTasks(reordered))
    },
  }
}
