/*
 * Turns the planner's state into plain data for the widgets, one object per day.
 * `computeWidgetProjectedDays` calls `buildDayProjection` for each day ahead, which puts together
 * the tasks, frames, deadlines, goals, sky and dial of that date. The smaller exported functions
 * each make one of these parts and can be used alone. All of them take the planner as an argument
 * instead of reading contexts, and they build new lists rather than change the planner's.
 */
import type { TFunction } from 'i18next'
import { goalsDueOn, groupByFrames } from '../../classic'
import { type Goal, goalIdOf, type Project } from '../../goals'
import type { FrameInstance, FreeSlot } from '../../lib/busyTime'
import { addDays, dayAtNoon, toDateKey } from '../../lib/civilDate'
import type { DayWindow } from '../../lib/dayWindow'
import { formatDateForLocale } from '../../lib/localeText'
import type { RoutineCompletions } from '../../lib/routineItems'
import { frameColorHex } from '../../lib/taskColors'
import { buildDaySky, buildDialModel, type Habit, type Place, type TodayRoutine, withFreeSlots } from '../../routines'
import { isMainInboxTask, type OverdueItem, type Task, type VisibilityTest } from '../../tasks'
import type { AgendaItem, TomorrowPreview } from '../../views'
import { type ProjectNameOf, widgetItem, widgetTaskSummary } from './widgetItems'

/** What the widgets need of the planner, under the names of the contexts. */
export interface WidgetPlanner {
  t: TFunction
  language: string
  use24HourClock: boolean
  weekStartDay: number
  listEndOfDayTime: string | null
  liveActivityEnabled: boolean

  /**
   * Not yet filtered: `visibleLists` and `openDeadlinesOn` apply `isVisibleForUser` themselves.
   */
  tasks: Task[]
  unscheduledTasks: Task[]
  isVisibleForUser: VisibilityTest
  /**
   * Called here with `applyTagFilter` set to false throughout, so a tag filter doesn't thin out
   * what the widgets get.
   */
  getTasksForDate(date: string, applyTagFilter?: boolean): Task[]
  getOverdueTasks(): OverdueItem[]
  todayAgenda: AgendaItem[]
  zelvoAhead: TomorrowPreview

  getFrameInstancesForDate(date: string): FrameInstance[]
  computeAvailableSlots(frame: FrameInstance): FreeSlot[]
  getDayWindow(date: string): DayWindow | null

  goalsProjectsEnabled: boolean
  goals: Goal[]
  projects: Project[]
  habitsEnabled: boolean
  activeHabits: Habit[]
  getTodayHabitCount(id: string): number
  routinesEnabled: boolean
  routinesDate: string
  todayRoutines: TodayRoutine[]
  routineCompletions: RoutineCompletions
}

/**
 * Counted from tomorrow: on 10 June the days are the 11th, 12th and 13th.
 */
const projectedDays = 3

/** What the user sees of tasks and plans. No plans while goals and projects are off. */
export function visibleLists({ isVisibleForUser, ...planner }: WidgetPlanner) {
  // Serves goals and projects alike, so the switch for both is checked in one place.
  const plansOf = <Plan extends Goal | Project>(list: Plan[]) =>
    planner.goalsProjectsEnabled ? list.filter(isVisibleForUser) : []
  // A project's goal is looked up among all the goals, not just the visible ones. Otherwise a
  // hidden goal would look like a deleted one, and its project would appear as one without a goal.
  return {
    tasks: planner.tasks.filter(isVisibleForUser),
    unscheduledTasks: planner.unscheduledTasks.filter(isVisibleForUser),
    goals: plansOf(planner.goals),
    // One whose goal was deleted belongs to none, one whose goal the user doesn't see goes with it.
    projects: plansOf(planner.projects).map(project =>
      project.goalId && goalIdOf(project, planner.goals) === null ? { ...project, goalId: undefined } : project,
    ),
  }
}

/**
 * Builds the map once and returns a lookup, so make it once and use it for a whole list. A task
 * without a project gets the same fallback as one whose project is hidden, or as all tasks while
 * projects are off: the title of a hidden project doesn't get out.
 */
export const projectNames = ({ goalsProjectsEnabled, projects, isVisibleForUser }: WidgetPlanner): ProjectNameOf => {
  const seen = goalsProjectsEnabled ? projects.filter(isVisibleForUser) : []
  const names = new Map(seen.map(({ id, title }) => [id, title]))
  return task => names.get(task.projectId ?? '') ?? ''
}

/**
 * The date is compared as text, so it must be a key in the form that `deadline` has. Only
 * unscheduled tasks are looked at.
 */
