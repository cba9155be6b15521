import type { Task, TaskId } from '../records'
import { normalizeTaskTitle } from './storedTitle'
import { emptyMemory, followTitle, type TitleFields, type TitleMemory, type UsedFragment } from './titleMemory'

// A title that is edited in place. Notations typed into it change the task at once.

export interface InlineEdit {
  id: TaskId
  text: string
  memory: TitleMemory
  /** The task has changed, after one undo entry. Otherwise the save records that entry. */
  hasWritten: boolean
}

export const startInlineEdit = ({ id, title }: Pick<Task, 'id' | 'title'>): InlineEdit => ({
  id,
  text: title,
  memory: emptyMemory,
  hasWritten: false,
})

/**
 * The edit after a key press or a chosen suggestion, and what changes in the task with it. Without a task
 * that could change, such as for a day of a series, notations stay text.
 */
export function typeInlineTitle(
  edit: InlineEdit,
  text: string,
  used: UsedFragment | null,
  task: TitleFields | undefined,
): { edit: InlineEdit; changes: TitleFields | null } {
  if (!task) return { edit: { ...edit, text }, changes: null }
  const { changes, memory } = followTitle(task, edit.memory, text, used)
  const isChanged = Object.keys(changes).length > 0
  return {
    edit: { ...edit, text, memory, hasWritten: edit.hasWritten || isChanged },
    changes: isChanged ? changes : null,
  }
}

/** The title that the edit leaves behind. */
export const inlineTitle = ({ text, memory }: InlineEdit) =>
  normalizeTaskTitle(
    text,
    memory.fragments.map(fragment => fragment.text),
  )
