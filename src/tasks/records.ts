// The records that everything about tasks reads and writes. Fields that other features add travel through every
// operation unchanged, so records are copied whole.

import {
  anything,
  civilDate,
  flag,
  type Kind,
  listOf,
  mapOf,
  number,
  orNull,
  record,
  recordId,
  text,
  type ValueOf,
} from '../lib/recordKinds'
import type { TaskPriority } from './priorities'

export type TaskId = string | number

const subtaskKind = record({ id: recordId as Kind<string>, title: text, completed: flag }, ['id', 'title'], {
  completed: false,
})

export interface Subtask extends ValueOf<typeof subtaskKind> {
  [field: string]: unknown
}

export type BucketId = 'b1' | 'b2'
export type EnergyKind = 'effort' | 'restore'

const plannedMomentKind = record({ date: civilDate, startTime: text, duration: number }, ['date', 'startTime'])
export type PlannedMoment = ValueOf<typeof plannedMomentKind>

/** What single tasks and series have in common. */
const commonFields = {
  id: recordId,
  title: text,
  duration: number,
  color: text,
  isAllDay: flag,
  notes: text,
  subtasks: listOf<Subtask>(subtaskKind),
  projectId: text,
  assignedUserSyncIds: listOf(text),
  energy: text<EnergyKind>,
  isExample: flag,
  /** The sibling app that it comes from, and its id there. */
  source_app: text,
  source_entity_id: text,
  lastModified: text,
}

/** What a day of a series has of it. What a sibling app knows, and when it was changed, is the series' own. */
export type SharedField = Exclude<keyof typeof commonFields, 'source_entity_id' | 'lastModified'>

/** Of an item's own fields, what a task has of them. */
const todoistFields = record({
  title: text,
  notes: text,
  priority: number<TaskPriority>,
  deadline: orNull(civilDate),
  completed: flag,
})

/** What ties a task to the item of Todoist from which it was made. */
const todoistLinkKind = record(
  {
    accountId: text,
    id: text,
    projectId: text,
    project: text,
    labels: listOf(text),
    /** For this the task was placed. */
    due: orNull(record({ date: text, datetime: text, is_recurring: anything })),
    duration: orNull(record({ amount: number, unit: text })),
    recurring: flag,
    remoteDeleted: flag,
    /** The item has gone on to its next date, and this task stays behind. */
    isOver: flag,
    /** Both as they last came from Todoist. */
    base: todoistFields,
    scheduleBase: record({ date: orNull(civilDate), startTime: text, isAllDay: flag, duration: number }),
    /** Todoist's values of fields that were changed on both sides. */
    conflicts: todoistFields,
    /** To which edit of the task the last import was added, and when: see `withLaterTodoistNews`. */
    newsFor: text,
  },
  ['accountId', 'id'],
)
export type TodoistLink = ValueOf<typeof todoistLinkKind>

/** A task without a date belongs to the inbox. */
const dateOrNone: Kind<string | null> = value => civilDate(value) ?? null

const taskFields = {
  ...commonFields,
  completed: flag,
  /** Local wall-clock time with its offset, so that the first ten characters are the local date. */
  completedAt: orNull(text),
  transitionId: text,
  archived: flag,

  date: dateOrNone,
  startTime: orNull(text),

  priority: number<TaskPriority>,
  deadline: orNull(civilDate),
  bucketId: text<BucketId>,
  projectOrder: number,
  obsidianClearedTime: text,

  originalPlan: plannedMomentKind,
  deferrals: number,
  /** Minutes of work on the task in focus mode. */
  focusMinutes: number,
  planTrail: listOf(anything),
  starredDate: orNull(civilDate),

  imported: flag,
  importSource: text,
  feedId: text,
  icalUid: text,
  /** When a to-do of a server is, on whatever clock. None for a mere date. */
  icalInstant: text,
  isTaskCalendar: flag,
  isRecurringSeries: flag,
  /** Of an event that passes midnight, this is a later day. */
  beganEarlier: flag,
  /** There is a later day of it. */
  endsLater: flag,
  nativeEventId: text,
  nativeCalendarColor: text,
  /** An item of a device calendar: shown, never stored. */
  _native: flag,
  location: text,
  calendarName: text,
  /** A private note laid over an imported event; shown, never stored with the task. */
  eventNote: text,
  todoist: todoistLinkKind,

  createdAt: text,
}

