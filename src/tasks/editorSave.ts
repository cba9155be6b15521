import { toDateKey } from '../lib/civilDate'
import { defaultTaskColor } from '../lib/taskColors'
import { usualMinutes } from '../lib/usualMinutes'
import { editingDraft } from './openers'
import { changedNames, type NewTask } from './quickEntry/draft'
import { normalizeTaskTitle } from './quickEntry/storedTitle'
import type { RecurringTask, Task, TaskId, TaskLists, VisibilityTest } from './records'
import { isOn, parseRecurringId, recurringOccurrence } from './recurrence'
import { changeEnd, changeRule, endedBefore, firstDateOf, isNewRule, type Repetition } from './ruleChanges'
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

/** For whom new assignees of a day are: for the day alone when it has people of its own. */
export const assignScopeOf = ({ _assignScope }: EditedTask, series: RecurringTask | undefined, date = '') =>
  _assignScope ?? (series?.exceptions?.[date]?.assignedUserSyncIds ? 'this' : 'all')

export interface SavedForm {
  changes: ListChanges
  /** The record that goes with this save: its tombstone has to be written before. */
  deletedId?: TaskId
  /** What the user has to be told, with the offer to undo it. */
  notice?: 'task.noLongerRepeats'
}

interface SaveContext extends Moment {
  selectedDate: string
  isVisibleForUser?: VisibilityTest
  /** The form and its task as they were when it opened: what the user has left alone may have changed since. */
  opened?: { form: NewTask | null; task: Task | null }
}

/** What goes out of the title. The words for a day and an hour stay where a task of a project gets neither. */
const usedSpans = (form: NewTask) =>
  form.openInInbox || !staysUnscheduled(form) ? form.nlSpans : form.nlSpans?.filter(({ type }) => type === 'duration')

