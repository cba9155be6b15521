/*
 * Derives what the planner's views show from the task lists, the selected date and the clock. The
 * dates in view set a range, recurring tasks are expanded over that range, and the record by date
 * joins them with the scheduled tasks. Today's agenda, marker and running task come from a
 * separate expansion, so moving to other dates leaves them alone. Nearly all of it is memoized by
 * date or by minute, so the dependency lists decide how often the work is done and must name what
 * each result reads.
 */
import { useCallback, useMemo } from 'react'
import { useCommands, useSharedState } from '../../core'
import type { Project } from '../../goals'
import {
  addDays,
  computeVisibleDateRange,
  dayAtNoon,
  getMonthDays,
  minuteOfDay,
  noonOfDay,
  toDateKey,
  weekDates,
} from '../../lib/civilDate'
import { lazily } from '../../lib/lazily'
import { indexBy } from '../../lib/longLists'
import { openSessionItems } from '../../routines'
import {
  collectOverdueItems,
  type DailyNotes,
  deadlineTasksForDate,
  expandRecurringForRange,
  hasNoteText,
  inProjectTest,
  type Task,
  type TaskLists,
  tasksOn,
  type VisibilityTest,
  weekdayNames,
} from '../../tasks'
import { findRunningTask } from '../header/runningTask'
import { buildTodayAgenda, computeTomorrowPreview, findNowMarker } from './agenda'
import { dayViewColumns, findDateMarkers, groupTasksByDate, hasTasksOnDate } from './dayLists'

/**
 * One shared list for days without items, so that such a day does not yield a new array on each
 * read. It must not be changed in place.
 */
const nothing: Task[] = []

/** What began earlier is over by now. */
const longestDays = 7

/** "sunday" to "saturday", as the routines' buckets are called. */
const getDayName = (date: Date) => weekdayNames[date.getDay()]?.toLowerCase() ?? ''

interface TaskViewsInput extends Pick<TaskLists, 'tasks' | 'unscheduledTasks' | 'recurringTasks'> {
  dailyNotes: DailyNotes
  goalsProjectsEnabled: boolean
  projects: Project[]
  isVisibleForUser: VisibilityTest
  filterByTags(items: Task[]): Task[]
  language: string
  currentTime: Date
  selectedDate: Date
  visibleDays: number
  effectiveViewMode: string
  schedDaysShown: number
  monthViewRange: { from: string; to: string } | null
  weekStartDay: number
  weekViewMode: string
  dayViewMode: string
}

