import { useMemo } from 'react'
import { minuteOfDay, toDateKey } from '../../lib/civilDate'
import { lazily } from '../../lib/lazily'
import { allTimeStatistics, missedTasks, openTasks, type StatisticsLists, todayStatistics } from './taskStatistics'

interface StatisticsInput extends StatisticsLists {
  /** The application's clock. */
  currentTime: Date
}

/**
 * The figures of the summaries. Each is counted again only when its lists or the date change, not at each tick, and
 * those that walk the whole past only while a screen asks for them.
 */
export function useTaskStatistics({ currentTime, ...input }: StatisticsInput) {
  const { tasks, unscheduledTasks, recurringTasks, goals, projects, isVisibleForUser } = input
  const today = toDateKey(currentTime)
  const minute = minuteOfDay(currentTime)
  const lists = useMemo(
    () => ({ tasks, unscheduledTasks, recurringTasks, goals, projects, isVisibleForUser }),
    [tasks, unscheduledTasks, recurringTasks, goals, projects, isVisibleForUser],
  )
  const statistics = useMemo(() => todayStatistics(lists, today), [lists, today])
  const getAllTimeStatistics = useMemo(() => lazily(() => allTimeStatistics(lists, today)), [lists, today])
  const open = useMemo(() => lazily(() => openTasks(lists, today)), [lists, today])
  const getIncompleteTasks = useMemo(() => lazily(() => missedTasks(open(), today, minute)), [open, today, minute])
  return { ...statistics, getAllTimeStatistics, getIncompleteTasks }
}