export const taskKind = record(taskFields, ['id', 'title'])

/** One shape for the day's scheduled tasks and for the inbox. */
export interface Task extends ValueOf<typeof taskKind> {
  [field: string]: unknown
}

const monthWeekdayKind = record({ week: number, day: number }, ['week', 'day'])
export type MonthWeekday = ValueOf<typeof monthWeekdayKind>

const recurrenceRuleKind = record(
  {
    type: text<'daily' | 'weekly' | 'biweekly' | 'monthly' | 'yearly'>,
    startDate: civilDate,
    endDate: civilDate,
    maxOccurrences: number,
    daysOfWeek: listOf(number),
    monthDay: orNull(number),
    monthWeekday: orNull(monthWeekdayKind),
  },
  ['type', 'startDate'],
)
export type RecurrenceRule = ValueOf<typeof recurrenceRuleKind>

const occurrenceExceptionKind = record({
  title: text,
  startTime: text,
  duration: number,
  color: text,
  isAllDay: flag,
  assignedUserSyncIds: listOf(text),
  deleted: flag,
  skipped: flag,
  notes: text,
  completed: flag,
})
export type OccurrenceException = ValueOf<typeof occurrenceExceptionKind>

export const recurringTaskKind = record(
  {
    ...commonFields,
    startTime: text,
    recurrence: recurrenceRuleKind,
    /** The rules that held before, in the order of time; the `endDate` of each is the last day on which it did. */
    earlierRules: listOf(recurrenceRuleKind),
    completedDates: listOf(civilDate),
    completedDatesTimestamps: mapOf(text),
    /** When a day was first completed whose completion an undo has brought back, by its date and present stamp. */
    returnedCompletions: mapOf(text),
    exceptions: mapOf(occurrenceExceptionKind),
    /** When each day was last changed on its own, also back to what the series has. */
    exceptionStamps: mapOf(text),
    /** When its rule was last changed, with the end. */
    ruleChangedAt: text,
    /** The single task that it was, with the words of then: another device may know nothing of that, and write into the task. */
    madeOf: record({ id: text, notes: text, subtasks: listOf<Subtask>(subtaskKind) }, ['id']),
  },
  ['id', 'title', 'recurrence'],
)

export interface RecurringTask extends ValueOf<typeof recurringTaskKind> {
  [field: string]: unknown
}

/** The task shown for one date of a series; never stored. */
export interface RecurringOccurrence extends Task {
  id: string
  date: string
  isRecurring: true
  recurringTemplateId: TaskId
  recurrenceType: RecurrenceRule['type']
}

export const recycleBinEntryKind = record(
  {
    ...taskFields,
    _deletedFrom: text<'inbox' | 'calendar'>,
    deletedAt: text,
    /** A copy that only keeps the notes of this record, which went while they were being typed. */
    _notesOf: text,
    /** Nobody has deleted it: it went as its notes vault was left. */
    _leftVault: flag,
  },
  ['id', 'title'],
)

export interface RecycleBinEntry extends ValueOf<typeof recycleBinEntryKind> {
  [field: string]: unknown
}

/** Deleted ids as text, each with the instant of its deletion. */
export type TombstoneMap = Record<string, string>

export interface TaskLists {
  tasks: Task[]
  unscheduledTasks: Task[]
  recycleBin: RecycleBinEntry[]
  recurringTasks: RecurringTask[]
}

/** With several users, whether the present one sees an item. */
export type VisibilityTest = (item: { assignedUserSyncIds?: string[] }) => boolean
