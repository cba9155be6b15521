/*
 * Builds the list of coming reminders that a phone's shell can fire by itself. Task reminders are
 * worked out date by date, session reminders from each project's next session; both are turned
 * into one flat shape, stripped of what has passed and sorted together. Texts are translated here,
 * ahead of time.
 */
import type { TFunction } from 'i18next'
import { addDays, toDateKey } from '../lib/civilDate'
import { displayTitle } from '../lib/titleText'
import { isImportedEvent, type Task } from '../tasks'
import { type SessionPlanner, sessionReminders, sessionText } from './sessionReminders'
import { type ReminderPlanner, remindersOn } from './triggers'

// What a phone's shell reminds of while the page sleeps.

interface ScheduledReminder {
  id: string
  taskId: string
  title: string
  body: string
  type: string
  isCalendarEvent: boolean
  triggerAtMillis: number
}

export interface SchedulePlanner extends ReminderPlanner, SessionPlanner {
  unscheduledTasks: Task[]
}

/** After today. Whoever doesn't open the planner for some days is still reminded. */
const daysAhead = 7

/** The soonest come first: phones keep a limited number. */
export function phoneSchedule(planner: SchedulePlanner, now: Date, t: TFunction): ScheduledReminder[] {
  // Today counts too, so there are eight dates: from 25 March they run to 1 April.
  const dates = Array.from({ length: daysAhead + 1 }, (_, day) => addDays(toDateKey(now), day))
  const ofTasks = planner.reminderSettings.enabled ? dates.flatMap(date => remindersOn(date, planner)) : []
  // The switch for task reminders has no say here. A project's next session may lie beyond the
  // last date, and is then left out.
  const ofSessions = sessionReminders(planner, now).filter(({ date }) => dates.includes(date))
  return [
    ...ofTasks.map(({ key, task, type, at }) => ({
      id: key,
      taskId: String(task.id),
      title: displayTitle(task.title),
      body: t(`reminders.${type}`),
      type,
      isCalendarEvent: isImportedEvent(task),
      triggerAtMillis: at,
    })),
    ...ofSessions.map(reminder => ({
      id: reminder.key,
      taskId: `hz-${reminder.project.id}`,
      title: 'hyperZELVO',
      body: sessionText(reminder, reminder.at, planner, t),
      type: reminder.type,
      isCalendarEvent: false,
      triggerAtMillis: reminder.at,
    })),
  ]
    .filter(({ triggerAtMillis }) => triggerAtMillis > now.getTime())
    .sort((a, b) => a.triggerAtMillis - b.triggerAtMillis)
}
