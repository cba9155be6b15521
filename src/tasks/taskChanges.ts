import { addDays, type DayTime, minutesToTime, quarterHourAfter, timeToMinutes, toDateKey } from '../lib/civilDate'
import { madeAt, stampAfter } from '../lib/mergeStamp'
import { usualMinutes } from '../lib/usualMinutes'
import { presentId } from './newIds'
import type {
  EnergyKind,
  OccurrenceException,
  RecurringOccurrence,
  RecurringTask,
  RecycleBinEntry,
  Subtask,
  Task,
  TaskId,
  TaskLists,
} from './records'
import { isOn, lastOccurrenceDate, parseRecurringId, recurringOccurrence } from './recurrence'
import { changeEnd, changeRule, type Repetition, type SeriesEnd } from './ruleChanges'
import { taskWithId } from './taskIndex'
import {
  moveIntoBucket,
  moveStamp,
  outOfArchive,
  restoredRecord,
  stripBucket,
  toBinEntry,
  toDayRecord,
  toInboxRecord,
} from './taskTransforms'

// What each action makes of the lists: the lists in, and out those that change; null when there is nothing to change.
// An id names a task wherever it stands, or one day of a series. Changed records are stamped as their list is set; only
// what moves between lists brings its own stamp.

export type ListChanges = Partial<TaskLists> | null

/** How events and effects reach the lists. */
export interface ListAccess {
  /** As they are now; never for drawing. */
  listsNow(): TaskLists
  /** Sets those that have changed. False when there is nothing to change. */
  changeLists(changes: ListChanges): boolean
}

/** Made once for each action: the instant, and the id of what it brings into being. */
export interface Moment {
  now: Date
  newId: string
}

/** The id may be a former one. */
export function hasId(id: TaskId | undefined): (record: { id: TaskId }) => boolean {
  const present = String(presentId(id))
  return record => String(record.id) === present
}

const without = <R extends { id: TaskId }>(records: R[], gone: R) => records.filter(record => record !== gone)

/** The day list or the inbox with one task changed, whichever holds it. */
export function withTask(lists: TaskLists, id: TaskId, change: (task: Task) => Task): ListChanges {
  for (const name of ['tasks', 'unscheduledTasks'] as const) {
    const task = taskWithId(id, lists[name])
    if (task) return { [name]: lists[name].with(lists[name].indexOf(task), change(task)) }
  }
  return null
}

export function withSeries(
  { recurringTasks }: TaskLists,
  id: TaskId,
  change: (template: RecurringTask) => RecurringTask,
): ListChanges {
  const index = recurringTasks.findIndex(hasId(id))
  const template = recurringTasks[index]
  return template ? { recurringTasks: recurringTasks.with(index, change(template)) } : null
}

export const withException = (template: RecurringTask, date: string, exception: OccurrenceException) => ({
  ...template,
  exceptions: { ...template.exceptions, [date]: exception },
})

/** What a day of a series shares with the whole series. */
interface SharedFields {
  title?: string
  color?: string
  energy?: EnergyKind
  notes?: string
  subtasks?: Subtask[]
}

/** For what was typed while its task was deleted. */
export function withBinEntry(
  { recycleBin }: TaskLists,
  id: TaskId,
  change: (entry: RecycleBinEntry) => RecycleBinEntry,
): ListChanges {
  const entry = recycleBin.find(hasId(id))
  return entry ? { recycleBin: recycleBin.with(recycleBin.indexOf(entry), change(entry)) } : null
}

export const seriesMadeOf = ({ recurringTasks }: TaskLists, id: TaskId) =>
  recurringTasks.find(({ madeOf }) => madeOf?.id === String(id))

/**
 * Changes a task or, for one of its days, the series. What was typed while it was deleted follows it into the bin, and
 * while it was made a series, there.
 */
