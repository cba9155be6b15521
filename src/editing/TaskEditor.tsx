import { useDeferredValue } from 'react'
import { useAppContext, useWatched } from '../core'
import type { NewTask } from '../tasks'
import { MobileTaskEditorSheet } from './MobileTaskEditorSheet'
import { NewTaskProvider } from './newTaskContext'
import { TaskEditorModal } from './TaskEditorModal'

// Made once, so that they aren't drawn again with each letter.
const sheet = <MobileTaskEditorSheet />
const modal = <TaskEditorModal />

/** A letter of the title is shown first, what it does to the other fields follows. What is typed in those never waits. */
function useShownTask(): NewTask {
  const { taskDraft, newTaskInputRef } = useAppContext()
  const task = useWatched(taskDraft).newTask
  const earlier = useDeferredValue(task)
  const isTitleTyped = earlier.title !== task.title && document.activeElement === newTaskInputRef.current
  return isTitleTyped && earlier.notesDraftKey === task.notesDraftKey ? earlier : task
}

/** The form for new and existing tasks. What is opened in it next begins in a fresh one. */
export function TaskEditor() {
  const { isMobile } = useAppContext()
  const newTask = useShownTask()
  return (
    <NewTaskProvider key={newTask.notesDraftKey} value={newTask}>
      {isMobile ? sheet : modal}
    </NewTaskProvider>
  )
}
