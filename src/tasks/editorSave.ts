import { defaultTaskColor } from '../lib/taskColors'
import type { NewTask } from './quickEntry/draft'
import { normalizeTaskTitle } from './quickEntry/storedTitle'
import type { RecurringTask, Task, TaskId, TaskLists } from './records'
import { changeRule, parseRecurringId, type Repetition, recurringOccurrence } from './recurrence'
import {
  hasId,
  type ListChanges,
  type Moment,
  singleTask,
  toPlannedRecord,
  withException,
  withMovedOccurrence,
  withSeries,
  withTask,
} from './taskChanges'
import { toInboxRecord } from './taskTransforms'

// What the lists become when the task form is saved: a new record, or any change of an existing one.

/** The task that is open in the form, as it was when it was opened, with the assignees chosen since. */
export interface EditedTask extends Task {
  /** For a day of a series: whom the assignees are for. */
  _assignScope?: 'all' | 'this'
}

export interface SavedForm {
  changes: ListChanges
  /** Goes with this save: its tombstone has to be written before. */
  deletedId?: TaskId
}

interface SaveContext extends Moment {
  selectedDate: string
}

const fieldsOf = (form: NewTask) => ({
  title: normalizeTaskTitle(form.title, form.nlFragments, form.nlSpans),
  duration: form.duration ?? 30,
  color: form.color || defaultTaskColor,
  projectId: form.projectId ? String(form.projectId) : undefined,
})

const timesOf = ({ isAllDay = false, startTime }: NewTask) => ({
  isAllDay,
  startTime: (!isAllDay && startTime) || '00:00',
})

/** What a task with a day and a time takes from the form. */
export const plannedFields = (form: NewTask, selectedDate: string) => ({
  ...fieldsOf(form),
  ...timesOf(form),
  date: form.date || selectedDate,
})

/** Tasks of a project may wait without a day outside the inbox's own form too. */
export const staysUnscheduled = ({ openInInbox, keepUnscheduled, projectId }: NewTask) =>
  openInInbox || Boolean(keepUnscheduled && projectId)

// New records

export type NewRecord =
  { list: 'tasks' | 'unscheduledTasks'; record: Task } | { list: 'recurringTasks'; record: RecurringTask }

const contentOf = ({
  notes = '',
  subtasks = [],
  assignedUserSyncIds,
}: Pick<Task, 'notes' | 'subtasks' | 'assignedUserSyncIds'>) => ({
  notes,
  subtasks,
  ...(assignedUserSyncIds?.length && { assignedUserSyncIds }),
})

const newSeries = (form: NewTask, rule: Repetition, startDate: string, newId: string): RecurringTask => ({
  id: newId,
  ...fieldsOf(form),
  ...timesOf(form),
  ...contentOf(form),
  recurrence: { ...rule, startDate },
  completedDates: [],
  exceptions: {},
})

/** The record that a filled form stands for, and its list. */
export function newRecord(form: NewTask, { selectedDate, newId }: SaveContext): NewRecord {
  const task = { id: newId, ...fieldsOf(form), completed: false, ...contentOf(form) }
  if (staysUnscheduled(form)) {
    const { priority = 0, deadline } = form
    return { list: 'unscheduledTasks', record: { ...task, isAllDay: false, priority, ...(deadline && { deadline }) } }
  }
  return form.recurrence
    ? { list: 'recurringTasks', record: newSeries(form, form.recurrence, form.date || selectedDate, newId) }
    : { list: 'tasks', record: { ...task, ...plannedFields(form, selectedDate) } }
}

export const withNewRecord = (lists: TaskLists, { list, record }: NewRecord): ListChanges => ({
  [list]: [...lists[list], record],
})

// Edited records