/** What the views show of the tasks, by date and by the clock. */
export function useTaskViews(input: TaskViewsInput) {
  const { tasks, unscheduledTasks, recurringTasks, isVisibleForUser, filterByTags, language, currentTime } = input
  const { selectedDate, visibleDays, effectiveViewMode, schedDaysShown, monthViewRange } = input
  const { dailyNotes, weekStartDay, weekViewMode, dayViewMode, goalsProjectsEnabled, projects } = input
  const [viewedMonth, setViewedMonth] = useSharedState(() => new Date())
  // The clock ticks all day: most of what follows changes only with its date, the rest with its minute.
  const today = toDateKey(currentTime)
  const minute = minuteOfDay(currentTime)
  // Keeps the first time seen in a minute, so results that depend on it are not redone at each
  // tick. The date is needed next to the minute: 10:00 today and 10:00 tomorrow are the same
  // minute of the day.
  const now = useMemo(() => currentTime, [today, minute])

  const visibleDates = useMemo(
    () => Array.from({ length: visibleDays }, (_, day) => noonOfDay(selectedDate, day)),
    [selectedDate, visibleDays],
  )
  const weekViewDates = useMemo(
    () => weekDates({ viewMode: effectiveViewMode, selectedDate, weekViewMode, weekStartDay, today: dayAtNoon(today) }),
    [effectiveViewMode, selectedDate, weekViewMode, weekStartDay, today],
  )
  // Taken apart into two strings, which later hooks compare by value: a new range with the same
  // ends causes no new expansion.
  const { rangeStart, rangeEnd } = useMemo(
    () =>
      computeVisibleDateRange({
        visibleDates,
        weekViewDates,
        monthViewRange,
        selectedDate,
        schedDaysShown,
        today: dayAtNoon(today),
        weekStartDay,
      }),
    [visibleDates, weekViewDates, monthViewRange, selectedDate, schedDaysShown, today, weekStartDay],
  )
  const expandedRecurringTasks = useMemo(
    () => expandRecurringForRange(recurringTasks, { rangeStart, rangeEnd, today }),
    [recurringTasks, rangeStart, rangeEnd, today],
  )

  // Occurrences within the range come from the expansion already made. With a range of 1 to 30
  // June, reading 15 August expands the series for that one day instead. The record keeps a day
  // once it is read, so whatever a day is made of has to be among the dependencies for a fresh
  // record to replace it.
  const tasksByDate = useMemo(() => {
    const occurrences = indexBy(expandedRecurringTasks, item => item.date)
    const occurrencesOn = (date: string) =>
      date < rangeStart || date > rangeEnd
        ? // A column that waits for its turn may be far from the days that come.
          expandRecurringForRange(recurringTasks, { rangeStart: date, rangeEnd: date, today })
        : (occurrences.get(date) ?? nothing)
    return groupTasksByDate(tasks, occurrencesOn, isVisibleForUser)
  }, [tasks, recurringTasks, expandedRecurringTasks, rangeStart, rangeEnd, today, isVisibleForUser])
  const getTasksForDate = useCallback(
    (date: string, applyTagFilter = true): Task[] => {
      // A day without items reads as undefined from the record. Passing false for applyTagFilter
      // gives the day's items whatever tags are chosen.
      const items = tasksByDate[date] ?? nothing
      return applyTagFilter ? filterByTags(items) : items
    },
    [tasksByDate, filterByTags],
  )
  const getDeadlineTasksForDate = useCallback(
    (date: string) => deadlineTasksForDate(date, unscheduledTasks, isVisibleForUser, today),
    [unscheduledTasks, isVisibleForUser, today],
  )

  // This object is new on each render, so hooks depend on its values instead. Their number and
  // order stay fixed as long as the keys are written out here, and a key added here becomes a
  // dependency by itself.
  const lists = { tasks, unscheduledTasks, recurringTasks, expandedRecurringTasks, isVisibleForUser }
  const listParts = Object.values(lists)
  // Apart from those of the views, so that today's lists stay as they are when another date is shown.
  const todayOccurrences = useMemo(
    () => expandRecurringForRange(recurringTasks, { rangeStart: addDays(today, -longestDays), rangeEnd: today, today }),
    [recurringTasks, today],
  )
  // Today comes first, then the seven days before it: for 10 June that is 10 June back to 3 June.
  // Earlier days are needed for what runs past midnight.
  const todayTasks = useMemo(
    () => Array.from({ length: longestDays + 1 }, (_, day) => tasksOn(addDays(today, -day), tasks)).flat(),
    [tasks, today],
  )
  // Replaces the expansion of the views with today's own and adds the minute's clock, so what
  // depends on these values is renewed at least once a minute.
  const todayLists = { ...lists, expandedRecurringTasks: todayOccurrences, now }
  const todayParts = Object.values(todayLists)
  // The narrowed tasks need no entry of their own in the dependencies: they follow from the full
  // list and the date, and both the list and the clock are in there.
  const todayAgenda = useMemo(() => buildTodayAgenda({ ...todayLists, tasks: todayTasks }), todayParts)
  // With goals and projects switched off there are no sessions. The function is new on each
  // render, so the memos that call it list what it reads rather than the function.
  const openSessionsOn = (date: string) =>
    goalsProjectsEnabled ? openSessionItems(projects.filter(isVisibleForUser), date, now, isVisibleForUser) : []
  const agendaNowMarker = useMemo(() => {
    const isInProject = inProjectTest(goalsProjectsEnabled ? projects : [])
    const openSessions = openSessionsOn(today)
    return findNowMarker(todayAgenda, { unscheduledTasks, isVisibleForUser, isInProject, openSessions, now })
  }, [todayAgenda, unscheduledTasks, isVisibleForUser, goalsProjectsEnabled, projects, now])
  const runningTask = useMemo(() => {
    const items = [...todayTasks, ...todayOccurrences].filter(isVisibleForUser)
    // What is planned for today comes before what still lasts.
    return findRunningTask(
      items.toSorted((a, b) => (b.date ?? '').localeCompare(a.date ?? '')),
      now,
    )
  }, [todayTasks, todayOccurrences, isVisibleForUser, now])
  const zelvoAhead = useMemo(() => {
    const openSessions = openSessionsOn(addDays(today, 1))
    // The preview takes just the date from its clock, so today's noon serves as well as the exact
    // time and does not change with the minute.
    return computeTomorrowPreview({ ...lists, openSessions, now: dayAtNoon(today) }, language)
  }, [tasks, unscheduledTasks, recurringTasks, isVisibleForUser, goalsProjectsEnabled, projects, today, language])
  // This gets the full task list, not the one cut to the last days, since a task may have been
  // overdue for longer than a week. Callers receive a function and have to call it.
  const getOverdueTasks = useMemo(() => lazily(() => collectOverdueItems(todayLists)), todayParts)

  // Only an open month asks for them.
  const dateIndicatorData = useMemo(
    () => lazily(() => findDateMarkers({ ...lists, viewedMonth })),
    [...listParts, viewedMonth],
  )
  // Own tasks, recurring ones and deadlines share one mark, while calendar items and notes have
  // their own.
  const getDateIndicators = useCallback(
    (date: string) => ({
      hasNote: hasNoteText(dailyNotes[date]),
      hasImported: dateIndicatorData().importedDates.has(date),
      hasAppTask:
        dateIndicatorData().appTaskDates.has(date) ||
        dateIndicatorData().recurringDates.has(date) ||
        dateIndicatorData().deadlineDates.has(date),
    }),
    [dailyNotes, dateIndicatorData],
  )

  // Going to the first of the month matters: from 31 January, one month on with the day kept would
  // be 31 February, which Date turns into a day in March. A month past December or before January
  // moves the year along.
  const commands = useCommands({
    changeViewedMonth: (months: number) =>
      setViewedMonth(month => new Date(month.getFullYear(), month.getMonth() + months, 1)),
  })

  const isToday = toDateKey(selectedDate) === today
  return {
    visibleDates,
    weekViewDates,
    expandedRecurringTasks,
    tasksByDate,
    getTasksForDate,
    getDeadlineTasksForDate,
    getOverdueTasks,
    todayAgenda,
    agendaNowMarker,
    runningTask,
    zelvoAhead,
    dayViewColumns: useMemo(
      () => dayViewColumns(selectedDate, dayViewMode, now),
      [selectedDate, dayViewMode, today, now.getHours()],
    ),
    viewedMonth,
    setViewedMonth,
    ...commands,
    getDayName,
    getMonthDays: useCallback(() => getMonthDays(viewedMonth, weekStartDay), [viewedMonth, weekStartDay]),
    getDateIndicators,
    hasTasksOnDate: useCallback((date: string) => hasTasksOnDate(date, lists), listParts),
    isToday,
    showCurrentTimeLine: isToday,
    /** `currentTime` for screens that show no seconds: it changes once a minute. */
    thisMinute: now,
    currentTimeMinutes: minute,
    currentHour: currentTime.getHours(),
  }
}
