import { daysUntil, minuteOfDay, timeToMinutes, toDateKey } from '../../lib/civilDate'
import { isImportedEvent, type Task } from '../../tasks'

/** What is to be done right now, perhaps since an earlier day. */
export function findRunningTask(items: Task[], now: Date): Task | undefined {
  const today = toDateKey(now)
  const minute = minuteOfDay(now)
  return items.find(task => {
    const start = timeToMinutes(task.startTime) + (daysUntil(task.date ?? undefined, today) ?? 0) * 1440
    const isOpen = !task.isAllDay && !task.completed && !isImportedEvent(task)
    return isOpen && start <= minute && minute < start + (task.duration ?? 0)
  })
}
