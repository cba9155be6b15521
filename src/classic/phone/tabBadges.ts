import type { Goal } from '../../goals'
import { minuteOfDay, timeToMinutes } from '../../lib/civilDate'
import type { Task } from '../../tasks'
import type { AgendaItem } from '../../views'

/** Today's items that are over and still open. */
export const countOverdueToday = (todayAgenda: AgendaItem[], now: Date) =>
  todayAgenda.filter(
    item =>
      item._agendaType === 'scheduled' &&
      !item.completed &&
      timeToMinutes(item.startTime) + (item.duration ?? 0) <= minuteOfDay(now),
  ).length

export const countInbox = (tasks: Task[]) => tasks.filter(task => !task.isExample).length

/** Of the goals that the user may see: how many there are, and whether one of them is late. */
export function countGoals(goals: Goal[], today: string) {
  const shown = goals.filter(goal => goal.status !== 'archived')
  return {
    count: shown.length,
    isLate: shown.some(({ status, targetDate }) => status !== 'completed' && (targetDate || today) < today),
  }
}
