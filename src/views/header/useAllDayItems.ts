import { useMemo } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { sameEntries } from '../../lib/sameEntries'
import type { Task } from '../../tasks'
import { allDaySourceRank } from '../cards/allDayOrder'

export interface AllDayItems {
  tasks: Task[]
  deadlineTasks: Task[]
}

export interface AllDayCell extends AllDayItems {
  date: string
}

/** For `memo`: the lists are made anew with every change of any day. */
export const isSameCell = (one: AllDayCell, other: AllDayCell) =>
  one.date === other.date && sameEntries(one.tasks, other.tasks) && sameEntries(one.deadlineTasks, other.deadlineTasks)

/** What stands in the lane above the hours, by date; null when no date has anything. */
export function useAllDayItems(dates: string[]): Map<string, AllDayItems> | null {
  const { getDayDisplayForDate, getDeadlineTasksForDate, isOfShownProject, isMobile } = useAppContext()
  const { routinesEnabled, todayRoutines } = useFeatureContext()
  const days = dates.join(' ')
  return useMemo(() => {
    const items = days.split(' ').map(date => ({
      date,
      tasks: getDayDisplayForDate(date).filter(task => task.isAllDay),
      deadlineTasks: getDeadlineTasksForDate(date),
    }))
    const hasItems = items.some(({ tasks, deadlineTasks }) => tasks.length + deadlineTasks.length > 0)
    if (!hasItems && !(routinesEnabled && todayRoutines.some(routine => routine.isAllDay))) return null

    // The lane itself doesn't come and go with the filter.
    const isShown = (task: Task) => !(isMobile && task.isExample) && isOfShownProject(task)
    return new Map(
      items.map(({ date, tasks, deadlineTasks }) => [
        date,
        {
          tasks: tasks.filter(isShown).sort((a, b) => allDaySourceRank(a) - allDaySourceRank(b)),
          deadlineTasks: deadlineTasks.filter(isShown),
        },
      ]),
    )
  }, [days, getDayDisplayForDate, getDeadlineTasksForDate, isOfShownProject, isMobile, routinesEnabled, todayRoutines])
}
