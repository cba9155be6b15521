import { addDays } from '../../lib/civilDate'
import { extractTags } from '../../lib/titleText'
import { type Task, uncompleted, type VisibilityTest } from '../../tasks'
import {
  isPastCalendarEvent,
  keepNextOccurrenceOnly,
  matchesScheduleFilter,
  type ScheduleFilters,
} from './scheduleFilters'

// The planner as a list of days.

const maxDays = 366

export interface DateSpan {
  from: string
  to: string
}

export interface ScheduleDay {
  dateStr: string
  tasks: Task[]
  deadlineTasks: Task[]
}

/** The days from a date on. */
export const scheduleDateSpan = (from: string, days: number): DateSpan => ({
  from,
  to: addDays(from, Math.max(1, Math.floor(days) || 1) - 1),
})

export function datesOfSpan({ from, to }: DateSpan): string[] {
  const dates: string[] = []
  for (let date = from; date <= to && dates.length < maxDays; date = addDays(date, 1)) dates.push(date)
  return dates
}

const startText = (task: Task) => task.startTime ?? ''

/** All-day tasks first, then by start. */
export const inDayOrder = (tasks: Task[]) =>
  tasks
    .filter(task => !task.isExample)
    .sort(
      (a, b) => Number(b.isAllDay ?? false) - Number(a.isAllDay ?? false) || startText(a).localeCompare(startText(b)),
    )

/** What can be chosen in the filters, whether or not it is chosen already. */
export function filterChoices(days: ScheduleDay[]) {
  const tasks = days.flatMap(day => day.tasks)
  return {
    availableColors: new Set(tasks.flatMap(task => task.color || [])),
    availableTags: [...new Set(tasks.flatMap(task => extractTags(task.title)))].sort(),
  }
}

interface ScheduleSwitches {
  nextInstanceOnly: boolean
  hideCompleted: boolean
  hidePastEvents: boolean
}

export function filterDays(
  days: ScheduleDay[],
  filters: ScheduleFilters,
  { nextInstanceOnly, hideCompleted, hidePastEvents }: ScheduleSwitches,
  now: Date,
): ScheduleDay[] {
  const isShown = (task: Task) => matchesScheduleFilter(task, filters) && !(hideCompleted && task.completed)
  return (nextInstanceOnly ? keepNextOccurrenceOnly(days) : days).map(day => ({
    ...day,
    tasks: day.tasks.filter(task => isShown(task) && !(hidePastEvents && isPastCalendarEvent(task, now))),
    deadlineTasks: day.deadlineTasks.filter(isShown),
  }))
}

/** A day without tasks has a row to add one. */
const rowsOf = ({ tasks, deadlineTasks }: ScheduleDay) => (tasks.length || 1) + deadlineTasks.length

export const countRows = (days: ScheduleDay[]) => days.reduce((sum, day) => sum + rowsOf(day), 0)

/** The days that begin within so many rows. */
export function daysWithin(days: ScheduleDay[], rows: number): ScheduleDay[] {
  let left = rows
  return days.filter(day => {
    const begins = left > 0
    left -= rowsOf(day)
    return begins
  })
}

interface OverdueInput {
  tasks: Task[]
  /** The first date of the list. */
  from: string
  today: string
  filters: ScheduleFilters
  isVisibleForUser: VisibilityTest
}

/** The open tasks of the days before the list. */
export const overdueTasks = ({ tasks, from, today, filters, isVisibleForUser }: OverdueInput) =>
  uncompleted(tasks)
    .filter(
      task =>
        task.date &&
        task.date < today &&
        task.date < from &&
        !task.archived &&
        !task.isExample &&
        !task.imported &&
        isVisibleForUser(task) &&
        matchesScheduleFilter(task, filters),
    )
    .sort((a, b) => (a.date ?? '').localeCompare(b.date ?? '') || startText(a).localeCompare(startText(b)))
