/*
 * Counts what was planned, done and missed, for today and for the whole past, out of the task
 * lists, goals and projects. Planned and due tasks come from plannedTasks for a range of dates,
 * while a series is summed up once in a SeriesPast that the figures of all time and the open tasks
 * share. openTasks needs just the date, and its result is what missedTasks expects, so the minute
 * can change without the past being gathered again.
 */
import type { Goal, Project } from '../../goals'
import { addDays, timeToMinutes } from '../../lib/civilDate'
import { oncePerRecord } from '../../lib/oncePerRecord'
import { dateOfStamp } from '../../lib/stampDate'
import {
  type RecurringTask,
  recurringOccurrence,
  seriesOn,
  type Task,
  tasksOn,
  type VisibilityTest,
  visibleDaysOf,
} from '../../tasks'
import {
  doneInboxTasks,
  type FigureLists,
  focusMinutes,
  planFigures,
  plannedMinutes,
  plannedTasks,
  type SeriesDates,
  seriesDates,
} from './planFigures'

// The figures of today and of all time. What the clock decides, apart from the date, stands at the end.

const firstDate = '0001-01-01'
/**
 * The most days a streak can reach, today included; older dates are not collected at all.
 */
const longestStreak = 365

export interface StatisticsLists extends FigureLists {
  goals: Goal[]
  projects: Project[]
}

/** The past of a series as one user sees it, with today. */
interface SeriesPast extends SeriesDates {
  /**
   * Together with isVisibleForUser this tells whether a remembered past still holds: when either
   * differs, pastOf counts the series anew.
   */
  today: string
  isVisibleForUser: VisibilityTest
  /**
   * One task for each open date, built along with the past, so that later calls get the same
   * objects again.
   */
  openTasks: Task[]
}

// Records are copied on every change: a series that is still the same object has the same past.
const knownPasts = new WeakMap<RecurringTask, SeriesPast>()

/**
 * Keeps one past per series, and a new one replaces it. The visibility test is compared by
 * identity: a caller that passes a new function at every call gets a full recount each time.
 */
function pastOf(template: RecurringTask, today: string, isVisibleForUser: VisibilityTest): SeriesPast {
  const known = knownPasts.get(template)
  if (known?.today === today && known.isVisibleForUser === isVisibleForUser) return known
  const dates = seriesDates(template, firstDate, today, isVisibleForUser)
  const past = { ...dates, today, isVisibleForUser, openTasks: dates.open.map(occurrencesOf(template)) }
  knownPasts.set(template, past)
  return past
}

/** The series' own task, without what was changed for a date alone. */
const occurrencesOf = oncePerRecord((template: RecurringTask) => {
  // A copy, because the template itself is shared. The completed dates remain in it; a title or
  // duration changed for one day doesn't reach the figures.
  const unchanged = { ...template, exceptions: undefined }
  return (date: string): Task => recurringOccurrence(unchanged, date)
})

const pastsOf = ({ recurringTasks, isVisibleForUser }: FigureLists, today: string) =>
  recurringTasks.map(template => pastOf(template, today, isVisibleForUser))

/**
 * Done tasks of a project that have no place in the calendar; they are counted apart from those of
 * the inbox.
 */
const doneProjectTasks = ({ unscheduledTasks, isVisibleForUser }: FigureLists) =>
  unscheduledTasks.filter(task => task.projectId && task.completed && isVisibleForUser(task))

const completed = <Plan extends Goal | Project>(plans: Plan[]) => plans.filter(({ status }) => status === 'completed')

/**
 * The tasks are narrowed to today's before plannedTasks sees them, so the rest of the calendar
 * isn't gone through again. Of the series with a date today, those days remain that this user
 * sees. What is due today comes last in the list.
 */
export function todayStatistics(lists: StatisticsLists, today: string) {
  const { scheduled, due } = plannedTasks({ ...lists, tasks: tasksOn(today, lists.tasks) }, today, today)
  const ofToday = [
    ...scheduled,
    ...seriesOn(today, lists.recurringTasks)
      .filter(template => visibleDaysOf(template, lists.isVisibleForUser)(today))
      .map(template => occurrencesOf(template)(today)),
    ...due,
  ]
  const doneToday = ofToday.filter(task => task.completed)

  // Unscheduled tasks count for the day of their completion stamp, whatever deadline they have.
  const wasDoneToday = (task: Task) => dateOfStamp(task.completedAt) === today
  const inboxDoneToday = doneInboxTasks(lists).filter(wasDoneToday)
  const projectDoneToday = doneProjectTasks(lists).filter(wasDoneToday)

  const goals = lists.goals.filter(lists.isVisibleForUser)
  const projects = lists.projects.filter(lists.isVisibleForUser)
  const completedToday = <Plan extends Goal | Project>(plans: Plan[]) =>
    completed(plans).filter(plan => dateOfStamp(plan.updatedAt) === today)

  return {
    actualTodayNonImportedTasks: ofToday,
    actualTodayCompletedTasks: doneToday,
    actualTodayCompletedMinutes: plannedMinutes(doneToday),
    actualTodayPlannedMinutes: plannedMinutes(ofToday),
    actualTodayFocusMinutes: focusMinutes(ofToday),
    inboxCompletedTodayCount: inboxDoneToday.length,
    inboxCompletedTodayMinutes: plannedMinutes(inboxDoneToday),
    projectTasksCompletedTodayCount: projectDoneToday.length,
    projectTasksCompletedTodayMinutes: plannedMinutes(projectDoneToday),
    todayCompletedGoals: completedToday(goals),
    todayCompletedProjects: completedToday(projects),
    todayDueGoals: goals.filter(goal => goal.status === 'active' && goal.targetDate === today),
  }
}

