import { isImportedEvent, type Task } from '../../tasks'

/** The order of a day's items without a time, by where they come from. */
export function allDaySourceRank(item: Task): number {
  if (item.importSource === 'file') return 0
  if (isImportedEvent(item)) return 1
  if (item.isTaskCalendar) return 2
  return item.isRecurring ? 4 : 3
}
