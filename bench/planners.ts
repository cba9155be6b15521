import { addDays } from '../src/lib/civilDate'
import type { DailyNotes, Task, TaskLists } from '../src/tasks'
import { expandRecurrence } from '../src/tasks/recurrence'
import { seededChance, times } from './chance'
import {
  dayBetween,
  firstDay,
  inboxTask,
  prose,
  ruleOf,
  scheduledTask,
  series,
  stampOn,
  titleOf,
  today,
} from './records'

// Both planners have the same tasks in the days around today, and the same hours taken today and tomorrow: the new one
// has tasks there in place of the older series. Other days of ten years are fuller by these, and a few tasks are overdue.

export interface Planner extends TaskLists {
  dailyNotes: DailyNotes
  goals: object[]
  projects: object[]
  habitLogs: object
  /** What was really done; with any, that is switched on. */
  dos?: object[]
  /** What else the store holds, by key. */
  settings?: Record<string, unknown>
}

const daysAgo = (days: number) => addDays(today, -days)
const habitIds = ['reading', 'water', 'sleep', 'walk']

const habits = habitIds.map(id => ({
  id,
  name: id,
  icon: 'Droplets',
  color: 'green',
  type: 'doMore',
  target: 1,
  createdAt: stampOn(firstDay),
}))

function diary(days: number) {
  const chance = seededChance(3)
  const byDay = <T>(make: (date: string) => T) =>
    Object.fromEntries(times(days, day => [daysAgo(day + 1), make(daysAgo(day + 1))]))
  return {
    dailyNotes: byDay(date => ({ text: prose(chance, 20, 120), lastModified: stampOn(date) })),
    habitLogs: byDay(() => Object.fromEntries(habitIds.map(id => [id, Number(chance.percent(80))]))),
  }
}

/** The task that is ticked, moved and carried. */
export const handled = { id: 'handled', title: 'Water the plants', startTime: '11:00', duration: 60 }

const inPlaceOfSeries = 10

const olderSeriesCount = 57

function presentDays(): Planner {
  const chance = seededChance(1)
  return {
    tasks: [
      { ...scheduledTask(chance, today), ...handled },
      ...times(49 - inPlaceOfSeries, index => scheduledTask(chance, addDays(today, (index % 14) - 3))),
      ...times(inPlaceOfSeries, index => scheduledTask(chance, addDays(today, index % 2))),
    ],
    unscheduledTasks: times(10, () => inboxTask(chance, daysAgo(2))),
    recurringTasks: times(3, index => series(chance, ruleOf(chance, index, daysAgo(3)))),
    recycleBin: [],
    goals: [],
    projects: [],
    ...diary(3),
  }
}

export function tenYears(): Planner {
  const chance = seededChance(2)
  const present = presentDays()
  const pastDay = () => dayBetween(chance, firstDay, daysAgo(4))
  const plan = (id: string, index: number) => {
    const targetDate = addDays(today, 200 - 95 * index)
    const stamp = stampOn(addDays(targetDate, -210))
    const status = targetDate < today ? 'completed' : 'active'
    return { id, title: titleOf(chance), targetDate, status, createdAt: stamp, updatedAt: stamp }
  }
  const inProject = (task: Task) => (chance.percent(25) ? { ...task, projectId: `p${chance.between(0, 39)}` } : task)
  // One was begun every two months, and every second one has ended.
  const olderSeries = (index: number) => {
    const rule = ruleOf(chance, index, addDays(firstDay, 60 * index))
    const hasEnded = (index + Math.floor(index / 10)) % 2 === 1
    return series(chance, hasEnded ? { ...rule, endDate: dayBetween(chance, rule.startDate, daysAgo(30)) } : rule)
  }
  const deleted = (date: string) => ({
    ...scheduledTask(chance, date),
    _deletedFrom: 'calendar' as const,
    deletedAt: stampOn(date),
  })
  const pastTasks = times(4950 + inPlaceOfSeries, pastDay)
    .sort()
    .map(date => inProject(scheduledTask(chance, date)))
  return {
    tasks: [...pastTasks, ...present.tasks.slice(0, -inPlaceOfSeries)],
    unscheduledTasks: [...times(490, () => inboxTask(chance, pastDay())), ...present.unscheduledTasks],
    recurringTasks: [...times(olderSeriesCount, olderSeries), ...present.recurringTasks],
    recycleBin: times(300, () => deleted(pastDay())),
    goals: times(40, index => plan(`g${index}`, index)),
    projects: times(40, index => ({ ...plan(`p${index}`, index), goalId: `g${index}` })),
    dailyNotes: diary(730).dailyNotes,
    habitLogs: diary(3650).habitLogs,
  }
}

/** A task that is moved passes the same neighbours as in ten years: that costs the same, whatever lies behind. */
export function newPlanner(): Planner {
  const present = presentDays()
  const olderSeries = tenYears().recurringTasks.slice(0, olderSeriesCount)
  const hours = times(3, day => addDays(today, day)).flatMap(date =>
    olderSeries
      .filter(series => expandRecurrence(series, date, date).length > 0)
      .map(({ startTime = '', duration = 0 }) => ({ date, startTime, duration })),
  )
  const standIns = present.tasks
    .slice(-inPlaceOfSeries)
    .map((task, index) => ({ ...task, ...hours[index], originalPlan: hours[index] }))
  return { ...present, tasks: [...present.tasks.slice(0, -inPlaceOfSeries), ...standIns] }
}

/** Somebody came back after a long time. */
export function neglected(): Planner {
  const chance = seededChance(5)
  const planner = newPlanner()
  const leftOpen = times(1500, index => ({ ...scheduledTask(chance, daysAgo(4 + (index % 300))), completed: false }))
  return { ...planner, tasks: [...leftOpen, ...planner.tasks] }
}

/** A Sunday, with which a week begins that has no tasks in either planner. */
export const freeWeek = '2026-03-29'

export function tasksOfFullWeek(count: number): Task[] {
  const chance = seededChance(4)
  return times(count, index => ({ ...scheduledTask(chance, addDays(freeWeek, index % 7)), id: `week-${index}` }))
}

/** The local store of a guest with this planner. */
export function storedTexts(planner: Planner): Record<string, string> {
  const values = {
    'hush-planner-local-guest': true,
    'hush-profile': { nickname: '小满', handle: 'xiaoman', avatar: '', quote: '', interests: [], onboarded: true },
    'dar-adarave-tasks': planner.tasks,
    'dar-adarave-unscheduled': planner.unscheduledTasks,
    'dar-adarave-recurring-tasks': planner.recurringTasks,
    'dar-adarave-recycle-bin': planner.recycleBin,
    'dar-adarave-daily-notes': planner.dailyNotes,
    'dar-adarave-goals-projects-enabled': true,
    'dar-adarave-goals': planner.goals,
    'dar-adarave-projects': planner.projects,
    'dar-adarave-habits-enabled': true,
    'dar-adarave-habits': habits,
    'dar-adarave-habit-logs': planner.habitLogs,
    'dar-adarave-mobile-default-view': 'list',
    'dar-adarave-ruza-enabled': planner.dos !== undefined,
    ...planner.settings,
  }
  return Object.fromEntries(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)]))
}