export function withFields(
  lists: TaskLists,
  id: TaskId,
  change: SharedFields | ((item: SharedFields) => SharedFields),
): ListChanges {
  const changed = <R extends SharedFields>(item: R): R => ({
    ...item,
    ...(typeof change === 'function' ? change(item) : change),
  })
  const occurrence = parseRecurringId(id)
  if (occurrence) return withSeries(lists, occurrence.templateId, changed)
  return (
    withTask(lists, id, changed) ??
    withBinEntry(lists, id, changed) ??
    withSeries(lists, seriesMadeOf(lists, id)?.id ?? id, changed)
  )
}

export const withSubtasks = (lists: TaskLists, id: TaskId, change: (subtasks: Subtask[]) => Subtask[]): ListChanges =>
  withFields(lists, id, ({ subtasks }) => ({ subtasks: change(subtasks ?? []) }))

// Done and open

export function withToggledCompletion(lists: TaskLists, id: TaskId, completedAt: string, moment: Moment): ListChanges {
  const occurrence = parseRecurringId(id)
  if (!occurrence) {
    return withTask(lists, id, task => ({
      ...task,
      completed: !task.completed,
      completedAt: task.completed ? null : completedAt,
      transitionId: moment.newId,
      ...outOfArchive(task),
    }))
  }
  const { templateId, dateStr } = occurrence
  return withSeries(lists, templateId, template => {
    const completedDates = template.completedDates ?? []
    const stamps = template.completedDatesTimestamps
    return {
      ...template,
      completedDates: completedDates.includes(dateStr)
        ? completedDates.filter(date => date !== dateStr)
        : [...completedDates, dateStr],
      completedDatesTimestamps: { ...stamps, [dateStr]: stampAfter(moment.now, stamps?.[dateStr]) },
    }
  })
}

// Later

/** What is overdue is postponed from today, not from its own past date. */
export function dayToPostponeTo(date: string, now: Date): string {
  const today = toDateKey(now)
  return addDays(date > today ? date : today, 1)
}

/** One day of a series as a task of its own. */
export const singleTask = ({ title, startTime, duration, color, isAllDay, ...rest }: RecurringOccurrence, id: string) =>
  ({
    id,
    title,
    startTime: isAllDay ? '00:00' : startTime,
    duration: duration ?? usualMinutes,
    color,
    isAllDay,
    date: rest.date,
    completed: false,
    notes: '',
    subtasks: [],
    ...(rest.energy && { energy: rest.energy }),
    ...(rest.projectId && { projectId: rest.projectId }),
    ...(rest.assignedUserSyncIds && { assignedUserSyncIds: rest.assignedUserSyncIds }),
  }) satisfies Task

/** Takes one day out of a series and puts a task on the day list in its place. */
export function withMovedOccurrence(lists: TaskLists, template: RecurringTask, date: string, task: Task): ListChanges {
  const skipped = { ...template.exceptions?.[date], skipped: true }
  return {
    ...withSeries(lists, template.id, () => withException(template, date, skipped)),
    tasks: [...lists.tasks, task],
  }
}

export function withPostponedTask(lists: TaskLists, id: TaskId, { now, newId }: Moment): ListChanges {
  const isPlanned = (task: Task) => Boolean(task.date && (task.startTime || task.isAllDay))
  const occurrence = parseRecurringId(id)
  if (occurrence) {
    const { templateId, dateStr } = occurrence
    const template = lists.recurringTasks.find(hasId(templateId))
    // A daily task comes again tomorrow anyway.
    if (!template || template.recurrence.type === 'daily') return null
    const task = singleTask(recurringOccurrence(template, dateStr), newId)
    return isPlanned(task)
      ? withMovedOccurrence(lists, template, dateStr, {
          ...task,
          date: dayToPostponeTo(dateStr, now),
          ...madeAt(now),
        })
      : null
  }
  const task = lists.tasks.find(hasId(id))
  return task?.date && isPlanned(task)
    ? withTask(lists, id, () => ({ ...task, date: dayToPostponeTo(task.date ?? '', now) }))
    : null
}

const latestSnooze = 23 * 60 + 45

/** When a snoozed task starts: never earlier than before, and never past midnight. */
function snoozedStart(startTime: string | null | undefined, minutes: number): string {
  const start = timeToMinutes(startTime)
  return minutesToTime(Math.max(start, Math.min(start + minutes, latestSnooze)))
}