export function savedEdit(lists: TaskLists, form: NewTask, editing: EditedTask, context: SaveContext): SavedForm {
  const occurrence = parseRecurringId(editing.id)
  if (occurrence) {
    const template = lists.recurringTasks.find(hasId(occurrence.templateId))
    return template
      ? savedOccurrence(lists, form, editing, template, occurrence.dateStr, context)
      : savedAnew(lists, { ...form, recurrence: null, date: form.date || occurrence.dateStr }, editing, context)
  }
  const scheduled = lists.tasks.find(hasId(editing.id))
  const current = scheduled ?? lists.unscheduledTasks.find(hasId(editing.id))
  if (!current) return savedAnew(lists, form, editing, context)
  if (form.recurrence && !staysUnscheduled(form))
    return savedAsSeries(lists, form, form.recurrence, editing, current, context)

  const { now, newId, selectedDate } = context
  const edited: Task = {
    ...current,
    ...fieldsOf(form),
    ...(form.openInInbox && { deadline: form.deadline ?? null, priority: form.priority ?? 0 }),
    ...(form.openInInbox && current.bucketId && { deadline: null, priority: 0, projectId: undefined }),
    assignedUserSyncIds: editing.assignedUserSyncIds ?? current.assignedUserSyncIds,
    transitionId: newId,
  }
  const wasScheduled = Boolean(editing.date)
  if (scheduled && !staysUnscheduled(form)) {
    const plan = { ...timesOf(form), date: form.date || scheduled.date }
    return { changes: withTask(lists, editing.id, () => ({ ...edited, ...plan })) }
  }
  if (scheduled && wasScheduled) {
    const tasks = lists.tasks.filter(task => task !== scheduled)
    return { changes: { tasks, unscheduledTasks: [...lists.unscheduledTasks, toInboxRecord(edited, now)] } }
  }
  if (!scheduled && !wasScheduled && !staysUnscheduled(form)) {
    const planned = toPlannedRecord(edited, plannedFields(form, selectedDate), now)
    const unscheduledTasks = lists.unscheduledTasks.filter(task => task !== current)
    return { changes: { tasks: [...lists.tasks, planned], unscheduledTasks } }
  }
  // In its list to stay, also when it was moved there while the form was open.
  return { changes: withTask(lists, editing.id, () => edited) }
}

/** The record has gone while the form was open: what the form and its user know becomes a new one. */
function savedAnew(lists: TaskLists, form: NewTask, editing: EditedTask, context: SaveContext): SavedForm {
  const { notes, subtasks, assignedUserSyncIds } = editing
  return { changes: withNewRecord(lists, newRecord({ ...form, notes, subtasks, assignedUserSyncIds }, context)) }
}

function savedAsSeries(
  lists: TaskLists,
  form: NewTask,
  rule: Repetition,
  editing: EditedTask,
  current: Task,
  { selectedDate, newId }: SaveContext,
): SavedForm {
  const startDate = form.date || current.date || selectedDate
  const series: RecurringTask = {
    ...newSeries(form, rule, startDate, newId),
    ...contentOf({ ...current, assignedUserSyncIds: editing.assignedUserSyncIds ?? current.assignedUserSyncIds }),
    ...(current.energy && { energy: current.energy }),
    completedDates: current.completed ? [startDate] : [],
  }
  return {
    deletedId: current.id,
    changes: {
      tasks: lists.tasks.filter(task => task !== current),
      unscheduledTasks: lists.unscheduledTasks.filter(task => task !== current),
      recurringTasks: [...lists.recurringTasks, series],
    },
  }
}

function savedOccurrence(
  lists: TaskLists,
  form: NewTask,
  editing: EditedTask,
  template: RecurringTask,
  date: string,
  { newId }: SaveContext,
): SavedForm {
  const occurrence = recurringOccurrence(template, date)
  const { projectId, ...fields } = { ...fieldsOf(form), ...timesOf(form) }
  const single: Task = {
    ...singleTask(occurrence, newId),
    ...fields,
    projectId,
    date: form.date || date,
    assignedUserSyncIds: editing.assignedUserSyncIds,
  }
  if (!form.recurrence) {
    const { notes, subtasks, completed } = occurrence
    return {
      deletedId: template.id,
      changes: {
        tasks: [...lists.tasks, { ...single, notes, subtasks, completed }],
        recurringTasks: lists.recurringTasks.filter(other => other !== template),
      },
    }
  }
  if (single.date !== date && form.recurrence.type !== 'daily') {
    return { changes: withMovedOccurrence(lists, template, date, single) }
  }
  const changed: RecurringTask = {
    ...withException(template, date, { ...template.exceptions?.[date], ...fields }),
    projectId,
    recurrence: changeRule(template.recurrence, form.recurrence, date),
  }
  return { changes: withSeries(lists, template.id, () => withAssignees(changed, editing, occurrence, date)) }
}

/** Assignees that nobody has touched stay with the day or the series that has them. */
function withAssignees(
  template: RecurringTask,
  { assignedUserSyncIds, _assignScope }: EditedTask,
  occurrence: Task,
  date: string,
): RecurringTask {
  const isTouched = _assignScope || String(assignedUserSyncIds) !== String(occurrence.assignedUserSyncIds)
  if (!assignedUserSyncIds || !isTouched) return template
  if (_assignScope === 'this')
    return withException(template, date, { ...template.exceptions?.[date], assignedUserSyncIds })
  const exceptions = Object.entries(template.exceptions ?? {}).map(([day, { assignedUserSyncIds: _, ...others }]) => [
    day,
    others,
  ])
  return { ...template, assignedUserSyncIds, exceptions: Object.fromEntries(exceptions) }
}
