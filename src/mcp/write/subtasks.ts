/*
 * Adds and edits the steps inside a task. A subtask has no list of its own in the view, so each
 * change makes a new copy of the owning task and puts that in the old one's place. `checkedOwner`
 * first settles whether the task may be edited at all, and `changed` builds the data and changes
 * for both writes, to which they add their undo.
 */
import { parseRecurringId, type Subtask, type TaskId, withTask } from '../../tasks'
import { subtaskRecord } from '../read/taskRecords'
import { refuse } from '../refusal'
import type { McpView } from '../view'
import { checkedTask, checkedTitle, type FoundTask, refuseEvent, refuseRoutine } from './checks'
import { taskData } from './tasks'
import { fieldsBefore, patchOf, quoted, touchedText, type Write } from './written'

// The steps of a task.

function checkedOwner(view: McpView, id: TaskId, operation: string): FoundTask {
  // Occurrences and routines are refused before the lookup, so they get advice that fits them
  // whatever the lookup would say. The event test has to wait for the task.
  if (parseRecurringId(id)) {
    refuse(
      'validation',
      `${id} is a recurring-task instance: ${operation} on recurring series is not supported over MCP. Edit the series in Tolvane`,
    )
  }
  refuseRoutine(view, id, operation)
  const found = checkedTask(view, id)
  refuseEvent(found.task, id)
  return found
}

/**
 * Ids are compared as strings, so a stored number matches the text of a request. A task without
 * subtasks is treated as having an empty list.
 */
export const findSubtask = ({ subtasks = [] }: { subtasks?: Subtask[] }, id: string) =>
  subtasks.find(subtask => String(subtask.id) === String(id))

const dataOf = (found: FoundTask, subtask: Subtask) => ({ ...taskData(found), subtask: subtaskRecord(subtask) })

function changed(view: McpView, { task, isScheduled }: FoundTask, subtasks: Subtask[], subtask: Subtask) {
  // A copy: the task in the view must stay as it is, because the undo data is taken from the old
  // state.
  const next = { ...task, subtasks }
  return {
    data: dataOf({ task: next, isScheduled }, subtask),
    changes: withTask(view, task.id, () => next) ?? {},
  }
}

export const addSubtask: Write<'add_subtask'> = (view, { taskId, subtaskId, ...params }) => {
  const title = checkedTitle(params.title)
  const found = checkedOwner(view, taskId, 'adding a subtask')
  // A known id means that the step was added before. The answer shows it as it is now, and the
  // title sent this time has no effect.
  const known = findSubtask(found.task, subtaskId)
  if (known) return { data: dataOf(found, known) }
  const subtask = { id: subtaskId, title, completed: false }
  return {
    ...changed(view, found, [...(found.task.subtasks ?? []), subtask], subtask),
    undo: {
      summary: `Added subtask to ${quoted(found.task.title)}`,
      op: { kind: 'remove_created_subtask', taskId, subtaskId, after: subtask },
    },
  }
}

export const updateSubtask: Write<'update_subtask'> = (view, { taskId, subtaskId, set = {} }) => {
  const found = checkedOwner(view, taskId, 'editing a subtask')
  const { subtasks = [] } = found.task
  const subtask =
    findSubtask(found.task, subtaskId) ??
    refuse('not_found', `No subtask with id ${JSON.stringify(subtaskId)} on task ${taskId}`)
  const title = set.title === undefined ? subtask.title : checkedTitle(set.title)
  const { completed = Boolean(subtask.completed) } = set
  // Values equal to the stored ones are passed as undefined, to keep them out of the patch. For an
  // open step "Milk", a title of " Milk " and `completed: true` leave only `completed`, since the
  // title is trimmed before the comparison.
  const patch = patchOf({
    title: title === subtask.title ? undefined : title,
    completed: completed === Boolean(subtask.completed) ? undefined : completed,
  })
  if (Object.keys(patch).length === 0) return { data: dataOf(found, subtask) }

  const edited = { ...subtask, ...patch }
  // `with` copies the array and leaves the view's own alone. `indexOf` goes by reference and can't
  // miss, because the step was found in this very array.
  return {
    ...changed(view, found, subtasks.with(subtasks.indexOf(subtask), edited), edited),
    undo: {
      summary: `Edited a subtask of ${quoted(found.task.title)} ${touchedText(patch)}`,
      op: { kind: 'restore_subtask_fields', taskId, subtaskId, ...fieldsBefore(subtask, patch) },
    },
  }
}
