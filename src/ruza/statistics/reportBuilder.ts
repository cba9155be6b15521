import { listIndex } from '../../lib/longLists'
import {
  completedDatesOf,
  type RecurringTask,
  recurringOccurrence,
  seriesOn,
  type Task,
  tasksOn,
  type VisibilityTest,
} from '../../tasks'
import { createRuzaDayModelBuilder } from '../dayModel'
import { collectLiveRuzaRecords } from '../liveRecords'
import type { RuzaRecord } from '../records'
import { occurrenceDateOfDo } from '../recordTasks'
import { buildRuzaDayReport, type RuzaDayReport } from './dayReport'

/** All that the statistics are made of. */
export interface RuzaHistory {
  tasks: Task[]
  unscheduledTasks: Task[]
  recurringTasks: RecurringTask[]
  records: RuzaRecord[]
  today: string
  isVisibleForUser: VisibilityTest
}

const dosByOccurrence = listIndex(occurrenceDateOfDo)

/** Makes the function that reports on any date. What several dates need is worked out once. */
export function createRuzaReportBuilder(history: RuzaHistory): (date: string) => RuzaDayReport {
  const { tasks, unscheduledTasks, recurringTasks, records, today, isVisibleForUser } = history
  const taskLookup = [...tasks, ...unscheduledTasks]
  const buildDay = createRuzaDayModelBuilder({ taskLookup, recurringTasks, records, isVisibleForUser })
  const dosOfOccurrences = dosByOccurrence(collectLiveRuzaRecords(records).liveRecords)

  /** Of a day that is over, a series counts only where something was done or changed: the rest may never have been planned. */
  function seriesOfDay(date: string): readonly RecurringTask[] {
    if (date >= today) return seriesOn(date, recurringTasks)
    const done = new Set(dosOfOccurrences.get(date).map(({ taskId }) => String(taskId)))
    return recurringTasks.filter(template => {
      const own = template.exceptions?.[date]
      if (own?.deleted || own?.skipped) return false
      return own || completedDatesOf(template).has(date) || done.has(String(template.id))
    })
  }

  return date => {
    const occurrences = seriesOfDay(date).map(template => recurringOccurrence(template, date))
    const planned = [...tasksOn(date, tasks), ...occurrences].filter(task => !task.isAllDay && task.startTime)
    return buildRuzaDayReport(buildDay({ date, tasks: planned }))
  }
}
