/*
 * Shows the notes of the task whose id the app context holds, in a bottom sheet that sets that id
 * back to null on closing. Inside the native shell, a task with a native event id gets the device
 * event editor; otherwise the task's own notes panel is drawn.
 */
import { useAppContext } from '../core'
import { DeviceEventNotesEditor, TaskNotesPanel } from '../editing'
import { plainTitle } from '../lib/titleText'
import { isNativeShell } from '../platform/bridges'
import type { Task, TaskId } from '../tasks'
import { BottomSheet } from '../ui/BottomSheet'
import { useTranslation } from '../ui/useTranslation'
import { AppointmentFacts } from '../views'

interface NotesSheetProps {
  /** Among the items that the screen shows. */
  findTask(id: TaskId): Task | undefined
}

/** The open notes, where the rows have no room for them. */
export function NotesSheet({ findTask }: NotesSheetProps) {
  const { t } = useTranslation()
  const { expandedNotesTaskId, setExpandedNotesTaskId } = useAppContext()
  // An id that findTask no longer knows draws nothing either, though it stays set in the context.
  const task = expandedNotesTaskId === null ? undefined : findTask(expandedNotesTaskId)
  if (!task) return null
  return (
    <BottomSheet
      historyKey="tlNotes"
      title={plainTitle(task.title)}
      closeLabel={t('common.close')}
      isCard
      onClose={() => setExpandedNotesTaskId(null)}
    >
      <AppointmentFacts task={task} />
      {task.nativeEventId && isNativeShell() ? (
        <DeviceEventNotesEditor task={task} />
      ) : (
        <TaskNotesPanel task={task} noAutoFocus />
      )}
    </BottomSheet>
  )
}
