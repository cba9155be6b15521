/*
 * Sets a task, or one day of a recurring series, to done or open. An id that parses as an
 * occurrence is handled through its series and date; other ids pass the routine, event and server
 * guards first. Both paths compare the wanted state with the present one before they act, because
 * the change underneath is a toggle and would reverse a state that is already right. Where the two
 * agree, the answer has data but neither changes nor undo.
 */
import { isValidCivilDate, localTimestampWithOffset } from '../../lib/civilDate'
import { completedDatesOf, hasId, parseRecurringId, type Task, withToggledCompletion } from '../../tasks'
import { blockRecord } from '../read/taskRecords'
import { refuse } from '../refusal'
import type { McpView } from '../view'
import { checkedTask, refuseEvent, refuseRoutine, refuseServerTodo } from './checks'
import { quoted, type Write } from './written'

// Done and open again, for tasks and for days of a series.

const stateText = (completed: boolean) => (completed ? 'complete' : 'incomplete')

/**
 * Goes by whether the keys exist, not by their values. The bare pair of id and state made for an
 * occurrence has neither key and so takes the short form.
 */
const dataOf = (task: Pick<Task, 'id' | 'completed'>) =>
  'date' in task || 'startTime' in task
    ? { block: blockRecord(task as Task) }
    : { task: { id: task.id, completed: Boolean(task.completed) } }

/**
 * An undefined `newId` falls back to the view's own, so a request without a `transitionId` needs
 * no special case.
 */
const toggled = (view: McpView, id: string | number, newId = view.newId) =>
  withToggledCompletion(view, id, localTimestampWithOffset(view.now), { now: view.now, newId }) ?? {}

export const setCompletion: Write<'set_completion'> = (view, { taskId, completed, transitionId }) => {
  const occurrence = parseRecurringId(taskId)
  if (occurrence) {
    const { templateId, dateStr } = occurrence
    // An invalid date makes the first operand false, so it ends in the same refusal as an unknown
    // series.
    const series =
      (isValidCivilDate(dateStr) && view.recurringTasks.find(hasId(templateId))) ||
      refuse('not_found', `No recurring series behind ${taskId}`)
    const data = dataOf({ id: taskId, completed })
    const wasCompleted = completedDatesOf(series).has(dateStr)
    if (wasCompleted === completed) return { data }
    return {
      data,
      changes: toggled(view, taskId),
      undo: {
        summary: `Marked ${quoted(series.title)} (${dateStr}) ${stateText(completed)}`,
        op: { kind: 'restore_recurring_completion', templateId, dateStr, wasCompleted },
      },
    }
  }

  refuseRoutine(view, taskId, 'completing')
  const { task } = checkedTask(view, taskId)
  refuseEvent(task, taskId)
  refuseServerTodo(task, taskId, 'completing')
  // A task without the field counts as open; otherwise a request for `false` would differ from
  // `undefined` and set off the toggle.
  const wasCompleted = Boolean(task.completed)
  if (wasCompleted === completed) return { data: dataOf(task) }
  return {
    data: dataOf({ ...task, completed }),
    changes: toggled(view, taskId, transitionId),
    undo: {
      summary: `Marked ${quoted(task.title)} ${stateText(completed)}`,
      op: {
        kind: 'restore_completion',
        taskId,
        before: { completed: wasCompleted, completedAt: task.completedAt ?? null },
        after: { completedAt: completed ? localTimestampWithOffset(view.now) : null },
      },
    },
  }
}
