import type { SyntheticEvent } from 'react'
import { flushSync } from 'react-dom'
import { useAppContext } from '../core'
import { hasId } from '../tasks'

/** Notes and subtasks are stored when their field is left, and a tap on a button need not leave it. */
const leaveField = () =>
  flushSync(() => {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  })

/** What the buttons of the task form do. */
export function useFormEnd() {
  const { taskDraft, newTaskInputRef, mobileEditingTask: editing } = useAppContext()
  const { addTask, saveMobileEditTask, moveToRecycleBin, sendTaskToBucket, listsNow, scheduleInForm } = useAppContext()
  const { closeEditor, leaveEditor, callOffEditor } = useAppContext()

  /** By a slip: everything is there when the form opens again. */
  function leave() {
    leaveField()
    leaveEditor()
  }
  /** By a no: the words are there. */
  function callOff() {
    leaveField()
    callOffEditor()
  }
  /** What was typed is stored before the task goes elsewhere. */
  function saveTyped() {
    leaveField()
    if (taskDraft.now().newTask.title.trim()) saveMobileEditTask()
    else closeEditor()
  }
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
    leave,
    callOff,
    /** For the form's layer: Escape is a no, a press beside it a slip. */
    closing: { onClose: callOff, onSlip: leave },
    remove() {
      leaveField()
      if (editing) moveToRecycleBin(editing.id)
      closeEditor()
    },
    /** Only such a task can go to the bucket list, or get a day here. */
    isOfInbox: editing !== null && !editing.date && !editing.bucketId,
    sendToBucket() {
      saveTyped()
      if (editing) sendTaskToBucket(editing.id)
    },
    schedule() {
      saveTyped()
      const saved = listsNow().unscheduledTasks.find(hasId(editing?.id))
      if (saved) scheduleInForm(saved)
    },
  }
}
