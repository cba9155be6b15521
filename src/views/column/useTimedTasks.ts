import { useMemo } from 'react'
import { useAppContext } from '../../core'
import { timeToMinutes } from '../../lib/civilDate'

/** What a date has at fixed times, by start: of two blocks that touch, the later one covers no title. */
export function useTimedTasks(date: string) {
  const { getTasksForDate, isOfShownProject, isMobile } = useAppContext()
  return useMemo(
    () =>
      getTasksForDate(date)
        .filter(task => !task.isAllDay && task.startTime && isOfShownProject(task))
        .filter(task => !(isMobile && task.isExample))
        .sort((a, b) => timeToMinutes(a.startTime) - timeToMinutes(b.startTime)),
    [getTasksForDate, isOfShownProject, isMobile, date],
  )
}
