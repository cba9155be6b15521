/*
 * Works out what a drop does to the task lists and returns the changes for the caller to apply.
 * `findOrigin` looks up the dragged record first; then the drop takes the inbox branch or the day
 * branch, each with a switch over the list that holds the record. On a day, `freeStart` settles
 * the start before anything else, and the checks for an unchanged place and a full one use that
 * settled start.
 */
import { i18n, type OnboardingStep, type UISound } from '../../core'
import { movedStartText, type StartConflict } from '../../lib/busyTime'
import { minutesToTime, timeToMinutes } from '../../lib/civilDate'
import { madeAt } from '../../lib/mergeStamp'
import { usualMinutes } from '../../lib/usualMinutes'
import {
  expandRecurrence,
  hasId,
  parseRecurringId,
  type RecurringTask,
  recurringOccurrence,
  restoredRecord,
  stripBucket,
  type Task,
  type TaskId,
  type TaskLists,
  toInboxRecord,
  type VisibilityTest,
  withDay,
  withScheduledTask,
  withTaskInInbox,
} from '../../tasks'
import { wouldExceedMaxColumns } from '../grid/laneLayout'
import { latestStart } from '../grid/timeGeometry'

// What a drop makes of the task lists. It carries the item's id alone: the record is taken as it is now, and what has left
// its list during the drag stays where it is.

/** "deadline" is an inbox task on the day on which it is due. */
export type DragSource = 'inbox' | 'deadline' | 'calendar' | 'recycleBin' | 'overdue'

export interface Placement {
  date: string
  /** Null stands for the whole day. */
  startTime: string | null
}

export interface Drop {
  lists: TaskLists
  item: { id: TaskId; _overdueType?: 'scheduled' | 'deadline' }
  source: DragSource
  target: Placement | 'inbox'
  by: 'mouse' | 'touch'
  now: Date
  /** `day`: the occurrence of which it makes a task. */
  newId(day?: TaskId): string
  /** For the mouse, which refuses a place that is full. */
  isVisibleForUser?: VisibilityTest
  /** Moves a start past calendar events and today's routines. */
  adjustStart(id: TaskId, startTime: string, duration: number, date: string): StartConflict
  formatTime(time: string): string
}

interface DropOutcome {
  /** The lists that change. */
  lists: Partial<TaskLists>
  sounds: UISound[]
  notice?: { type: 'info'; title: string; message: string }
  step?: OnboardingStep
  /** A device event is moved by its own calendar, which may refuse. */
  deviceMove?: { event: Task; to: Placement }
}

/**
 * `overdue` has no entry: `findOrigin` turns it into one of these names before it looks here.
 */
const listOfSource = {
  inbox: 'unscheduledTasks',
  deadline: 'unscheduledTasks',
  calendar: 'tasks',
  recycleBin: 'recycleBin',
} as const

type Origin =
  | { list: 'tasks' | 'unscheduledTasks' | 'recycleBin'; record: Task }
  | { list: 'recurringTasks'; record: Task; template: RecurringTask; date: string }

/** The record that an item on the screen stands for, in the list where it is now. */
export function findOrigin({ lists, item, source }: Pick<Drop, 'lists' | 'item' | 'source'>): Origin | null {
  // The id decides before the source does, as occurrences are in no task list but computed from
  // their series.
  const occurrence = parseRecurringId(item.id)
  if (occurrence) {
    const date = occurrence.dateStr
    const template = lists.recurringTasks.find(hasId(occurrence.templateId))
    // Expanding a range of a single day tells whether the series still yields that occurrence. For
    // a series that starts on 1 May, 30 April gives an empty list and the drop is refused.
    if (!template || expandRecurrence(template, date, date).length === 0) return null
    return { list: 'recurringTasks', record: recurringOccurrence(template, date), template, date }
  }
  // An overdue item can be in either list: one overdue by its deadline is looked for in the inbox,
  // others on the calendar.
  const shownAs = source === 'overdue' ? (item._overdueType === 'deadline' ? 'inbox' : 'calendar') : source
  const list = listOfSource[shownAs]
  const record = lists[list].find(hasId(item.id))
  return record ? { list, record } : null
}

/** Null when the drop is refused, or changes nothing and leaves nothing to say. */
export function dropItem(drop: Drop): DropOutcome | null {
  const origin = findOrigin(drop)
  if (!origin) return null
  if (drop.target !== 'inbox') return dropOnDay(drop, origin, drop.target)
  const lists = listsAfterDropOnInbox(drop, origin)
  return lists && { lists, sounds: ['slide'] }
}

type Exception = NonNullable<RecurringTask['exceptions']>[string]

const withOccurrence = (
  lists: TaskLists,
  { template, date }: Extract<Origin, { template: unknown }>,
  values: Exception,
) => withDay(lists, template.id, date, values)

/** An occurrence as a task of its own. */
function detached({ isRecurring, recurringTemplateId, recurrenceType, ...task }: Task, { now, newId }: Drop): Task {
  // The parameter pattern has left out three series fields, so the copy doesn't carry them along.
  // The new id and stamp come last to replace those of the occurrence.
  return { ...task, id: newId(task.id), ...madeAt(now) }
}

const withoutEntry = ({ recycleBin }: TaskLists, entry: Task) => recycleBin.filter(other => other !== entry)

