/*
 * Works out two counts from task lists. An open item at 09:00 for 30 minutes counts as overdue
 * from 09:30 on; examples never count for the inbox.
 */
import { minuteOfDay, timeToMinutes } from '../../lib/civilDate'
import type { AgendaItem, Task } from '../../tasks'

/** Today's items that are over and still open. */
export const countOverdueToday = (todayAgenda: AgendaItem[], now: Date) =>
  todayAgenda.filter(
    item =>
      item._agendaType === 'scheduled' &&
      !item.completed &&
      timeToMinutes(item.startTime) + (item.duration ?? 0) <= minuteOfDay(now),
  ).length

export const countInbox = (tasks: Task[]) => tasks.filter(task => !task.isExample).length
