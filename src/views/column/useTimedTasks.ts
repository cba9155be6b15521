import { useMemo } from 'react'
import { useAppContext } from '../../core'
import { timeToMinutes } from '../../lib/civilDate'
import { isImportedEvent, type Task } from '../../tasks'

/**
 * From the lowest block to the topmost: a later one covers no title. Events take the whole width, so of two that start
 * together the shorter one, or else the task, lies above.
 */
const byDepth = (a: Task, b: Task) =>
  timeToMinutes(a.startTime) - timeToMinutes(b.startTime) ||
  (b.duration ?? 0) - (a.duration ?? 0) ||
  Number(isImportedEvent(b)) - Number(isImportedEvent(a))

/** What a date has at fixed times; of days that are over, what was really done, unless only the plan is wanted. */
export function useTimedTasks(date: string, planOnly = false) {
  const { getDayDisplayForDate, getTasksForDate, isOfShownProject, isMobile } = useAppContext()
  const getItems = planOnly ? getTasksForDate : getDayDisplayForDate
  return useMemo(
    () =>
      getItems(date)
        .filter(task => !task.isAllDay && task.startTime && isOfShownProject(task))
        .filter(task => !(isMobile && task.isExample))
        .sort(byDepth),
    [getItems, isOfShownProject, isMobile, date],
  )
}