export function withSnoozedTask(lists: TaskLists, id: TaskId, minutes: number): ListChanges {
  const occurrence = parseRecurringId(id)
  if (occurrence) {
    const { templateId, dateStr } = occurrence
    return withSeries(lists, templateId, template => {
      const own = template.exceptions?.[dateStr]
      const startTime = snoozedStart(own?.startTime ?? template.startTime, minutes)
      return withException(template, dateStr, { ...own, startTime })
    })
  }
  return lists.tasks.some(hasId(id))
    ? withTask(lists, id, task => ({ ...task, startTime: snoozedStart(task.startTime, minutes) }))
    : null
}

// Between the lists

export function withTaskInInbox({ tasks, unscheduledTasks }: TaskLists, id: TaskId, now: Date): ListChanges {
  const task = tasks.find(hasId(id))
  if (!task || task.imported) return null
  return { tasks: without(tasks, task), unscheduledTasks: [...unscheduledTasks, toInboxRecord(task, now)] }
}

interface Plan {
  date: string
  startTime: string
  [field: string]: unknown
}

/** An inbox task as it enters the day list with its priority and deadline, which count again if it returns. */
export const toPlannedRecord = (task: Task, plan: Plan, now: Date): Task => ({
  ...stripBucket(task),
  ...plan,
  lastModified: moveStamp(task, now),
})

/** Starts a task at the next quarter hour, or where that has to make room. */
export function withTaskAtNextSlot(
  lists: TaskLists,
  id: TaskId,
  moment: Moment,
  slot = quarterHourAfter(moment.now),
): ListChanges {
  const { now } = moment
  const plan = { ...slot, isAllDay: false }
  const occurrence = parseRecurringId(id)
  if (occurrence) return withOccurrenceAt(lists, occurrence, plan, moment)
  const waiting = lists.unscheduledTasks.find(hasId(id))
  if (!waiting) return withTask(lists, id, task => ({ ...task, ...plan }))
  return {
    tasks: [...lists.tasks, toPlannedRecord(waiting, plan, now)],
    unscheduledTasks: without(lists.unscheduledTasks, waiting),
  }
}

function withOccurrenceAt(
  lists: TaskLists,
  { templateId, dateStr }: NonNullable<ReturnType<typeof parseRecurringId>>,
  { date, ...time }: DayTime & { isAllDay: boolean },
  { now, newId }: Moment,
): ListChanges {
  const template = lists.recurringTasks.find(hasId(templateId))
  if (!template) return null
  if (date === dateStr) return withDay(lists, templateId, date, time)
  const task = singleTask(recurringOccurrence(template, dateStr), newId)
  return withMovedOccurrence(lists, template, dateStr, { ...task, date, ...time, ...madeAt(now) })
}

/** Gives an inbox task a time of its own; priority and deadline have done their part. */
export function withScheduledTask(
  { tasks, unscheduledTasks }: TaskLists,
  id: TaskId,
  plan: Plan,
  now: Date,
): ListChanges {
  const waiting = unscheduledTasks.find(hasId(id))
  if (!waiting) return null
  return {
    tasks: [...tasks, toDayRecord(waiting, plan, now)],
    unscheduledTasks: without(unscheduledTasks, waiting),
  }
}

export function withTaskInBucket(lists: TaskLists, id: TaskId, now: Date): ListChanges {
  return lists.unscheduledTasks.some(hasId(id)) ? withTask(lists, id, task => moveIntoBucket(task, 'b1', now)) : null
}

// Deleting and restoring

export function withDeletedTask({ tasks, unscheduledTasks, recycleBin }: TaskLists, id: TaskId, now: Date) {
  const scheduled = tasks.find(hasId(id))
  const waiting = unscheduledTasks.find(hasId(id))
  if (scheduled)
    return { tasks: without(tasks, scheduled), recycleBin: [...recycleBin, toBinEntry(scheduled, 'calendar', now)] }
  if (waiting) {
    return {
      unscheduledTasks: without(unscheduledTasks, waiting),
      recycleBin: [...recycleBin, toBinEntry(waiting, 'inbox', now)],
    }
  }
  return null
}