function listsAfterDropOnInbox(drop: Drop, origin: Origin): Partial<TaskLists> | null {
  const { lists, now } = drop
  const { record } = origin
  switch (origin.list) {
    case 'tasks':
      return withTaskInInbox(lists, record.id, now)
    case 'unscheduledTasks': {
      // An item dragged from its due day is an inbox record as well, so only the source tells the
      // two apart. For that one, the drop clears the deadline.
      if (drop.source === 'inbox') return null
      const withoutDeadline = lists.unscheduledTasks.map(task => (task === record ? { ...task, deadline: null } : task))
      return record.deadline ? { unscheduledTasks: withoutDeadline } : null
    }
    case 'recycleBin': {
      const returned = toInboxRecord(restoredRecord(stripBucket(record), now), now)
      return { recycleBin: withoutEntry(lists, record), unscheduledTasks: [...lists.unscheduledTasks, returned] }
    }
    case 'recurringTasks': {
      const task = detached(toInboxRecord(record, now), drop)
      return {
        ...withOccurrence(lists, origin, { deleted: true }),
        unscheduledTasks: [...lists.unscheduledTasks, task],
      }
    }
  }
}

function dropOnDay(drop: Drop, origin: Origin, target: Placement): DropOutcome | null {
  const { lists, by, isVisibleForUser } = drop
  const { record } = origin
  // By touch, an occurrence stays on its day.
  const date = origin.list === 'recurringTasks' && by === 'touch' ? origin.date : target.date
  const { startTime, notice } = freeStart(drop, record, { ...target, date })
  // Only records on the calendar can be in place already. A binned one may still carry its old
  // date and time, and restoring it there is a real change.
  const isOnCalendar = origin.list === 'tasks' || origin.list === 'recurringTasks'
  // An all-day task is stored with 00:00, so the flag must be compared too: a timed start at
  // midnight is another place.
  const isSameTime = startTime ? !record.isAllDay && record.startTime === startTime : record.isAllDay
  if (isOnCalendar && record.date === date && isSameTime) {
    // A 09:00 task dropped at 06:15 ends here when a clash pushes it back to 09:00. Nothing has
    // moved, but the notice says why.
    return notice ? { lists: {}, sounds: ['error'], notice } : null
  }
  if (drop.source === 'deadline' && record.deadline === date && !startTime) return null
  if (by === 'mouse' && startTime && wouldExceedMaxColumns(record, startTime, date, lists, isVisibleForUser))
    return null

  const landing: UISound[] = by === 'touch' ? [startTime ? 'slide' : 'drop'] : startTime ? ['drop'] : []
  const outcome = { notice, sounds: notice ? ['error' as const, ...landing] : landing }
  // Comes after the checks above, so a device event obeys them too and is handed on with its
  // adjusted start.
  if (record._native) return { ...outcome, lists: {}, deviceMove: { event: record, to: { date, startTime } } }
  const changes = listsAfterDropOnDay(drop, origin, { date, startTime })
  return {
    ...outcome,
    lists: { ...changes },
    step: origin.list === 'unscheduledTasks' ? 'hasDraggedToTimeline' : undefined,
  }
}

function listsAfterDropOnDay(drop: Drop, origin: Origin, { date, startTime }: Placement): Partial<TaskLists> | null {
  const { lists, now, by } = drop
  const { record } = origin
  const time = { startTime: startTime ?? '00:00', isAllDay: startTime === null }
  switch (origin.list) {
    case 'tasks': {
      const moved = { ...record, ...time, date, transitionId: drop.newId() }
      return { tasks: lists.tasks.map(task => (task === record ? moved : task)) }
    }
    case 'unscheduledTasks':
      return withScheduledTask(lists, record.id, { ...time, date }, now)
    case 'recycleBin': {
      // `time` and `date` come last to win over what the record had when it was deleted.
      const returned = { ...restoredRecord(stripBucket(record), now), ...time, date }
      return { recycleBin: withoutEntry(lists, record), tasks: [...lists.tasks, returned] }
    }
    case 'recurringTasks':
      // `dropOnDay` has already set `date` to the occurrence's own day, so the change fits into
      // that day's exception.
      if (by === 'touch') return withOccurrence(lists, origin, { ...time, duration: record.duration })
      // With the mouse, only a timed drop on the same day stays in the series. Another day, or the
      // all-day row, marks the occurrence as deleted and adds a separate task.
      if (startTime && date === origin.date) return withOccurrence(lists, origin, time)
      return {
        ...withOccurrence(lists, origin, { deleted: true }),
        tasks: [...lists.tasks, { ...detached(record, drop), ...time, date }],
      }
  }
}

function freeStart({ adjustStart, formatTime }: Drop, record: Task, { date, startTime }: Placement) {
  if (startTime === null) return { startTime }
  const conflict = adjustStart(record.id, startTime, record.duration ?? usualMinutes, date)
  // An adjusted start of 24:00 counts 1440 minutes and belongs to the next day, so the latest
  // start of this day takes its place.
  const isPastMidnight = timeToMinutes(conflict.adjustedStartTime) >= 1440
  const start = isPastMidnight ? minutesToTime(latestStart) : conflict.adjustedStartTime
  // Built from the capped start, so the text names the time at which the task lands. Without a
  // message there is no notice, and the drop sounds like a plain one.
  const message = movedStartText(i18n.t, startTime, { ...conflict, adjustedStartTime: start }, formatTime)
  if (!message) return { startTime: start }
  return { startTime: start, notice: { type: 'info', title: i18n.t('task.rescheduledTitle'), message } as const }
}
