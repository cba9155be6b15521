import type { Goal, Project } from '../../goals'
import { type Frame, frameInstancesForDate } from '../../lib/busyTime'
import { addDays, minuteOfDay, timeToMinutes, toDateKey } from '../../lib/civilDate'
import { dateOfStamp } from '../../lib/stampDate'
import { type FocusLog, type Habit, type HabitLogs, habitCount, habitOn, isHabitMet } from '../../routines'
import { recurringOccurrence, seriesOn, type Task, tasksOn } from '../../tasks'
import { type FigureLists, focusMinutes, planFigures, plannedMinutes, plannedTasks, seriesDates } from './planFigures'
import { completionStreak } from './taskStatistics'

// The last seven days, today among them.

export interface ReviewLists extends FigureLists {
  goalsProjectsEnabled: boolean
  goals: Goal[]
  projects: Project[]
  habitsEnabled: boolean
  habits: Habit[]
  habitLogs: HabitLogs
  gtdFrames: Frame[]
  /** This device's. */
  focusLog: FocusLog
  /** Whether something is this device's user's own. */
  ownedBy(item: object): boolean
}

export const datesFrom = (date: string, count = 7) => Array.from({ length: count }, (_, day) => addDays(date, day))

export const wholePercent = (part: number, whole: number) => (whole > 0 ? Math.round((part / whole) * 100) : 0)

/** Days with the same figure keep the order in which they were counted. */
function bestDay(dates: (string | null | undefined)[]) {
  const counts = new Map<string, number>()
  for (const date of dates) if (date) counts.set(date, (counts.get(date) ?? 0) + 1)
  return [...counts].reduce<{ date: string; count: number } | null>(
    (best, [date, count]) => (count > (best?.count ?? 0) ? { date, count } : best),
    null,
  )
}

export function reviewWeek(lists: ReviewLists, now: Date) {
  const { isVisibleForUser, goalsProjectsEnabled, unscheduledTasks } = lists
  const today = toDateKey(now)
  const dates = datesFrom(addDays(today, -6))
  const [from = today] = dates
  const isLaterToday = ({ date, startTime }: Pick<Task, 'date' | 'startTime'>) =>
    date === today && Boolean(startTime) && timeToMinutes(startTime) > minuteOfDay(now)
  const wasInWeek = (stamp: string | null | undefined) => {
    const date = dateOfStamp(stamp) ?? ''
    return date >= from && date <= today
  }

  const tasks = plannedTasks(lists, from, today).scheduled.filter(task => !isLaterToday(task))
  const doneTasks = tasks.filter(task => task.completed)
  const series = lists.recurringTasks.map(template => {
    const isOver = (date: string) => !isLaterToday(recurringOccurrence(template, date))
    const { done, open } = seriesDates(template, from, today, isVisibleForUser)
    return { template, done: done.filter(isOver), open: open.filter(isOver) }
  })
  const doneInbox = unscheduledTasks.filter(
    task => task.completed && isVisibleForUser(task) && wasInWeek(task.completedAt),
  )
  const completed = (plans: (Goal | Project)[]) =>
    plans.filter(plan => plan.status === 'completed' && isVisibleForUser(plan) && wasInWeek(plan.updatedAt)).length

  const figures = planFigures(tasks, series)
  const loggedMinutes = dates.reduce((sum, date) => sum + (lists.focusLog[date]?.totalMinutes ?? 0), 0)
  const recurringDone = series.flatMap(({ done }) => done)
  const recurringOpen = series.flatMap(({ template, open }) => open.map(date => recurringOccurrence(template, date)))
  return {
    dates,
    /** Without days of series. */
    tasks,
    ...figures,
    percent: wholePercent(figures.completed, figures.scheduled),
    // The log also knows of open tasks and series; other devices tell only of tasks.
    focusMinutes: Math.max(loggedMinutes, focusMinutes([...doneTasks, ...doneInbox])),
    recurringCompleted: recurringDone.length,
    recurringScheduled: recurringDone.length + recurringOpen.length,
    bestDay: bestDay([...doneTasks.map(({ date }) => date), ...recurringDone]),
    incomplete: [...tasks.filter(task => !task.completed), ...recurringOpen].sort((a, b) =>
      String(a.date).localeCompare(String(b.date), 'en'),
    ),
    goalsCompleted: goalsProjectsEnabled ? completed(lists.goals) : 0,
    projectsCompleted: goalsProjectsEnabled ? completed(lists.projects) : 0,
    projectTasksDone: goalsProjectsEnabled ? doneInbox.filter(task => task.projectId).length : 0,
    streak: completionStreak(lists, today),
    habits: habitRows(lists, dates),
    frames: frameRows(lists, dates),
  }
}

export type ReviewedWeek = ReturnType<typeof reviewWeek>

function habitRows({ habitsEnabled, habits, habitLogs, ownedBy }: ReviewLists, dates: string[]) {
  if (!habitsEnabled) return []
  return habits
    .filter(habit => !habit.archived && ownedBy(habit))
    .map(habit => ({
      habit,
      hits: dates.map(date => isHabitMet(habitOn(habit, date), habitCount(habitLogs, date, habit.id))),
    }))
}

/** The time frames that come every week, as they were on each date. */
const weeklyFrames = ({ gtdFrames, ownedBy }: ReviewLists, dates: string[]) => {
  const frames = gtdFrames.filter(frame => !frame.singleDate && ownedBy(frame))
  return dates
    .flatMap(date => frameInstancesForDate(frames, date))
    .map(frame => ({ ...frame, startMin: timeToMinutes(frame.start), endMin: timeToMinutes(frame.end) }))
    .filter(({ startMin, endMin }) => startMin < endMin)
}

/** How far each was filled, done or not. */
export function frameRows(lists: ReviewLists, dates: string[]) {
  const rows = new Map<string, { id: string; label: string; capacity: number; scheduled: number }>()
  const itemsOn = new Map(dates.map(date => [date, timedItemsOn(lists, date)]))
  for (const { frameId: id, label, date, startMin, endMin } of weeklyFrames(lists, dates)) {
    const inside = itemsOn.get(date)?.filter(({ startTime }) => {
      const start = timeToMinutes(startTime)
      return start >= startMin && start < endMin
    })
    const { capacity, scheduled } = rows.get(id) ?? { capacity: 0, scheduled: 0 }
    rows.set(id, {
      id,
      label,
      capacity: capacity + endMin - startMin,
      scheduled: scheduled + plannedMinutes(inside ?? []),
    })
  }
  return [...rows.values()]
    .map(row => ({ ...row, percent: wholePercent(row.scheduled, row.capacity) }))
    .sort((a, b) => b.capacity - a.capacity)
}

function timedItemsOn({ tasks, recurringTasks, isVisibleForUser }: ReviewLists, date: string): Task[] {
  const occurrences = seriesOn(date, recurringTasks).map(template => recurringOccurrence(template, date))
  return [...tasksOn(date, tasks), ...occurrences].filter(
    item => !item.imported && item.startTime && isVisibleForUser(item),
  )
}
