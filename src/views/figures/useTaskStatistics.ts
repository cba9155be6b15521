import { useMemo } from 'react'
import { minuteOfDay } from '../../lib/civilDate'
import { lazily } from '../../lib/lazily'
import { allTimeStatistics, missedTasks, openTasks, type StatisticsLists, todayStatistics } from './taskStatistics'

interface StatisticsInput extends StatisticsLists {
  /** The date of the application's clock. */
  today: string
  currentTime: Date
}

/**
 * The figures of the summaries, counted when a screen asks for them: again only when its lists or the date have changed,
 * not at each tick.
 */
export function useTaskStatistics(input: StatisticsInput) {
  const { tasks, unscheduledTasks, recurringTasks, goals, projects, isVisibleForUser, today } = input
  const minute = minuteOfDay(input.currentTime)
  const lists = useMemo(
    () => ({ tasks, unscheduledTasks, recurringTasks, goals, projects, isVisibleForUser }),
    [tasks, unscheduledTasks, recurringTasks, goals, projects, isVisibleForUser],
  )
  const getTodayStatistics = useMemo(() => lazily(() => todayStatistics(lists, today)), [lists, today])
  const getAllTimeStatistics = useMemo(() => lazily(() => allTimeStatistics(lists, today)), [lists, today])
  const open = useMemo(() => lazily(() => openTasks(lists, today)), [lists, today])
  const getIncompleteTasks = useMemo(() => lazily(() => missedTasks(open(), today, minute)), [open, today, minute])
  return { getTodayStatistics, getAllTimeStatistics, getIncompleteTasks }
}
