/*
 * Turns the planner's tasks, routines and deadlines into a compact grid of days, each with time
 * bars, colours and a short agenda. `buildMonthWindow` walks the dates in order and hands each day
 * the items of the day before, since a bar may run past midnight. `buildMonthWindowDay` then
 * leaves out example tasks and closed deadlines and makes the parts of one day. Times are minutes
 * from midnight, and a bar stays within its own day.
 */
import { noonOfDay, timeToMinutes, toDateKey, weekGridDates } from '../../lib/civilDate'
import type { RoutineItem } from '../../lib/routineItems'
import { taskColorHex } from '../../lib/taskColors'
import { shortLabel } from '../../lib/titleText'
import { timedItems } from '../../routines'
import type { Task } from '../../tasks'

// Seven weeks for the phone's calendar widget. The keys have one letter, and what says nothing is left out: the whole
// has to stay small.

const dayLength = 1440
/**
 * The cut comes after sorting, so all-day tasks and deadlines take their places before anything
 * with a time.
 */
const shownEntries = 12
const routineColor = '#5eead4'

/** Start, length and colour of a band of time. */
interface TimeBar {
  /**
   * Minutes from midnight; `s + d` does not pass 1440, as `timeBars` cuts what is longer.
   */
  s: number
  d: number
  c: string
}

interface AgendaEntry {
  /** Title and colour. */
  t: string
  c: string
  /** All-day task, deadline or routine; a timed task has none. */
  k?: 'a' | 'l' | 'r'
  s?: number
  d?: number
  /** Done. */
  x?: 1
}

interface MonthWindowDay {
  date: string
  bars: TimeBar[]
  allDay: string[]
  deadlines: string[]
  agenda: AgendaEntry[]
  /** Entries that are not among the agenda. */
  agendaMore: number
}

export interface MonthWindow {
  from: string
  weekStart: number
  days: MonthWindowDay[]
}

interface DayItems {
  tasks: Task[]
  routines: RoutineItem[]
}

const isReal = (task: Task) => !task.isExample
const colorOf = (task: Task) => taskColorHex(task.color, task.nativeCalendarColor)

/**
 * An `end` may lie beyond 1440 here; `timeBars` splits it between two days. Example tasks are
 * filtered at this point because the bars get the unfiltered day.
 */
const collectTimedIntervals = ({ tasks, routines }: DayItems) => [
  ...timedItems(tasks.filter(isReal)).map(({ item, start, end }) => ({ start, end, c: colorOf(item) })),
  ...timedItems(routines).map(({ start, end }) => ({ start, end, c: routineColor })),
]

/**
 * Earlier starts come first, and of two that start together the longer one. A missing start or
 * length counts as 0.
 */
const longestFirst = (a: { s?: number; d?: number }, b: { s?: number; d?: number }) =>
  (a.s ?? 0) - (b.s ?? 0) || (b.d ?? 0) - (a.d ?? 0)

function timeBars(day: DayItems, previousDay: DayItems): TimeBar[] {
  // What began yesterday and ends at minute 1500 gives a bar from 0 with a length of 60. The cap
  // keeps something that lasts for days within one day; it reaches no further than the day after
  // its start.
  const lastNight = collectTimedIntervals(previousDay)
    .filter(({ end }) => end > dayLength)
    .map(({ end, c }) => ({ s: 0, d: Math.min(end - dayLength, dayLength), c }))
  const own = collectTimedIntervals(day).map(({ start, end, c }) => ({
    s: start,
    d: Math.min(end, dayLength) - start,
    c,
  }))
  return [...lastNight, ...own].sort(longestFirst)
}

/**
 * Expects tasks without examples and deadlines that are still open, for it filters neither.
 * All-day tasks keep the order given, deadlines follow, and just the timed entries are sorted.
 */
function agendaEntries({ tasks, routines }: DayItems, deadlines: Task[]): AgendaEntry[] {
  const entry = (task: Task): AgendaEntry => ({ t: shortLabel(task.title), c: colorOf(task) })
  const span = (item: { startTime?: string | null; duration?: number | null }) => ({
    s: timeToMinutes(item.startTime),
    d: item.duration ?? 0,
  })
  // Spreading `false` or `undefined` adds nothing, so an entry that is not done has no `x` key in
  // the JSON.
  const done = (item: { completed?: boolean }) => item.completed && { x: 1 as const }
  const timed: AgendaEntry[] = [
    ...tasks
      .filter(task => !task.isAllDay && task.startTime)
      .map(task => ({ ...entry(task), ...span(task), ...done(task) })),
    ...routines
      .filter(routine => routine.startTime)
      .map(routine => ({
        t: shortLabel(routine.name),
        c: routineColor,
        k: 'r' as const,
        ...span(routine),
        ...done(routine),
      })),
  ]
  return [
    ...tasks.filter(task => task.isAllDay).map(task => ({ ...entry(task), k: 'a' as const, ...done(task) })),
    ...deadlines.map(task => ({ ...entry(task), k: 'l' as const })),
    ...timed.sort(longestFirst),
  ]
}

export function buildMonthWindowDay(
  date: string,
  { deadlines, ...day }: DayItems & { deadlines: Task[] },
  previousDay: DayItems,
): MonthWindowDay {
  const tasks = day.tasks.filter(isReal)
  // One list feeds both the deadline colours and the agenda, so the two agree.
  const open = deadlines.filter(task => isReal(task) && !task.completed)
  const entries = agendaEntries({ ...day, tasks }, open)
  return {
    date,
    bars: timeBars(day, previousDay),
    allDay: tasks.filter(task => task.isAllDay && !task.completed).map(colorOf),
    deadlines: open.map(colorOf),
    agenda: entries.slice(0, shownEntries),
    agendaMore: Math.max(0, entries.length - shownEntries),
  }
}

interface MonthWindowInput {
  today: Date
  weekStartDay: number
  tasksForDate(date: string): Task[]
  deadlinesForDate(date: string): Task[]
  routinesForDate(date: string): RoutineItem[]
}

export function buildMonthWindow({ today, weekStartDay, ...lists }: MonthWindowInput): MonthWindow {
  const dates = weekGridDates(today, weekStartDay)
  const itemsOf = (date: string) => ({ tasks: lists.tasksForDate(date), routines: lists.routinesForDate(date) })
  // The day before the grid is not shown, but its late items may reach into the first day.
  let previousDay = itemsOf(toDateKey(noonOfDay(dates[0] ?? today, -1)))
  const days = dates.map(toDateKey).map(date => {
    const items = itemsOf(date)
    const day = buildMonthWindowDay(date, { ...items, deadlines: lists.deadlinesForDate(date) }, previousDay)
    // Handing the items on saves a second lookup, and is right just because the dates follow one
    // another.
    previousDay = items
    return day
  })
  return { from: days[0]?.date ?? '', weekStart: weekStartDay, days }
}
