/*
 * Works out the new lists from a `VoiceResult` without writing them anywhere. `applySpoken` goes
 * through the tasks and then the edits, and each step starts from the lists that the step before
 * left. `madeOf` builds the record for a new task and `withEdit` the change for an edit, where
 * null stands for no change. The caller gets the lists that changed, with counts for the message.
 */
import { localTimestampWithOffset, toDateKey } from '../../../lib/civilDate'
import { capitalized, extractTags, stripTagFromTitle, withOtherWords } from '../../../lib/titleText'
import {
  hasId,
  type ListChanges,
  newRecord,
  type Task,
  type TaskLists,
  taskWithId,
  withDeletedTask,
  withNewRecord,
  withScheduledTask,
  withTask,
  withToggledCompletion,
} from '../../../tasks'
import type { ParsedVoiceTask, VoiceEditCommand, VoiceResult } from '../voiceTypes'

// What the lists become of all that the user has agreed to.

export type NewRecord = ReturnType<typeof newRecord>

/** Priority and deadline count until a task has a time of its own, or repeats. */
export const hasUrgency = ({ date, time, recurrence }: ParsedVoiceTask) => !date || !(time || recurrence)

function madeOf(spoken: ParsedVoiceTask, now: Date): NewRecord {
  const { id, date, time, duration, notes, priority, deadline, recurrence } = spoken
  const made = newRecord(
    {
      title: [capitalized(spoken.title), ...spoken.tags.map(tag => `#${tag}`)].join(' '),
      date,
      startTime: time ?? '09:00',
      isAllDay: Boolean(recurrence && !time),
      openInInbox: !date,
      ...{ duration, notes, priority, deadline, recurrence },
    },
    { now, newId: id, selectedDate: toDateKey(now) },
  )
  // `startTime` is always filled, so the record alone no longer tells whether 09:00 was spoken.
  // The spoken task does, and for one with a day but no time the priority and deadline are put on
  // here.
  if (made.list !== 'tasks' || !hasUrgency(spoken)) return made
  return { list: 'tasks', record: { ...made.record, priority, ...(deadline && { deadline }) } }
}

function withEdit(lists: TaskLists, task: Task, edit: VoiceEditCommand, now: Date): ListChanges {
  const { id: taskId, title } = task
  const change = (fields: Partial<Task>) => {
    // An edit that repeats what the task already has gives null, and so does one with no fields,
    // as when a move names neither day nor time. Values are compared with `!==`, which is enough
    // for the strings, numbers and booleans passed here.
    const isNews = Object.entries(fields).some(([name, value]) => task[name] !== value)
    // `transitionId` is added only after the comparison; it is new each time and would make any
    // edit look like a change.
    return isNews ? withTask(lists, taskId, present => ({ ...present, ...fields, transitionId: edit.id })) : null
  }
  // Read from the lists as they are now, since the task may have moved since it was found, or
  // through an earlier edit.
  const isWaiting = lists.unscheduledTasks.some(hasId(taskId))
  switch (edit.action) {
    case 'move': {
      // For a planned task, a missing day or time keeps the old one. A waiting task has no day to
      // keep, so a time alone leaves it in the inbox.
      const { date, time } = edit
      if (!isWaiting) return change({ ...(date && { date }), ...(time && { startTime: time, isAllDay: false }) })
      const plan = { startTime: time ?? '09:00', isAllDay: false, transitionId: edit.id }
      return date ? withScheduledTask(lists, taskId, { date, ...plan }, now) : null
    }
    case 'changeDuration':
      return change({ duration: edit.duration })
    case 'rename':
      return change({ title: withOtherWords(title, edit.newTitle) })
    case 'delete':
      return withDeletedTask(lists, taskId, now)
    case 'complete':
    case 'uncomplete':
      // True when the task is already in the wanted state: "complete" on a finished task, or
      // "uncomplete" on an open one. Toggling would then do the opposite of what was said.
      return (edit.action === 'complete') === Boolean(task.completed)
        ? null
        : withToggledCompletion(lists, taskId, localTimestampWithOffset(now), { now, newId: edit.id })
    case 'changePriority':
      return isWaiting ? change({ priority: edit.priority }) : null
    case 'addTag':
      return extractTags(title).includes(edit.tag) ? null : change({ title: `${title} #${edit.tag}` })
    case 'removeTag':
      // If nothing but the tag was in the title, the old title is used again; `change` then finds
      // no news and gives null.
      return extractTags(title).includes(edit.tag)
        ? change({ title: stripTagFromTitle(title, edit.tag) || title })
        : null
    case 'other':
      return null
  }
}

interface Applied {
  /** Null when nothing has to change. */
  changes: ListChanges
  /** How much of what was agreed to has changed something. */
  count: number
  /** How many tasks have gone since they were found. */
  gone: number
}

/** The new tasks first, then the edits, each of the task as it is now. `asKept` may give a new record another name. */
export function applySpoken(
  lists: TaskLists,
  { tasks, edits }: VoiceResult,
  { now, asKept = made => made }: { now: Date; asKept?(made: NewRecord): NewRecord },
): Applied {
  // Runs ahead of `lists`, so that two edits of one task both take effect. If each started from
  // `lists`, the second would overwrite the first.
  let present = lists
  const applied: Applied = { changes: null, count: 0, gone: 0 }
  const take = (changes: ListChanges) => {
    if (!changes) return
    // A later list replaces an earlier one of the same name and loses nothing, because it was made
    // from `present`.
    applied.changes = { ...applied.changes, ...changes }
    present = { ...present, ...changes }
    applied.count++
  }
  for (const task of tasks) take(withNewRecord(present, asKept(madeOf(task, now))))
  for (const edit of edits) {
    const { resolvedTask } = edit
    // No task was found for these words, which is not the same as a task that has gone since.
    if (!resolvedTask) continue
    const { id } = resolvedTask
    const task = taskWithId(id, present.tasks) ?? taskWithId(id, present.unscheduledTasks)
    if (task) take(withEdit(present, task, edit, now))
    else applied.gone++
  }
  return applied
}