export const openDeadlinesOn = (date: string, { unscheduledTasks, isVisibleForUser }: WidgetPlanner) =>
  unscheduledTasks.filter(
    task =>
      task.deadline === date && isMainInboxTask(task) && !task.completed && !task.isExample && isVisibleForUser(task),
  )

export const shortDate = (date: Date, language: string) =>
  formatDateForLocale(date, { weekday: 'short', month: 'short', day: 'numeric' }, language)

/** Timed tasks in the frames of their day. */
export function buildFrameSections(tasks: Task[], frames: FrameInstance[], planner: WidgetPlanner) {
  const projectNameOf = projectNames(planner)
  // The planner's own `computeAvailableSlots` is handed on, so the free minutes of a frame follow
  // the planner's rules.
  return groupByFrames(tasks, { frames, computeAvailableSlots: planner.computeAvailableSlots }).map(section => {
    const widgetTasks = section.tasks.map(task => widgetTaskSummary(task, projectNameOf))
    // An unframed section has no `frame`, so it must leave before the name, colour and times are
    // read.
    if (section.type === 'unframed') return { type: section.type, tasks: widgetTasks }
    const { label, color, start, end } = section.frame
    return {
      type: section.type,
      name: label,
      colorHex: frameColorHex(color),
      start,
      end,
      availableMinutes: section.totalAvail,
      tasks: widgetTasks,
    }
  })
}

/** The day dial of a date, without what only today has. */
export function dialInput(date: string, planner: WidgetPlanner) {
  // The dial needs the tasks of the day before as well, so two dates are fetched for one dial.
  const dayTasks = planner.getTasksForDate(date, false)
  const { todayRoutines: routines, routinesDate, routineCompletions, routinesEnabled } = planner
  // `routinesDate` is passed as `todayDate` too, so the two can't differ in here.
  const state = { routines, routinesDate, routineCompletions, routinesEnabled, todayDate: routinesDate }
  return {
    date,
    dayTasks,
    prevDayTasks: planner.getTasksForDate(addDays(date, -1), false),
    dayWindow: planner.getDayWindow(date),
    frames: withFreeSlots(planner.getFrameInstancesForDate(date), dayTasks, state),
  }
}

/**
 * The visible lists serve the goals alone; the tasks of the day come from `getTasksForDate`.
 * `place` may be null and is passed to the sky as it is.
 */
export function buildDayProjection(date: string, planner: WidgetPlanner, place: Place | null) {
  const projectNameOf = projectNames(planner)
  const { tasks, unscheduledTasks, goals, projects } = visibleLists(planner)
  const items = planner.getTasksForDate(date, false).filter(task => !task.isExample)
  // `filter` has made a new array, so sorting in place leaves the planner's order alone. Comparing
  // as text puts times in order as long as hours have two digits: '09:30' comes before '10:00'.
  const timed = items
    .filter(task => !task.isAllDay)
    .sort((a, b) => (a.startTime ?? '').localeCompare(b.startTime ?? ''))
  // The first open task with a start becomes `nextTask`, the rest follow. With 09:00 completed,
  // 11:00 and 15:00, the next is 11:00 and 15:00 is upcoming. With none left, `nextTask` is null
  // and the list is empty. The current time plays no part.
  const [nextTask = null, ...upcomingTasks] = timed
    .filter(task => !task.completed && task.startTime)
    .map(task => widgetTaskSummary(task, projectNameOf))
  // Completed tasks are missing from `allDay`, `nextTask` and `upcomingTasks`, but the sections
  // are built from `timed`, which still has them.
  return {
    date,
    dateLabel: shortDate(dayAtNoon(date), planner.language),
    allDay: items.filter(task => task.isAllDay && !task.completed).map(task => widgetItem(task, projectNameOf)),
    deadlines: openDeadlinesOn(date, planner).map(task => widgetItem(task, projectNameOf)),
    sections: buildFrameSections(timed, planner.getFrameInstancesForDate(date), planner),
    goals: goalsDueOn(date, { goals, projects, tasks: [...tasks, ...unscheduledTasks] }),
    nextTask,
    upcomingTasks,
    sky: buildDaySky(date, place),
    dial: buildDialModel(dialInput(date, planner)),
  }
}

/** The days after today. */
export const computeWidgetProjectedDays = (now: Date, planner: WidgetPlanner, place: Place | null) =>
  Array.from({ length: projectedDays }, (_, day) =>
    buildDayProjection(addDays(toDateKey(now), day + 1), planner, place),
  )
