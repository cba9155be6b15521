// The records that everything about tasks reads and writes. Fields that other features add travel through every
// operation unchanged, so records are copied whole.

export type TaskId = string | number

export interface Subtask {
  id: string
  title: string
  completed: boolean
  [field: string]: unknown
}

export type TaskPriority = 0 | 1 | 2 | 3
export type BucketId = 'b1' | 'b2'
export type EnergyKind = 'effort' | 'restore'

export interface PlannedMoment {
  date: string
  startTime: string
  duration?: number
}

/** One shape for the day's scheduled tasks and for the inbox. */
export interface Task {
  id: TaskId
  title: string
  duration?: number
  color?: string
  completed?: boolean
  /** Local wall-clock time with its offset, so that the first ten characters are the local date. */
  completedAt?: string | null
  transitionId?: string
  lastModified?: string
  isAllDay?: boolean
  notes?: string
  subtasks?: Subtask[]
  projectId?: string
  assignedUserSyncIds?: string[]
  energy?: EnergyKind
  archived?: boolean
  isExample?: boolean

  date?: string | null
  startTime?: string | null

  priority?: TaskPriority
  deadline?: string | null
  bucketId?: BucketId
  projectOrder?: number
  obsidianClearedTime?: string

  originalPlan?: PlannedMoment
  deferrals?: number
  planTrail?: unknown[]
  starredDate?: string | null

  imported?: boolean
  importSource?: string
  feedId?: string
  icalUid?: string
  isTaskCalendar?: boolean
  isRecurringSeries?: boolean
  nativeEventId?: string
  nativeCalendarColor?: string
  /** An item of a device calendar: shown, never stored. */
  _native?: boolean
  location?: string
  calendarName?: string
  /** A private note laid over an imported event; shown, never stored with the task. */
  eventNote?: string

  source_app?: string
  source_entity_id?: string
  createdAt?: string

  [field: string]: unknown
}

export interface MonthWeekday {
  week: number
  day: number
}

export interface RecurrenceRule {
  type: 'daily' | 'weekly' | 'biweekly' | 'monthly' | 'yearly'
  startDate: string
  endDate?: string
  maxOccurrences?: number
  daysOfWeek?: number[]
  monthDay?: number | null
  monthWeekday?: MonthWeekday | null
}

export interface OccurrenceException {
  title?: string
  startTime?: string
  duration?: number
  color?: string
  isAllDay?: boolean
  assignedUserSyncIds?: string[]
  deleted?: boolean
  skipped?: boolean
  notes?: string
  completed?: boolean
}

export interface RecurringTask {
  id: TaskId
  title: string
  duration?: number
  color?: string
  isAllDay?: boolean
  notes?: string
  subtasks?: Subtask[]
  projectId?: string
  assignedUserSyncIds?: string[]
  energy?: EnergyKind
  isExample?: boolean
  startTime?: string
  recurrence: RecurrenceRule
  completedDates?: string[]
  completedDatesTimestamps?: Record<string, string>
  exceptions?: Record<string, OccurrenceException>
  lastModified?: string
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

export interface RecycleBinEntry extends Task {
  _deletedFrom?: 'inbox' | 'calendar'
  deletedAt?: string
  /** A copy that only keeps the notes of this record, which went while they were being typed. */
  _notesOf?: string
}

/** Deleted ids as text, each with the instant of its deletion. */
export type TombstoneMap = Record<string, string>

export interface TaskLists {
  tasks: Task[]
  unscheduledTasks: Task[]
  recycleBin: RecycleBinEntry[]
  recurringTasks: RecurringTask[]
}
