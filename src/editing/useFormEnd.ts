import type { SyntheticEvent } from 'react'
import { flushSync } from 'react-dom'
import { useAppContext } from '../core'

/** Notes and subtasks are stored when their field is left, and a tap on a button need not leave it. */
const leaveField = () =>
  flushSync(() => {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  })

/** What the buttons of the task form do. */
export function useFormEnd() {
  const { taskDraft, newTaskInputRef, mobileEditingTask: editing } = useAppContext()
  const { addTask, saveMobileEditTask, moveToRecycleBin, sendTaskToBucket, closeEditor, leaveEditor } = useAppContext()
  return {
    submit(event: SyntheticEvent) {
      event.preventDefault()
      if (!taskDraft.now().newTask.title.trim()) {
        newTaskInputRef.current?.focus()
        return
      }
      const wrongField = event.currentTarget.querySelector<HTMLElement>('[data-wrong]')
      if (wrongField) {
        wrongField.focus()
        return
      }
      leaveField()
      if (editing) saveMobileEditTask()
      else addTask()
    },
    leave() {
      leaveField()
      leaveEditor()
    },
    remove() {
      leaveField()
      if (editing) moveToRecycleBin(editing.id)
      closeEditor()
    },
    /** Only an inbox task can go there. */
    canGoToBucket: editing !== null && !editing.date && !editing.bucketId,
    /** With what was typed. */
    sendToBucket() {
      leaveField()
      if (!editing) return
      if (taskDraft.now().newTask.title.trim()) saveMobileEditTask()
      else closeEditor()
      sendTaskToBucket(editing.id)
    },
  }
}
