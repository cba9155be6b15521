/*
 * Looks up the task whose id the app context holds as having its notes open, and shows them in a
 * dialog; closing sets that id back to null.
 */
import { useAppContext } from '../../core'
import { SheetDialog, TaskNotesPanel } from '../../editing'
import { plainTitle } from '../../lib/titleText'
import { useTranslation } from '../../ui/useTranslation'

/** The open notes of a task on a project's card, above all cards. */
export function ProjectTaskNotes() {
  const { t } = useTranslation()
  const { expandedNotesTaskId, setExpandedNotesTaskId, tasks, unscheduledTasks, isMobile } = useAppContext()
  if (expandedNotesTaskId === null) return null
  // Each list yields its match or nothing, so the first entry is the task with a day if there is
  // one, else the one from the inbox.
  const task = [tasks, unscheduledTasks].flatMap(list => list.find(({ id }) => id === expandedNotesTaskId) ?? [])[0]
  // An id that no longer belongs to a task, as after a deletion, shows no dialog.
  if (!task) return null
  return (
    <SheetDialog
      historyKey="projectTaskNotes"
      title={plainTitle(task.title)}
      closeLabel={t('common.close')}
      onClose={() => setExpandedNotesTaskId(null)}
    >
      <TaskNotesPanel task={task} compact={false} noAutoFocus={isMobile} />
    </SheetDialog>
  )
}
