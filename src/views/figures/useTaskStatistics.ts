import { useMemo } from 'react'
import { minuteOfDay, toDateKey } from '../../lib/civilDate'
import { missedTasks, openTasks, type StatisticsLists, taskStatistics } from './taskStatistics'

interface StatisticsInput extends StatisticsLists {
  /** The application's clock. */
  currentTime: Date
}

/** The figures of the summaries. Each is counted again only when its lists or the date change, not at each tick. */
export function useTaskStatistics({ currentTime, ...input }: StatisticsInput) {
  const { tasks, unscheduledTasks, recurringTasks, goals, projects, isVisibleForUser } = input
  const today = toDateKey(currentTime)
  const minute = minuteOfDay(currentTime)
  const lists = useMemo(
    () => ({ tasks, unscheduledTasks, recurringTasks, goals, projects, isVisibleForUser }),
    [tasks, unscheduledTasks, recurringTasks, goals, projects, isVisibleForUser],
  )
  const statistics = useMemo(() => taskStatistics(lists, today), [lists, today])
  const open = useMemo(() => openTasks(lists, today), [lists, today])
  const missed = useMemo(() => missedTasks(open, today, minute), [open, today, minute])
  return { ...statistics, ...missed }
}
