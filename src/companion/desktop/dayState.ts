/*
 * Turns the planner's lists into the plain values that the desktop shell draws: one builder gives
 * the whole day with a badge count, a smaller one just the task in progress. Tasks and focus
 * sessions are first brought to one item shape, so that sorting, the running check and the counts
 * treat both alike. Every time comparison hangs on the `now` that is handed in, and nothing is
 * kept between calls. Hidden plans and tasks are filtered out before items are shaped, since the
 * shape no longer carries what the visibility test may need.
 */
import { countTasks, habitState, percent, tasksByPlan } from '../../classic'
import { type Goal, goalProgress, type Project, projectProgress } from '../../goals'
import { addDays, daysUntil, minuteOfDay, timeToMinutes, toDateKey } from '../../lib/civilDate'
import type { RoutineCompletions } from '../../lib/routineItems'
import { taskColorHex } from '../../lib/taskColors'
import { displayTitle, titleWikiLinks } from '../../lib/titleText'
import {
  dueHyperZelvoSessions,
  type Habit,
  isHyperZelvoSessionReachable,
  sessionConfigOf,
  sessionItem,
  type TodayRoutine,
} from '../../routines'
import { isImportedEvent, type Task, type TaskId, tasksOn, type VisibilityTest } from '../../tasks'
import type { AgendaItem } from '../../views'

// The day as the main window tells it to the desktop shell, whose menu bar and widgets draw it.

export interface DayStateInput {
  now: Date
  todayAgenda: AgendaItem[]
  tasks: Task[]
  unscheduledTasks: Task[]
  expandedRecurringTasks: Task[]
  isVisibleForUser: VisibilityTest
  use24HourClock: boolean
  habitsEnabled: boolean
  activeHabits: Habit[]
  getTodayHabitCount(id: string): number
  todayRoutines: TodayRoutine[]
  routineCompletions: RoutineCompletions
  goalsProjectsEnabled: boolean
  goals: Goal[]
  projects: Project[]
}

// Items

interface DayStateItem {
  /**
   * For a focus session this is the value that goes out as `projectId` in the hz list.
   */
  id: TaskId
  title: string
  startTime: string | null
  /**
   * In minutes, since it is added to a minute of the day; 0 when the task has none.
   */
  duration: number
  colorHex: string
  tags: unknown
  completed: boolean
  isAllDay: boolean
  isHZSession: boolean
  imported: boolean
  isTaskCalendar: boolean
}

/**
 * An empty start time becomes null and a missing duration 0. A timed task without a duration is
 * therefore never in progress: its end equals its start.
 */
const taskState = (task: Task): DayStateItem => ({
  id: task.id,
  title: displayTitle(task.title),
  startTime: task.startTime || null,
  duration: task.duration ?? 0,
  colorHex: taskColorHex(task.color, task.nativeCalendarColor),
  tags: task.tags ?? [],
  completed: task.completed ?? false,
  isAllDay: task.isAllDay ?? false,
  isHZSession: false,
  imported: task.imported ?? false,
  isTaskCalendar: task.isTaskCalendar ?? false,
})

/** Today's focus sessions that have a time and are not over. */
function todaySessions({ now, goalsProjectsEnabled, projects, isVisibleForUser }: DayStateInput) {
  if (!goalsProjectsEnabled) return []
  // An empty array drops the session from the result, so filtering and reshaping take one pass.
  return dueHyperZelvoSessions(projects.filter(isVisibleForUser), now, isVisibleForUser).flatMap(session => {
    // `isOverdue` and `date` are taken out here so that the spread below does not carry them into
    // the item. The date travels beside it, for the hz list.
    const { isOverdue, date, ...item } = sessionItem(session)
    if (isOverdue || !item.startTime) return []
    // A project without a session config is judged as if its sessions were enabled.
    const reachable = isHyperZelvoSessionReachable(session, sessionConfigOf(session.project) ?? { enabled: true }, now)
    const state: DayStateItem = {
      ...item,
      title: displayTitle(item.title),
      tags: [],
      completed: false,
      isAllDay: false,
      isHZSession: true,
      imported: false,
      isTaskCalendar: false,
    }
    return { state, reachable, date }
  })
}