const fieldsOf = (form: NewTask) => ({
  title: normalizeTaskTitle(form.title, form.nlFragments, usedSpans(form)),
  duration: form.duration ?? usualMinutes,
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

type NewRecord =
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

/** A sibling app knows a task by this, also once it repeats. */
const originOf = ({ source_app, source_entity_id, _intentKey, _sent }: Task | RecurringTask) =>
  source_app ? { source_app, source_entity_id, _intentKey, _sent } : {}

const newSeries = (form: NewTask, rule: Repetition, startDate: string, newId: string): RecurringTask => ({
  id: newId,
  ...fieldsOf(form),
  ...timesOf(form),
  ...contentOf(form),
  // Every other week counts from the first day, and not from the week in which it was planned.
  recurrence: { ...rule, startDate: rule.type === 'biweekly' ? firstDateOf(rule, startDate) : startDate },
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

export function savedEdit(lists: TaskLists, filled: NewTask, editing: EditedTask, context: SaveContext): SavedForm {
  const { now, newId, selectedDate, opened } = context
  const changed = opened?.form ? changedNames(filled, opened.form) : null
  const assigned = editing.assignedUserSyncIds
  const isAssigned = assigned !== undefined && String(assigned) !== String(opened?.task?.assignedUserSyncIds)
  const isUntouched = changed?.size === 0 && !isAssigned && !editing._assignScope
  /** People whom the user has left alone may have changed since. */
  const withPeopleOf = ({ assignedUserSyncIds }: Task): EditedTask =>
    isAssigned || editing._assignScope ? editing : { ...editing, assignedUserSyncIds }

  const occurrence = parseRecurringId(editing.id)
  if (occurrence) {
    const { dateStr } = occurrence
    const template = lists.recurringTasks.find(hasId(occurrence.templateId))
    const savedAlone = () =>
      savedAnew(lists, { ...filled, recurrence: null, date: filled.date || dateStr }, editing, context)
    if (!template) return savedAlone()
    if (isUntouched) return { changes: null }
    // The day has left its series: what belongs to it would show nowhere.
    if (changed && !changed.has('recurrence') && !isOn(template, dateStr)) return savedAlone()
    const present = recurringOccurrence(template, dateStr)
    const form = upToDate(filled, changed, present, lists, context)
    return savedOccurrence(lists, form, changed, withPeopleOf(present), template, dateStr, context)
  }
  const scheduled = lists.tasks.find(hasId(editing.id))
  const current = scheduled ?? lists.unscheduledTasks.find(hasId(editing.id))
  if (!current) return savedAnew(lists, filled, editing, context)
  const form = upToDate(filled, changed, current, lists, context)
  if (form.recurrence && !staysUnscheduled(form))
    return savedAsSeries(lists, form, form.recurrence, withPeopleOf(current), current, context)

  const edited: Task = {
    ...current,
    ...ofChanged(fieldsOf(form), changed),
    ...(form.openInInbox && ofChanged({ deadline: form.deadline ?? null, priority: form.priority ?? 0 }, changed)),
    ...(form.openInInbox && current.bucketId && { deadline: null, priority: 0, projectId: undefined }),
    ...(isAssigned && { assignedUserSyncIds: assigned }),
    transitionId: newId,
  }
  const wasScheduled = Boolean(editing.date)
  if (scheduled && !staysUnscheduled(form)) {
    if (isUntouched) return { changes: null }
    const plan = ofChanged({ ...timesOf(form), date: form.date || scheduled.date }, changed)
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
  // The task stays in its list, also when it was moved there while the form was open.
  return { changes: isUntouched ? null : withTask(lists, editing.id, () => edited) }
}

/** Of these fields, those that the user has changed; all of them where nobody knows. */
const ofChanged = <Fields extends object>(fields: Fields, changed: ReadonlySet<string> | null): Partial<Fields> =>
  changed
    ? (Object.fromEntries(Object.entries(fields).filter(([name]) => changed.has(name))) as Partial<Fields>)
    : fields

/** The form with what has come to its record since it opened, wherever the user has changed nothing. */
function upToDate(
  form: NewTask,
  changed: ReadonlySet<string> | null,
  record: Task,
  lists: TaskLists,
  context: SaveContext,
): NewTask {
  if (!changed) return form
  // A day that the form has proposed belongs to no record.
  const { keepUnscheduled, ...present } = editingDraft(record, form.openInInbox === true, lists, context)
  const own = record.date ? [] : ['date', 'startTime', 'isAllDay']
  const fields = Object.entries(present).filter(([name]) => !changed.has(name) && !own.includes(name))
  return { ...form, ...Object.fromEntries(fields) }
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
  const { notes = '', subtasks = [] } = current
  const series: RecurringTask = {
    ...newSeries(form, rule, startDate, newId),
    ...contentOf({ ...current, assignedUserSyncIds: editing.assignedUserSyncIds ?? current.assignedUserSyncIds }),
    ...(current.energy && { energy: current.energy }),
    ...originOf(current),
    completedDates: current.completed ? [startDate] : [],
    madeOf: { id: String(current.id), notes, subtasks },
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
  changedInForm: ReadonlySet<string> | null,
  editing: EditedTask,
  template: RecurringTask,
  date: string,
  { now, newId, isVisibleForUser }: SaveContext,
): SavedForm {
  const occurrence = recurringOccurrence(template, date)
  const newDate = form.date || date
  const { projectId, ...fields } = { ...fieldsOf(form), ...timesOf(form) }
  const single: Task = {
    ...singleTask(occurrence, newId),
    ...fields,
    projectId,
    date: newDate,
    assignedUserSyncIds: editing.assignedUserSyncIds,
  }
  // Of somebody else's series, only this day is the user's to change.
  if (isVisibleForUser?.(template) === false) {
    if (newDate !== date) return { changes: withMovedOccurrence(lists, template, date, single) }
    const ownFields = { ...template.exceptions?.[date], ...ofChanged(fields, changedInForm) }
    const edited = withException(template, date, ownFields)
    const people: EditedTask = { ...editing, _assignScope: 'this' }
    return { changes: withSeries(lists, template.id, () => withAssignees(edited, people, occurrence, date)) }
  }
  const rule = form.recurrence
  if (!rule) {
    const { notes, subtasks, completed } = occurrence
    const ended = endedBefore(template, date)
    const recurringTasks = lists.recurringTasks.flatMap(other => (other === template ? (ended ?? []) : other))
    return {
      ...(!ended && { deletedId: template.id }),
      notice: 'task.noLongerRepeats',
      changes: {
        tasks: [...lists.tasks, { ...single, ...(!ended && originOf(template)), notes, subtasks, completed }],
        recurringTasks,
      },
    }
  }
  const isMoved = newDate !== date
  const isNew = isNewRule(template.recurrence, rule, isMoved)
  if (isMoved && !isNew && rule.type !== 'daily') {
    return { changes: withMovedOccurrence(lists, changeEnd(template, rule, date), date, single) }
  }
  const today = toDateKey(now)
  // A project lends its colour to all days that it gets.
  const color = changedInForm?.has('projectId') && changedInForm.has('color') ? fields.color : template.color
  const changed = changeRule({ ...template, projectId, color }, rule, { date, newDate: isNew ? newDate : date, today })
  // Where a new rule passes the chosen day by, what the form holds goes to the first of its days.
  const firstDay = isOn(changed, newDate) ? newDate : changed.recurrence.startDate
  const day = isNew ? firstDay : date
  const own = template.exceptions?.[date]
  const leaves = day !== date && date < today && !occurrence.completed
  const rest = leaves ? withException(changed, date, { ...own, skipped: true }) : changed
  // Another device may give this day what the user has left alone here.
  const { color: ownColor, ...others } = ofChanged(fields, changedInForm)
  const isLent = ownColor === color && !own?.color
  const fieldsOfDay = { ...own, ...others, ...(ownColor && !isLent && { color: ownColor }) }
  const edited = Object.keys(fieldsOfDay).length > 0 ? withException(rest, day, fieldsOfDay) : rest
  return { changes: withSeries(lists, template.id, () => withAssignees(edited, editing, occurrence, day)) }
}

/** Assignees that nobody has touched stay with the day or the series that has them. */
function withAssignees(template: RecurringTask, editing: EditedTask, occurrence: Task, date: string): RecurringTask {
  const { assignedUserSyncIds, _assignScope } = editing
  const isTouched = _assignScope || String(assignedUserSyncIds) !== String(occurrence.assignedUserSyncIds)
  if (!assignedUserSyncIds || !isTouched) return template
  if (assignScopeOf(editing, template, date) === 'this')
    return withException(template, date, { ...template.exceptions?.[date], assignedUserSyncIds })
  const exceptions = Object.entries(template.exceptions ?? {}).map(([day, { assignedUserSyncIds: _, ...others }]) => [
    day,
    others,
  ])
  return { ...template, assignedUserSyncIds, exceptions: Object.fromEntries(exceptions) }
}