/**
 * The range ends today, so later plans don't count yet. Tasks done in the inbox have no such
 * limit: they count by being completed.
 */
export function allTimeStatistics(lists: StatisticsLists, today: string) {
  const { scheduled, due } = plannedTasks(lists, firstDate, today)
  // Series go in as their counted pasts instead of as one task per date.
  const allTime = planFigures([...scheduled, ...due], pastsOf(lists, today))
  const inboxDone = doneInboxTasks(lists)
  const projectDone = doneProjectTasks(lists)
  const goals = lists.goals.filter(lists.isVisibleForUser)
  const projects = lists.projects.filter(lists.isVisibleForUser)
  // Completed plans are among the created ones; archived ones are in neither number.
  const created = (plans: (Goal | Project)[]) => plans.filter(({ status }) => status !== 'archived').length

  return {
    allTimeScheduledCount: allTime.scheduled,
    allTimeCompletedCount: allTime.completed,
    totalScheduledMinutes: allTime.plannedMinutes,
    totalCompletedMinutes: allTime.spentMinutes,
    allTimeFocusMinutes: allTime.focusMinutes,
    allTimeInboxCompletedCount: inboxDone.length,
    allTimeInboxCompletedMinutes: plannedMinutes(inboxDone),
    allTimeUnscheduledProjectDoneCount: projectDone.length,
    allTimeUnscheduledProjectDoneMinutes: plannedMinutes(projectDone),
    allTimeGoalsCreated: created(goals),
    allTimeGoalsCompleted: completed(goals).length,
    allTimeProjectsCreated: created(projects),
    allTimeProjectsCompleted: completed(projects).length,
    consecutiveDayStreak: completionStreak(lists, today),
  }
}

/** Days in a row, back from today, on which something was done. */
export function completionStreak(
  { tasks, unscheduledTasks, recurringTasks, isVisibleForUser }: FigureLists,
  today: string,
) {
  // The first date that can count: for 2026-03-11 it is 2025-03-12, which with today makes 365
  // days.
  const oldest = addDays(today, 1 - longestStreak)
  // A set, because several things done on one day are still one day.
  const activeDates = new Set<string>()
  // Dates written as year, month and day sort as text, so comparing strings is enough. Missing
  // dates are skipped.
  const add = (date: string | null | undefined) => date && date >= oldest && activeDates.add(date)
  for (const task of tasks) if (task.completed && !task.imported && isVisibleForUser(task)) add(task.date)
  for (const template of recurringTasks) {
    // Visibility is asked per date, since a single day of a series may be someone else's.
    const isSeen = visibleDaysOf(template, isVisibleForUser)
    for (const date of template.completedDates ?? []) if (date >= oldest && isSeen(date)) add(date)
  }
  // For unscheduled tasks the day they were done counts, with or without a project.
  for (const task of unscheduledTasks) if (isVisibleForUser(task)) add(dateOfStamp(task.completedAt))
  let days = 0
  // Starts at today, so nothing done today gives 0. It ends at the latest at the day before
  // `oldest`, which can't be in the set.
  while (activeDates.has(addDays(today, -days))) days++
  return days
}

// Unfinished items

/** Inbox tasks may carry a date too: a hint for whoever schedules them. */
const dueDateOf = (task: Task) => task.deadline ?? task.date ?? ''

/**
 * Looks at the time of day alone and relies on `open` holding nothing after today. Without a
 * duration a task ends when it starts. One from 23:30 for 60 minutes ends at 1470, beyond the last
 * minute of a day, so it is missed only when the date has changed.
 */
const hasEnded = (task: Task, minute: number) =>
  Boolean(task.startTime) && !task.isAllDay && timeToMinutes(task.startTime) + (Number(task.duration) || 0) <= minute

/** Everything up to today that is not done, in the order of its dates. */
export function openTasks(lists: FigureLists, today: string): Task[] {
  const { scheduled, due } = plannedTasks(lists, firstDate, today)
  const isOpen = (task: Task) => !task.completed
  // A deadline that a task has brought from the inbox no longer says when it is to be done.
  const planned = scheduled.filter(isOpen).map(({ deadline, ...task }) => task)
  // Due tasks keep their deadline, which dueDateOf prefers to the date; the planned ones have lost
  // theirs above and fall back on their date.
  const own = [...planned, ...due.filter(isOpen)]
  // The sort works on a new array, so the remembered pasts keep their own order. On the same date,
  // tasks without a start time come first.
  return [...own, ...pastsOf(lists, today).flatMap(past => past.openTasks)].sort(
    (a, b) => compareText(dueDateOf(a), dueDateOf(b)) || compareText(a.startTime ?? '', b.startTime ?? ''),
  )
}

/**
 * Gives 0 for equal texts, so that the next criterion can decide.
 */
const compareText = (a: string, b: string) => (a < b ? -1 : Number(a > b))

/** The open tasks that can no longer be done in their time. */
export function missedTasks(open: Task[], today: string, minute: number) {
  // An earlier date is enough, whatever the hour; the time matters for today's tasks.
  const missed = open.filter(task => dueDateOf(task) < today || hasEnded(task, minute))
  return { todayIncompleteTasks: missed.filter(task => dueDateOf(task) === today), allTimeIncompleteTasks: missed }
}