/**
 * Callers in this file first drop items without a start time, so null does not get this far.
 */
const startOf = (item: DayStateItem) => timeToMinutes(item.startTime)
/**
 * The end is not wrapped at midnight: 23:30 with 60 minutes ends at 1470, which keeps it later
 * than its start.
 */
const endOf = (item: DayStateItem) => startOf(item) + item.duration
const byStart = (a: DayStateItem, b: DayStateItem) => startOf(a) - startOf(b)

/**
 * The end is exclusive: an item from 540 with 30 minutes runs at 569 but not at 570, so of two
 * back-to-back items just one runs.
 */
const isRunningAt = (minute: number) => (item: DayStateItem) => startOf(item) <= minute && minute < endOf(item)

/** The open timed items of today's agenda. */
const openAgendaItems = (todayAgenda: AgendaItem[]) =>
  todayAgenda.filter(item => item._agendaType === 'scheduled' && !item.completed && item.startTime)

/** What the shell shows as the task in progress. */
export function findCurrentTask(input: DayStateInput) {
  const isRunning = isRunningAt(minuteOfDay(input.now))
  const task = openAgendaItems(input.todayAgenda).find(item => isRunning(taskState(item)))
  // A task of the agenda wins over a focus session that runs at the same minute; sessions are
  // worked out only when no task is found.
  const current = task ? taskState(task) : todaySessions(input).find(({ state }) => isRunning(state))?.state
  if (!current) return null
  const { id, title, startTime, duration, colorHex } = current
  // The note is the first wiki link in the task's own title, before `displayTitle` has reshaped
  // it. A session has no task behind it, so its note is null.
  return { id, title, note: titleWikiLinks(task?.title ?? '')[0] ?? null, startTime, duration, colorHex }
}

/** A day's all-day items, and its timed ones by their start. */
function itemsOfDay({ tasks, expandedRecurringTasks, isVisibleForUser }: DayStateInput, date: string) {
  // The expanded recurring tasks are added whole, whatever their day, so the date filter is what
  // keeps other days out. It has to come before `taskState`, which drops the date.
  const items = [...tasksOn(date, tasks), ...expandedRecurringTasks]
    .filter(item => item.date === date && isVisibleForUser(item))
    .map(taskState)
  // An item that is neither all-day nor has a start time lands in neither list, and so in none of
  // the totals.
  return {
    allDay: items.filter(item => item.isAllDay),
    timed: items.filter(item => !item.isAllDay && item.startTime).sort(byStart),
  }
}

// Goals and projects

function plans({ now, goals, projects, tasks, unscheduledTasks, isVisibleForUser }: DayStateInput) {
  const today = toDateKey(now)
  // Unscheduled tasks count towards a plan's progress just as scheduled ones do; hidden tasks do
  // not.
  const { ofGoal, ofProject } = tasksByPlan({
    projects: projects.filter(isVisibleForUser),
    tasks: [...tasks, ...unscheduledTasks].filter(isVisibleForUser),
  })
  const active = <Plan extends Goal | Project>(list: Plan[]) =>
    list.filter(plan => plan.status === 'active' && isVisibleForUser(plan))
  // Projects that show a goal come before those without one, and within each group the least
  // advanced comes first: 20 percent stands before 70.
  return {
    goals: active(goals).map(goal => ({
      id: goal.id,
      title: goal.title,
      progress: percent(goalProgress(goal.id, projects, ofGoal(goal))),
      colorHex: taskColorHex(goal.color),
      daysLeft: daysUntil(goal.targetDate, today),
    })),
    projects: active(projects)
      .map(project => {
        // A goal the user may not see yields neither title nor days left, and its project then
        // sorts as one without a goal.
        const goal = goals.find(other => other.id === project.goalId && isVisibleForUser(other))
        const { completedTasks, totalTasks } = countTasks(ofProject(project))
        return {
          id: project.id,
          title: project.title,
          progress: percent(projectProgress(project.id, ofProject(project)) ?? 0),
          colorHex: taskColorHex(project.color),
          goalTitle: goal?.title ?? null,
          goalDaysLeft: daysUntil(goal?.targetDate, today),
          tasksDone: completedTasks,
          tasksTotal: totalTasks,
        }
      })
      .sort((a, b) => Number(a.goalTitle === null) - Number(b.goalTitle === null) || a.progress - b.progress),
  }
}

