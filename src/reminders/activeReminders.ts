import type { TFunction } from 'i18next'
import { timeToMinutes } from '../lib/civilDate'
import { displayTitle } from '../lib/titleText'
import { isFetched, isImportedEvent, type TaskId } from '../tasks'
import { promptMs } from './dueReminders'
import type { Reminder, TriggerType } from './triggers'

/** A reminder on show, in the page and in the desktop shell's tray. */
export interface ActiveReminder {
  id: string
  taskId: TaskId
  taskTitle: string
  taskColor?: string
  startTime: string | null
  message: string
  type: TriggerType
  isCalendarEvent: boolean
  canSnooze: boolean
  /** Its time is over: it came when the device woke up, or has been on show for a while. */
  isLate: boolean
  /** In milliseconds since 1970. */
  firedAt: number
}

const latestSnooze = '23:45'

/** Whether a task can be put off: the next refresh would take that back for what is fetched. */
function canSnooze({ task, type }: Reminder): boolean {
  if (type === 'end' || type === 'morning' || !task.startTime || isImportedEvent(task) || isFetched(task)) return false
  return timeToMinutes(task.startTime) < timeToMinutes(latestSnooze)
}

/** `time`: when it is read. */
export function activeReminder(reminder: Reminder, firedAt: number, time: number, t: TFunction): ActiveReminder {
  const { id, at, type, task } = reminder
  // "Starts in 15 minutes" is no longer true then.
  const isLate = type !== 'morning' && time - at >= promptMs
  return {
    id,
    taskId: task.id,
    taskTitle: displayTitle(task.title),
    taskColor: task.nativeCalendarColor ?? task.color,
    startTime: (!task.isAllDay && task.startTime) || null,
    message: t(isLate ? 'reminders.fallback' : `reminders.${type}`),
    type,
    isCalendarEvent: isImportedEvent(task),
    canSnooze: canSnooze(reminder),
    isLate,
    firedAt,
  }
}
