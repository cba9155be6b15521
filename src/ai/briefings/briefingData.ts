/*
 * Turns the planner's lists into the plain data from which the morning and evening prompts are
 * written. Both functions derive the date from `now`, split that day's items into planned tasks
 * and calendar events, and reduce them to titles, times and priorities. The morning adds repeating
 * tasks, overdue ones and deadlines, while the evening looks at what was completed and at
 * tomorrow. Nothing is stored here, and lists that could grow long are cut to a few names.
 */
import type { Project } from '../../goals'
import { addDays, toDateKey, weekdayOfDate } from '../../lib/civilDate'
import { weekdayName } from '../../lib/dateLabels'
import { displayTitle } from '../../lib/titleText'
import {
  isImportedEvent,
  type OverdueItem,
  openInboxTasks,
  recurringOccurrence,
  seriesOn,
  type Task,
  type TaskLists,
  tasksOn,
  type VisibilityTest,
  visibleDaysOf,
} from '../../tasks'
import type { EveningData } from '../prompts/eveningReflection'
import type { MorningData } from '../prompts/morningBriefing'
import { inboxToSchedule } from '../scheduling/schedulableTasks'

// What a briefing is written from: the user's own day, without examples.

export interface BriefingDay extends Pick<TaskLists, 'tasks' | 'unscheduledTasks' | 'recurringTasks'> {
  isVisibleForUser: VisibilityTest
  goalsProjectsEnabled: boolean
  projects: Pick<Project, 'id' | 'status'>[]
  /**
   * May include items dated today; `morningData` leaves those out, since they are already told as
   * part of the day.
   */
  getOverdueTasks(): OverdueItem[]
  language: string
  now: Date
}

const titled = ({ title }: Task) => ({ title: displayTitle(title) })
/**
 * An all-day item gets null even if it has a start time such as 00:00, so that no false hour is
 * told.
 */
const timed = (item: Task) => ({ ...titled(item), time: item.isAllDay ? null : item.startTime })
const ranked = (task: Task) => ({ ...titled(task), priority: task.priority ?? 0 })

const minutesOf = (items: Task[]) => items.reduce((sum, { duration }) => sum + (duration ?? 0), 0)

/**
 * The two lists don't cover everything: an imported item that is no event, such as a to-do of a
 * calendar server, falls into neither.
 */
function itemsOn(date: string, { tasks, isVisibleForUser }: BriefingDay) {
  const items = tasksOn(date, tasks).filter(isVisibleForUser)
  return {
    planned: items.filter(task => !task.imported && !task.isExample),
    events: items.filter(isImportedEvent).sort((a, b) => (a.startTime ?? '').localeCompare(b.startTime ?? '')),
  }
}

const asEvent = (event: Task) => ({ ...timed(event), isAllDay: event.isAllDay ?? false, duration: event.duration ?? 0 })

function datesOf({ now, language }: BriefingDay) {
  const todayDate = toDateKey(now)
  return { todayDate, dayOfWeek: weekdayName(weekdayOfDate(todayDate) ?? 0, 'long', language) }
}

const namedAtMost = 5

export function morningData(day: BriefingDay): MorningData {
  const { todayDate, dayOfWeek } = datesOf(day)
  const { planned, events } = itemsOn(todayDate, day)
  // Visibility is asked for this date, as an exception can assign a single day to somebody else.
  // Completion is checked last, on the occurrence, because the template stands for many days.
  const repeating = seriesOn(todayDate, day.recurringTasks)
    .filter(template => !template.isExample && visibleDaysOf(template, day.isVisibleForUser)(todayDate))
    .map(template => recurringOccurrence(template, todayDate))
    .filter(occurrence => !occurrence.completed)
  const open = openInboxTasks(day.unscheduledTasks, day.isVisibleForUser)
  // The project count is the rest of the open tasks: with 4 open and 3 in the inbox, 1 is left.
  const inboxCount = inboxToSchedule(day).length
  // Date keys are zero-padded from year to day, so comparing them as strings below follows the
  // calendar.
  const dueBy = addDays(todayDate, 7)
  return {
    todayDate,
    dayOfWeek,
    scheduledTasks: planned.map(task => ({ ...timed(task), ...ranked(task) })),
    recurringTasks: repeating.map(timed),
    calendarEvents: events.map(asEvent),
    inboxCount,
    projectTaskCount: open.length - inboxCount,
    overdueTasks: day
      .getOverdueTasks()
      .filter(item => item.date !== todayDate)
      .slice(0, namedAtMost)
      .map(titled),
    deadlinesToday: open.filter(task => task.deadline === todayDate).map(titled),
    upcomingDeadlines: open
      .flatMap(task => {
        const { deadline } = task
        return deadline && deadline > todayDate && deadline <= dueBy ? { ...titled(task), deadline } : []
      })
      .slice(0, namedAtMost),
    totalMinutes: minutesOf([...planned, ...repeating, ...events.filter(event => !event.isAllDay)]),
  }
}

const suggestedAtMost = 3

/**
 * Repeating tasks play no part here: both today and tomorrow are read from `tasks`. With one of
 * two planned tasks completed the rate is 50, and the divisor 1 for an empty day keeps it at 0.
 * Suggestions of equal priority keep their inbox order, as the sort is stable and works on a copy.
 */
export function eveningData(day: BriefingDay): EveningData {
  const { todayDate, dayOfWeek } = datesOf(day)
  const { planned } = itemsOn(todayDate, day)
  const tomorrow = itemsOn(addDays(todayDate, 1), day)
  const completed = planned.filter(task => task.completed)
  return {
    todayDate,
    dayOfWeek,
    completedTasks: completed.map(ranked),
    incompleteTasks: planned.filter(task => !task.completed).map(ranked),
    completionRate: Math.round((completed.length / (planned.length || 1)) * 100),
    tomorrowTasks: tomorrow.planned.map(timed),
    tomorrowCalendarEvents: tomorrow.events.map(asEvent),
    inboxSuggestions: inboxToSchedule(day)
      .toSorted((a, b) => (b.priority ?? 0) - (a.priority ?? 0))
      .slice(0, suggestedAtMost)
      .map(ranked),
  }
}
