import { useAppPart } from '../../core'
import { timeToMinutes } from '../../lib/civilDate'
import { isImportedEvent, type Task } from '../../tasks'

/** From the lowest block to the topmost: a later one covers no title. Those that start together stand beside each other. */
const byDepth = (a: Task, b: Task) =>
  timeToMinutes(a.startTime) - timeToMinutes(b.startTime) ||
  (b.duration ?? 0) - (a.duration ?? 0) ||
  Number(isImportedEvent(b)) - Number(isImportedEvent(a))

/**
 * What a date has at fixed times; of days that are over, what was really done, unless only the plan is wanted. A change of
 * another date draws nothing here again.
 */
export const useTimedTasks = (date: string, planOnly = false): Task[] =>
  useAppPart(({ getDayDisplayForDate, getTasksForDate, isOfShownProject, isMobile }) =>
    (planOnly ? getTasksForDate : getDayDisplayForDate)(date)
      .filter(task => !task.isAllDay && task.startTime && isOfShownProject(task))
      .filter(task => !(isMobile && task.isExample))
      .sort(byDepth),
  )
