import { useAppContext, useWatched } from '../core'
import { MobileTaskEditorSheet } from './MobileTaskEditorSheet'
import { NewTaskProvider } from './newTaskContext'
import { TaskEditorModal } from './TaskEditorModal'

// Made once, so that they aren't drawn again with each letter.
const sheet = <MobileTaskEditorSheet />
const modal = <TaskEditorModal />

/** The form for new and existing tasks. What is opened in it next begins in a fresh one. */
export function TaskEditor() {
  const { isMobile, taskDraft } = useAppContext()
  const { newTask } = useWatched(taskDraft)
  return (
    <NewTaskProvider key={newTask.notesDraftKey} value={newTask}>
      {isMobile ? sheet : modal}
    </NewTaskProvider>
  )
}