/** A copy of a task that no list holds any more, such as a day of a deleted series, for the sake of its notes. */
export function withCopyInBin(
  { recycleBin }: Pick<TaskLists, 'recycleBin'>,
  task: Task,
  notes: string,
  { now, newId }: Moment,
) {
  const { title, date, startTime, duration, isAllDay, color, subtasks, assignedUserSyncIds } = task
  const _notesOf = String(parseRecurringId(task.id)?.templateId ?? task.id)
  const fields = { title, date, startTime, duration, isAllDay, color, subtasks, assignedUserSyncIds }
  const copy = { id: newId, ...fields, notes, _notesOf }
  return { recycleBin: [...recycleBin, toBinEntry(copy, date ? 'calendar' : 'inbox', now)] }
}

/** The task returns to the list that it was deleted from, and to its old date. */
export function withRestoredTask(lists: TaskLists, id: TaskId, now: Date, tombstone: string | undefined): ListChanges {
  const entry = lists.recycleBin.find(hasId(id))
  if (!entry) return null
  const list = entry._deletedFrom === 'inbox' ? 'unscheduledTasks' : 'tasks'
  return {
    [list]: [...lists[list], restoredRecord(entry, now, tombstone)],
    recycleBin: lists.recycleBin.filter(other => !hasId(id)(other)),
  }
}

// Series

export type DeletedDays = 'this' | 'future' | 'series'

export function withoutOccurrences(lists: TaskLists, templateId: TaskId, date: string, days: DeletedDays): ListChanges {
  const series = lists.recurringTasks.find(hasId(templateId))
  // A series of which no day is left could be found on no screen.
  if (days === 'series' || (days === 'future' && series && !lastOccurrenceDate(series, addDays(date, -1))))
    return { recurringTasks: lists.recurringTasks.filter(template => template !== series) }
  return withSeries(lists, templateId, template =>
    days === 'this'
      ? withException(template, date, { deleted: true })
      : { ...template, recurrence: { ...template.recurrence, endDate: addDays(date, -1) } },
  )
}

/** Changes one day of a series alone. */
export const withDay = (lists: TaskLists, templateId: TaskId, date: string, values: OccurrenceException) =>
  withSeries(lists, templateId, template =>
    withException(template, date, { ...template.exceptions?.[date], ...values }),
  )

/** For a day of somebody else's series. */
export const withDayTitle = (lists: TaskLists, templateId: TaskId, date: string, title: string) =>
  withDay(lists, templateId, date, { title })

/** Renames a series. The title was typed on one of its days, which loses its own: it would not show the new one. */
export const withSeriesTitle = (lists: TaskLists, templateId: TaskId, date: string, title: string) =>
  withSeries(lists, templateId, template => {
    const { title: own, ...others } = template.exceptions?.[date] ?? {}
    return { ...(own === undefined ? template : withException(template, date, others)), title }
  })

export const withPattern = (lists: TaskLists, templateId: TaskId, date: string, rule: Repetition, now: Date) =>
  withSeries(lists, templateId, template => changeRule(template, rule, { date, today: toDateKey(now) }))

export const withSeriesEnd = (lists: TaskLists, templateId: TaskId, date: string, end: SeriesEnd) =>
  withSeries(lists, templateId, template => changeEnd(template, end, date))

// Requests from outside

/** Whether an id from a notification or a widget names something that is still to be done. */
export function isOpen(lists: TaskLists, id: TaskId): boolean {
  const occurrence = parseRecurringId(id)
  if (!occurrence) return [...lists.tasks, ...lists.unscheduledTasks].some(task => hasId(id)(task) && !task.completed)
  const { templateId, dateStr } = occurrence
  const template = lists.recurringTasks.find(hasId(templateId))
  return template !== undefined && !template.completedDates?.includes(dateStr) && isOn(template, dateStr)
}
