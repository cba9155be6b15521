import { addDays, dayAtNoon, daysInMonth, toDateKey, weekStartOf } from '../lib/civilDate'
import { type Habit, type HabitLogs, habitCount, habitOn, habitsOn } from '../routines'
import {
  expandRecurrence,
  type RecurringTask,
  recurringOccurrence,
  type Task,
  type VisibilityTest,
  visibleDaysOf,
} from '../tasks'
import type { JournalEntry } from './journal/journalEntries'

// The small figures that the pages show, so that they agree from page to page.

/** Items of calendars and sample tasks count nowhere. */
const isOwnTask = (task: Task) => !task.imported && !task.isExample

// Calendar

interface MonthCell {
  date: string
  day: number
  inMonth: boolean
}

/** Six weeks from the Monday on or before the 1st of a "YYYY-MM" month. */
export function monthGrid(month: string): MonthCell[] {
  const firstCell = toDateKey(weekStartOf(dayAtNoon(`${month}-01`), 1))
  return Array.from({ length: 42 }, (_, offset) => {
    const date = addDays(firstCell, offset)
    return { date, day: Number(date.slice(8)), inMonth: date.startsWith(month) }
  })
}

export interface DayMarks {
  overdue: boolean
  planned: boolean
  journal: boolean
  done: boolean
}

interface DayMarksInput {
  date: string
  today: string
  tasks: Task[]
  habits: Habit[]
  habitLogs: HabitLogs
  /** An entry of the journal is for this day. */
  hasEntry: boolean
}

export function computeDayMarks({ date, today, tasks, habits, habitLogs, hasEntry }: DayMarksInput): DayMarks {
  const hasOpenTask = tasks.some(task => !task.completed && isOwnTask(task))
  const hasMissedHabit = () => habitsDueOn(habits, date).some(habit => !isHabitDone(habit, habitLogs, date))
  return {
    overdue: date < today && (hasOpenTask || hasMissedHabit()),
    planned: tasks.some(task => !task.isExample),
    journal: hasEntry,
    done: tasks.length > 0 && !hasOpenTask,
  }
}

// Habits

export const habitsDueOn = (habits: Habit[], date: string): Habit[] =>
  habitsOn(habits, date).filter(
    ({ archived, createdAt }) => !archived && (!createdAt || toDateKey(new Date(createdAt)) <= date),
  )

const targetOf = (habit: Habit) => Number(habit.target ?? 1)

export function isHabitDone(habit: Habit, logs: HabitLogs, date: string): boolean {
  const count = habitCount(logs, date, habit.id)
  const then = habitOn(habit, date)
  return then.type === 'limit' ? count <= targetOf(then) : count >= targetOf(then)
}

/** When a habit that is added today is first due; null when it is on the shown day. */
export function habitBegin(weekdays: number[], shownDay: string, today: string): string | null {
  const isDueOn = (date: string) => weekdays.includes(dayAtNoon(date).getDay())
  if (shownDay >= today && isDueOn(shownDay)) return null
  return Array.from({ length: 7 }, (_, days) => addDays(today, days)).find(isDueOn) ?? null
}

/** Each tap counts one more; after the target it begins anew. */
export function habitCountAfterTap(habit: Habit, logs: HabitLogs, date: string): number {
  const count = habitCount(logs, date, habit.id)
  return count >= targetOf(habitOn(habit, date)) ? 0 : count + 1
}

// Months and years

interface PeriodStats {
  total: number
  completed: number
  /** Whole percent. */
  rate: number
  habitCheckins: number
  journals: number
}

/**
 * The days of series that the user sees, in a month or year up to today. Also the missed ones, which the day's page leaves
 * out afterwards: else all would be done.
 */
export function seriesDaysIn(
  period: string,
  series: RecurringTask[],
  isVisibleForUser: VisibilityTest,
  today: string,
): Task[] {
  const [year = 0, month = 12] = period.split('-').map(Number)
  const first = `${period}-01-01`.slice(0, 10)
  const last = `${first.slice(0, 5)}${String(month).padStart(2, '0')}-${daysInMonth(year, month)}`
  return series.flatMap(template =>
    expandRecurrence(template, first, last < today ? last : today)
      .filter(visibleDaysOf(template, isVisibleForUser))
      .map(date => recurringOccurrence(template, date)),
  )
}

/** The period is a month, "YYYY-MM", or a year, "YYYY". */
export function computePeriodStats(
  tasks: Task[],
  habits: Habit[],
  logs: HabitLogs,
  entries: JournalEntry[],
  period: string,
): PeriodStats {
  const isInPeriod = (date: string) => date.startsWith(period)
  const ofPeriod = tasks.filter(task => isOwnTask(task) && isInPeriod(task.date || task.deadline || ''))
  const completed = ofPeriod.filter(task => task.completed).length
  const checkins = Object.keys(logs)
    .filter(isInPeriod)
    .flatMap(date => habits.filter(habit => habitCount(logs, date, habit.id) > 0))
  return {
    total: ofPeriod.length,
    completed,
    rate: ofPeriod.length ? Math.round((completed / ofPeriod.length) * 100) : 0,
    habitCheckins: checkins.length,
    journals: entries.filter(({ date }) => isInPeriod(date)).length,
  }
}

export function periodReviewText(stats: PeriodStats, focusMinutes: number): string {
  const rate = stats.total > 0 ? `（${stats.rate}%）` : ''
  return [
    `这段时间安排了 ${stats.total} 件事，完成了 ${stats.completed} 件${rate}。`,
    `习惯打卡 ${stats.habitCheckins} 次，留下了 ${stats.journals} 篇随想，专注了 ${Math.round(focusMinutes)} 分钟。`,
  ].join('\n')
}
