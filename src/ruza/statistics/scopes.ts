/*
 * Works out which dates a statistics scope covers and adds up their reports. Both generators yield
 * between pieces of work, so the caller decides when to go on, and the result comes as the return
 * value. For all time the dates are first gathered from tasks, series and records; the other
 * scopes get theirs from the anchor date or the given week.
 */
import { addDays, daysInMonth, isValidCivilDate, nextCivilDate, yearMonthOf } from '../../lib/civilDate'
import { dateOfStamp } from '../../lib/stampDate'
import { visibleDaysOf } from '../../tasks'
import { ruzaDaySlice, untimedDoPoint } from '../doTimes'
import { collectLiveRuzaRecords } from '../liveRecords'
import type { RuzaRecord } from '../records'
import { buildRecordTaskResolver } from '../recordTasks'
import type { RuzaDayReport } from './dayReport'
import { createRuzaTotal } from './mergeReports'
import type { RuzaHistory } from './reportBuilder'

export const statisticsScopes = ['day', 'week', 'month', 'allTime'] as const
export type StatisticsScope = (typeof statisticsScopes)[number]

export function datesOfMonth(date: string): string[] {
  const { year, month } = yearMonthOf(date)
  // Cuts '2024-02-10' to '2024-02-' and appends '01', then counts on from there: 29 dates for that
  // month.
  return Array.from({ length: daysInMonth(year, month) }, (_, day) => addDays(`${date.slice(0, 8)}01`, day))
}

function datesOfDo(record: RuzaRecord, today: string): (string | undefined)[] {
  const dates = [record.date, record.planSnapshot?.date, untimedDoPoint(record)?.date]
  // A Do over midnight gives each day it has a slice on. The cap at today keeps a far end date
  // from adding days to come.
  for (let date = record.date; ruzaDaySlice(record, date) && date <= today; date = nextCivilDate(date) ?? '')
    dates.push(date)
  return dates
}

/** The dates up to today of which the planner knows something. Pauses after each record. */
export function* collectRuzaEvidenceDates(history: RuzaHistory, anchorDate: string): Generator<void, string[]> {
  const { tasks, unscheduledTasks, recurringTasks, records, today, isVisibleForUser } = history
  const taskLookup = [...tasks, ...unscheduledTasks]
  const found = new Set<string | null | undefined>([anchorDate])
  for (const task of taskLookup) {
    if (isVisibleForUser(task)) found.add(task.date).add(task.originalPlan?.date).add(dateOfStamp(task.completedAt))
    yield
  }
  for (const template of recurringTasks) {
    const isSeen = visibleDaysOf(template, isVisibleForUser)
    for (const date of [...(template.completedDates ?? []), ...Object.keys(template.exceptions ?? {})])
      if (isSeen(date)) found.add(date)
    yield
  }
  const taskOf = buildRecordTaskResolver({ taskLookup, recurringTasks })
  for (const record of collectLiveRuzaRecords(records).liveRecords) {
    // Dates already found go first, so the task is looked up only for a record that could add one.
    const news = datesOfDo(record, today).filter(date => !found.has(date))
    if (news.length > 0 && isVisibleForUser(taskOf(record) ?? record)) for (const date of news) found.add(date)
    yield
  }
  // Missing fields were added as undefined or null and drop out here. An anchor after today can
  // leave nothing, so today stands in.
  const dates = [...found].filter(date => isValidCivilDate(date)).filter(date => date <= today)
  return dates.length > 0 ? dates.sort() : [today]
}

interface ScopeInput {
  scope: StatisticsScope
  anchorDate: string
  weekDates: string[]
  history: RuzaHistory
  buildReport(date: string): RuzaDayReport
}

/** The dates of a scope and their figures. Pauses often, since all time can be many years. */
export function* reportOnScope({ scope, anchorDate, weekDates, history, buildReport }: ScopeInput) {
  const dates =
    scope === 'allTime'
      ? yield* collectRuzaEvidenceDates(history, anchorDate)
      : { day: [anchorDate], week: weekDates, month: datesOfMonth(anchorDate) }[scope]
  // The total has to start from a report, hence the fallback to the anchor for an empty week.
  const [first = anchorDate, ...others] = dates
  const total = createRuzaTotal(buildReport(first))
  for (const date of others) {
    yield
    total.add(buildReport(date))
  }
  return { dates, summary: total.report() }
}
