import { toDateKey, type YearMonth } from '../../lib/civilDate'
import { listIndex } from '../../lib/longLists'
import { dateOfStamp } from '../../lib/stampDate'
import type { Task } from '../../tasks'
import {
  doneInboxTasks,
  type FigureLists,
  type PlanFigures,
  planFigures,
  plannedTasks,
  seriesDates,
} from './planFigures'

// How a month is going, from its first day up to today.

export interface MonthStatistics extends PlanFigures {
  /** False for a month that has not begun. */
  counted: boolean
  from: string
  to: string
  incomplete: number
  percent: number | null
  inboxDone: number
}

interface MonthStatsInput extends FigureLists, YearMonth {
  today: string
}

const indexByMonth = listIndex((task: Task) => String(task.date).slice(0, 7))

export function computeMonthStats({ year, month, today, ...lists }: MonthStatsInput): MonthStatistics {
  const from = toDateKey(new Date(year, month - 1, 1))
  const lastDay = toDateKey(new Date(year, month, 0))
  // Before the first day of a month that has not begun, so that nothing is found in it.
  const to = today < lastDay ? today : lastDay
  const counted = from <= to
  const { scheduled, due } = plannedTasks(
    { ...lists, tasks: indexByMonth(lists.tasks).get(from.slice(0, 7)) },
    from,
    to,
  )
  const figures = planFigures(
    [...scheduled.filter(task => !task.isExample), ...due],
    lists.recurringTasks.map(template => seriesDates(template, from, to, lists.isVisibleForUser)),
  )
  const wasDoneInRange = (date = '') => date >= from && date <= to
  return {
    ...figures,
    counted,
    from,
    to: counted ? to : from,
    incomplete: figures.scheduled - figures.completed,
    percent: figures.scheduled ? Math.round((figures.completed / figures.scheduled) * 100) : null,
    inboxDone: doneInboxTasks(lists).filter(task => wasDoneInRange(dateOfStamp(task.completedAt))).length,
  }
}
