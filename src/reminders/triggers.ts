import { instantOn, timeToMinutes, toMinutesLoose } from '../lib/civilDate'
import {
  firstId,
  isImportedEvent,
  parseRecurringId,
  type RecurringTask,
  recurringOccurrence,
  seriesOn,
  type Task,
  type TaskId,
  tasksOn,
  type VisibilityTest,
} from '../tasks'
import {
  type ReminderCategories,
  type ReminderSettings,
  reminderSettingsDefaults,
  type TaskReminders,
} from './reminderSettings'

// When somebody is reminded of a task.

const timedTriggers = [
  { type: 'before15', flag: 'before15', prefix: 'b15-' },
  { type: 'before10', flag: 'before10', prefix: 'b10-' },
  { type: 'before5', flag: 'before5', prefix: 'b5-' },
  { type: 'start', flag: 'atStart', prefix: 'start-' },
  { type: 'end', flag: 'atEnd', prefix: 'end-' },
] as const

export type TriggerType = (typeof timedTriggers)[number]['type'] | 'morning'

const minutesAhead: Partial<Record<TriggerType, number>> = { before15: 15, before10: 10, before5: 5 }

interface ReminderTrigger {
  key: string
  /** Since the midnight with which the task's day begins. */
  triggerMin: number
  type: TriggerType
}

export function reminderCategory(task: Task): keyof ReminderCategories {
  if (task.isAllDay) return 'allDayTasks'
  if (parseRecurringId(task.id)) return 'recurringTasks'
  if (isImportedEvent(task)) return 'calendarEvents'
  return task.imported ? 'calendarTasks' : 'scheduledTasks'
}

/** `flags` are those of the task's category, as far as they are stored. */
export function computeReminderTriggers(
  task: Task,
  flags: Partial<TaskReminders & ReminderCategories['allDayTasks']> | undefined,
  morningReminderTime: string,
): ReminderTrigger[] {
  if (!flags) return []
  if (task.isAllDay) {
    const triggerMin = timeToMinutes(morningReminderTime)
    return flags.morningReminder !== false ? [{ key: `morning-${firstId(task)}`, triggerMin, type: 'morning' }] : []
  }
  const start = toMinutesLoose(task.startTime)
  if (start === null) return []
  const end = start + (Number(task.duration) || 0)
  const minuteOf = (type: TriggerType) => (type === 'end' ? end : start - (minutesAhead[type] ?? 0))
  return timedTriggers
    .filter(({ type, flag }) => flags[flag] && !(type === 'end' ? task.endsLater : task.beganEarlier))
    .map(({ type, prefix }) => ({ key: `${prefix}${firstId(task)}`, triggerMin: minuteOf(type), type }))
    .filter(({ triggerMin }) => triggerMin >= 0)
}

/** What comes at a moment, and tells something until another. */
export interface Timed {
  /** The same in every window. After a change of the moment it is another one. */
  id: string
  /** The task or project. */
  of: TaskId
  at: number
  until: number
}

export interface Reminder extends Timed, ReminderTrigger {
  task: Task
}

const minuteMs = 60_000

/** How long it is shown, in minutes: until shortly before the next one. */
const lifetimes: Record<TriggerType, number> = {
  before15: 14.5,
  before10: 9.5,
  before5: 4.5,
  start: 10,
  end: 5,
  morning: Number.POSITIVE_INFINITY,
}

export interface ReminderPlanner {
  tasks: Task[]
  recurringTasks: RecurringTask[]
  isVisibleForUser: VisibilityTest
  reminderSettings: ReminderSettings
}

/** All reminders of the open tasks of a date. */
export function remindersOn(date: string, planner: ReminderPlanner): Reminder[] {
  const { tasks, recurringTasks, isVisibleForUser, reminderSettings } = planner
  const { categories, morningReminderTime = reminderSettingsDefaults.morningReminderTime } = reminderSettings
  const occurrences = seriesOn(date, recurringTasks).map(template => recurringOccurrence(template, date))
  return [...tasksOn(date, tasks), ...occurrences]
    .filter(task => !task.completed && isVisibleForUser(task))
    .flatMap(task =>
      computeReminderTriggers(task, categories?.[reminderCategory(task)], morningReminderTime).map(trigger => {
        // Counted back from the start: the clocks may change between the two.
        const ahead = minutesAhead[trigger.type] ?? 0
        const at = instantOn(date, trigger.triggerMin + ahead) - ahead * minuteMs
        const until = at + lifetimes[trigger.type] * minuteMs
        return { ...trigger, id: `${trigger.key}-${at}`, of: task.id, at, until, task }
      }),
    )
}
