import { minuteOfDay, timeToMinutes, toDateKey } from '../../lib/civilDate'
import { isImportedEvent, type Task } from '../../tasks'

/** What is to be done right now. */
export function findRunningTask(items: Task[], now = new Date()): Task | undefined {
  const today = toDateKey(now)
  const minute = minuteOfDay(now)
  return items.find(task => {
    if (task.date !== today) return false
    const start = timeToMinutes(task.startTime)
    const isOpen = !task.isAllDay && !task.completed && !isImportedEvent(task)
    return isOpen && start <= minute && minute < start + (task.duration ?? 0)
  })
}
