import { useAppContext } from '../core'
import { MobileTaskEditorSheet } from './MobileTaskEditorSheet'
import { TaskEditorModal } from './TaskEditorModal'

/** The form for new and existing tasks. What is opened in it next begins in a fresh one. */
export function TaskEditor() {
  const { isMobile, newTask } = useAppContext()
  const Host = isMobile ? MobileTaskEditorSheet : TaskEditorModal
  return <Host key={newTask.notesDraftKey} />
}
