import type { Task, TaskId } from '../records'
import { normalizeTaskTitle } from './storedTitle'
import { fieldsOfFragments, standingFragments, type UsedFragment } from './titleMemory'

// A title that is edited in place. What its notations set reaches the task only with the save: a card that moved off the
// screen at "@f" would take the field along, and the rest of the sentence would press shortcuts.

export interface InlineEdit {
  id: TaskId
  /** What the card showed when the edit began. */
  title: string
  text: string
  fragments: UsedFragment[]
}

export const startInlineEdit = ({ id, title }: Pick<Task, 'id' | 'title'>): InlineEdit => ({
  id,
  title,
  text: title,
  fragments: [],
})

/** The edit after a key press or a chosen suggestion. */
export const typeInlineTitle = (edit: InlineEdit, text: string, used: UsedFragment | null): InlineEdit => ({
  ...edit,
  text,
  fragments: standingFragments(edit.fragments, text, used),
})

/** The title that the edit leaves behind, and what its notations set. */
export const inlineChanges = ({ text, fragments }: InlineEdit) => ({
  ...fieldsOfFragments(fragments),
  title: normalizeTaskTitle(
    text,
    fragments.map(fragment => fragment.text),
  ),
})
