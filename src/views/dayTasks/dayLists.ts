import { daysInMonth, noonOfDay, toDateKey, yearMonthOf } from '../../lib/civilDate'
import {
  expandRecurrence,
  indexByDate,
  type RecurringTask,
  seriesOn,
  type Task,
  tasksOn,
  type VisibilityTest,
  visibleDaysOf,
} from '../../tasks'

// What lies on which date.

/**
 * Every visible item under its date, in the order of the lists. A day is put together when it is first read: the record
 * is for asking by date, not for walking through.
 */
export function groupTasksByDate(
  tasks: Task[],
  occurrencesOn: (date: string) => Task[],
  isVisibleForUser: VisibilityTest,
) {
  const scheduled = indexByDate(tasks)
  return new Proxy<Record<string, Task[]>>(Object.create(null), {
    get(days, date: string) {
      days[date] ??= [...scheduled.get(date), ...occurrencesOn(date)].filter(isVisibleForUser)
      return days[date].length > 0 ? days[date] : undefined
    },
  })
}

// Marks in the month grid

interface MarkerInput {
  tasks: Task[]
  recurringTasks: RecurringTask[]
  unscheduledTasks: Task[]
  viewedMonth: Date
  isVisibleForUser: VisibilityTest
}

interface DateMarkers {
  importedDates: Set<string>
  appTaskDates: Set<string>
  recurringDates: Set<string>
  deadlineDates: Set<string>
}

export function findDateMarkers(input: MarkerInput): DateMarkers {
  const { year, month } = yearMonthOf(input.viewedMonth)
  const firstDay = toDateKey(new Date(year, month - 1, 1))
  const lastDay = toDateKey(new Date(year, month - 1, daysInMonth(year, month)))
  const visible = input.tasks.filter(input.isVisibleForUser)
  const datesOf = (dates: (string | null | undefined)[]) => new Set(dates.filter(date => typeof date === 'string'))
  return {
    importedDates: datesOf(visible.filter(task => task.imported).map(task => task.date)),
    appTaskDates: datesOf(visible.filter(task => !task.imported).map(task => task.date)),
    recurringDates: datesOf(
      input.recurringTasks.flatMap(template =>
        expandRecurrence(template, firstDay, lastDay).filter(visibleDaysOf(template, input.isVisibleForUser)),
      ),
    ),
    deadlineDates: datesOf(input.unscheduledTasks.filter(input.isVisibleForUser).map(task => task.deadline)),
  }
}

export const hasTasksOnDate = (
  date: string,
  { tasks, recurringTasks, isVisibleForUser }: Omit<MarkerInput, 'viewedMonth' | 'unscheduledTasks'>,
): boolean =>
  tasksOn(date, tasks).some(isVisibleForUser) ||
  seriesOn(date, recurringTasks).some(template => visibleDaysOf(template, isVisibleForUser)(date))

// The day in three columns of eight hours

interface DayColumn {
  startHour: number
  endHour: number
  date: Date
  dateStr: string
}

/** The whole day, or 24 hours from the present part of today. */
export function dayViewColumns(selectedDate: Date, mode: string, now: Date): DayColumn[] {
  const isRolling = mode === 'rolling-24' && toDateKey(selectedDate) === toDateKey(now)
  const firstHour = isRolling ? Math.floor(now.getHours() / 8) * 8 : 0
  return [0, 8, 16].map(offset => {
    const hour = firstHour + offset
    const date = noonOfDay(selectedDate, Math.floor(hour / 24))
    return { startHour: hour % 24, endHour: (hour % 24) + 8, date, dateStr: toDateKey(date) }
  })
}