// The whole state

const habitEntry = (habit: Habit, count: number) => ({
  ...habitState(habit, count),
  unit: habit.unit ?? '',
  complete: habit.type !== 'limit' && habit.target > 0 && count >= habit.target,
})

/**
 * Limits the hz list alone; the day's items and totals take in all of today's sessions.
 */
const shownSessions = 4

/** All but what a running timer changes each second. */
export function buildDayStateSnapshot(input: DayStateInput) {
  const { now, habitsEnabled, activeHabits, getTodayHabitCount, todayRoutines, routineCompletions } = input
  const minute = minuteOfDay(now)
  const date = toDateKey(now)
  const sessions = todaySessions(input)
  const sessionStates = sessions.map(({ state }) => state)

  // Holds open items only and picks the current and the next task, whereas `timed` below keeps
  // completed ones too, for the list and the totals.
  const upcoming = [...openAgendaItems(input.todayAgenda).map(taskState), ...sessionStates].sort(byStart)
  const today = itemsOfDay(input, date)
  const timed = [...today.timed, ...sessionStates].sort(byStart)
  // An imported event counts as done once its end is reached: one from 600 with 30 minutes does so
  // from minute 630.
  const isDone = (item: DayStateItem) =>
    item.completed || (isImportedEvent(item) && !item.isAllDay && endOf(item) <= minute)
  const tomorrow = itemsOfDay(input, addDays(date, 1))
  const tomorrowTasks = [...tomorrow.allDay, ...tomorrow.timed]
  // The earliest timed routine still to be completed, even if its start has passed. With none left
  // the destructuring gives undefined, which goes out as null.
  const [nextRoutine] = todayRoutines
    .filter(routine => routine.startTime && !routine.isAllDay && !routineCompletions[routine.id])
    .sort((a, b) => timeToMinutes(a.startTime) - timeToMinutes(b.startTime))

  // The next task must start after the present minute, so one that starts right now can be the
  // current task but not the next.
  const payload = {
    v: 1,
    type: 'day:state',
    currentTask: upcoming.find(isRunningAt(minute)) ?? null,
    nextTask: upcoming.find(item => startOf(item) > minute) ?? null,
    scheduledTasks: [...today.allDay, ...timed],
    today: {
      total: today.allDay.length + timed.length,
      completed: [...today.allDay.filter(item => item.completed), ...timed.filter(isDone)].length,
      date,
    },
    tomorrow: { total: tomorrowTasks.length, tasks: tomorrowTasks },
    habits: habitsEnabled ? activeHabits.map(habit => habitEntry(habit, getTodayHabitCount(habit.id))) : [],
    nextRoutine: nextRoutine
      ? { id: nextRoutine.id, name: nextRoutine.name, startTime: nextRoutine.startTime, completed: false }
      : null,
    use24Hour: input.use24HourClock,
    ...(input.goalsProjectsEnabled ? plans(input) : { goals: [], projects: [] }),
    hz: {
      scheduled: sessions.slice(0, shownSessions).map(({ state, reachable, date }) => ({
        projectId: state.id,
        title: state.title,
        colorHex: state.colorHex,
        startTime: state.startTime,
        reachable,
        date,
      })),
    },
  }
  // All-day items never enter the badge, as `timed` does not hold them.
  return { payload, badgeCount: timed.filter(item => !item.completed && !isImportedEvent(item)).length }
}
