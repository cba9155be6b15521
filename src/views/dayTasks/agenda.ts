import { minuteOfDay, minutesToTime, noonOfDay, timeToMinutes, toDateKey } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { oncePerRecord } from '../../lib/oncePerRecord'
import {
  deadlineTasksForDate,
  endOnDay,
  isImportedEvent,
  openInboxTasks,
  partOnDay,
  type RecurringTask,
  recurringOccurrence,
  seriesOn,
  type Task,
  tasksOn,
  type VisibilityTest,
} from '../../tasks'

// Today as one list, where the present moment falls in it, and what tomorrow holds.

export type AgendaItem = Task & { _agendaType: 'deadline' | 'allday' | 'scheduled' }

interface AgendaInput {
  /** Today's, and those of earlier days that may still run. */
  tasks: Task[]
  expandedRecurringTasks: Task[]
  unscheduledTasks: Task[]
  isVisibleForUser: VisibilityTest
  now: Date
}

type TimedItem = Pick<Task, 'startTime' | 'duration'>

const startOf = (item: TimedItem) => timeToMinutes(item.startTime)
const endOf = (item: TimedItem) => startOf(item) + (item.duration ?? 0)

// An item stays the same from minute to minute, so that its row is not drawn again.
const marked = (_agendaType: AgendaItem['_agendaType']) => oncePerRecord((task: Task) => ({ ...task, _agendaType }))
const [asDeadline, asAllDay, asScheduled] = [marked('deadline'), marked('allday'), marked('scheduled')]

/**
 * Today's deadlines, all-day items and timed items. What has ended stays only as long as it is still to be done. What has
 * lasted past midnight is there with the rest of its time, and keeps the date to which it belongs.
 */
export function buildTodayAgenda({
  tasks,
  expandedRecurringTasks,
  unscheduledTasks,
  isVisibleForUser,
  now,
}: AgendaInput): AgendaItem[] {
  const today = toDateKey(now)
  const isShown = (item: Task) => !item.isExample && isVisibleForUser(item)
  const items = [...tasks, ...expandedRecurringTasks].filter(isShown)
  const ofToday = items.filter(item => item.date === today)
  // Of what comes from calendars, each day has a part of its own.
  const stillRuns = (item: Task) =>
    (item.date ?? today) < today && !item.isAllDay && !item.imported && endOnDay(item, today) > minuteOfDay(now)
  const deadlines = deadlineTasksForDate(today, unscheduledTasks, isVisibleForUser, today).filter(
    task => !task.completed && !task.isExample,
  )
  const allDay = ofToday.filter(item => item.isAllDay && !item.completed)
  const scheduled = ofToday
    .filter(item => !item.isAllDay)
    .filter(item => endOf(item) > minuteOfDay(now) || (!item.completed && !isImportedEvent(item)))
    .concat(items.filter(stillRuns).map(item => ({ ...item, ...partOnDay(item, today) })))
    .sort((a, b) => (a.startTime ?? '').localeCompare(b.startTime ?? ''))
  return [...deadlines.map(asDeadline), ...allDay.map(asAllDay), ...scheduled.map(asScheduled)]
}

export interface NowMarker {
  /** The line of the present moment follows this item of the agenda; -1 is before the first. */
  insertAfterIndex: number
  nowTimeStr: string
  /** An hour or more is free, and the inbox holds something for it. */
  showNudge: boolean
  /** Without what waits in projects: the inbox doesn't show it. */
  inboxCount: number
  /** Until the next open item or session, and not above 0 while one runs: what is done early leaves its time free. */
  gapMinutes: number
  insideTask: boolean
}

interface NowMarkerInput extends Pick<AgendaInput, 'unscheduledTasks' | 'isVisibleForUser' | 'now'> {
  isInProject(task: Task): boolean
  /** Today's focus sessions of projects. */
  openSessions: TimedItem[]
}

export function findNowMarker(
  agenda: AgendaItem[],
  { unscheduledTasks, isVisibleForUser, isInProject, openSessions, now }: NowMarkerInput,
): NowMarker {
  const minute = minuteOfDay(now)
  const isAhead = (item: TimedItem) => endOf(item) > minute
  const ahead = agenda.filter(item => item._agendaType === 'scheduled' && isAhead(item))
  const next = ahead[0]
  const open = [...ahead.filter(item => !item.completed), ...openSessions.filter(isAhead)]
  const gapMinutes = Math.min(1440, ...open.map(startOf)) - minute
  const inboxCount = openInboxTasks(unscheduledTasks, isVisibleForUser).filter(task => !isInProject(task)).length
  return {
    insertAfterIndex: (next ? agenda.indexOf(next) : agenda.length) - 1,
    nowTimeStr: minutesToTime(minute),
    showNudge: gapMinutes >= 60 && inboxCount > 0,
    inboxCount,
    gapMinutes,
    insideTask: next !== undefined && startOf(next) <= minute,
  }
}

export interface TomorrowPreview {
  dayLabel: string
  taskCount: number
  eventCount: number
  deadlineCount: number
  firstStartTime: string | null
  committedMinutes: number
  isEmpty: boolean
}

interface TomorrowInput extends Omit<AgendaInput, 'expandedRecurringTasks'> {
  recurringTasks: RecurringTask[]
  /** Tomorrow's focus sessions of projects. */
  openSessions: TimedItem[]
}

export function computeTomorrowPreview(
  { tasks, recurringTasks, unscheduledTasks, isVisibleForUser, openSessions, now }: TomorrowInput,
  language: string,
): TomorrowPreview {
  const noon = noonOfDay(now, 1)
  const tomorrow = toDateKey(noon)
  const isOpen = (item: Task) => !item.completed && !item.isExample && isVisibleForUser(item)
  const occurrences = seriesOn(tomorrow, recurringTasks)
    .map(template => recurringOccurrence(template, tomorrow))
    .filter(isVisibleForUser)
  const items = [...tasksOn(tomorrow, tasks).filter(isOpen), ...occurrences.filter(occurrence => !occurrence.completed)]
  const deadlines = deadlineTasksForDate(tomorrow, unscheduledTasks, isVisibleForUser, toDateKey(now)).filter(isOpen)
  const timed = [...items.filter(item => item.startTime && !item.isAllDay), ...openSessions]
  const eventCount = items.filter(isImportedEvent).length
  return {
    dayLabel: formatDateForLocale(noon, { weekday: 'long' }, language),
    taskCount: items.length - eventCount,
    eventCount,
    deadlineCount: deadlines.length,
    firstStartTime: timed.map(item => item.startTime ?? '').sort()[0] ?? null,
    committedMinutes: timed.reduce((sum, item) => sum + (item.duration ?? 0), 0),
    isEmpty: !items.length && !deadlines.length && !openSessions.length,
  }
}
