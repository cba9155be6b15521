import {
  addMonthsClamped,
  addMonthsToYearMonth,
  dateOfDayNumber,
  dayNumber,
  daysInMonth,
  toDateKey,
  weekdayOfDayNumber,
  yearMonthOf,
} from '../lib/civilDate'
import { oncePerRecord } from '../lib/oncePerRecord'
import { endOnDay } from './overnight'
import type {
  MonthWeekday,
  RecurrenceRule,
  RecurringOccurrence,
  RecurringTask,
  SharedField,
  Task,
  TaskId,
  VisibilityTest,
} from './records'

// On which days a series falls, and the task that it shows on each of them.

// The n-th day of a series, from 0, as a day number. Deleted and skipped days count. Since the days only rise, any range
// is found without walking there from the start.
type SeriesDay = (n: number) => number

const dayOf = (year: number, month: number, date: number) => Date.UTC(year, month - 1, date) / 86_400_000

function weeklySeries(start: number, daysOfWeek: number[] | undefined, weeks: number): SeriesDay {
  const startWeekday = weekdayOfDayNumber(start)
  const weekdays = daysOfWeek?.length ? [...new Set(daysOfWeek)].sort() : [startWeekday]
  const beforeStart = weekdays.filter(weekday => weekday < startWeekday).length
  return n => {
    const period = Math.floor((n + beforeStart) / weekdays.length)
    const weekday = weekdays[(n + beforeStart) % weekdays.length] ?? 0
    return start - startWeekday + period * weeks * 7 + weekday
  }
}

/** The date of a month's n-th weekday; none when the month has no fifth one. */
function nthWeekday(year: number, month: number, { week, day }: MonthWeekday): number | null {
  const date = 1 + ((day - weekdayOfDayNumber(dayOf(year, month, 1)) + 7) % 7) + 7 * (week - 1)
  return date <= daysInMonth(year, month) ? date : null
}

function monthlySeries(start: number, { startDate, monthDay, monthWeekday }: RecurrenceRule): SeriesDay {
  const first = yearMonthOf(startDate)
  const wantedDate = monthDay || Number(startDate.slice(8))
  const days: number[] = []
  let monthsWalked = 0
  return n => {
    // Every year has days for a rule that can be met at all.
    while (days.length <= n && monthsWalked < 12 * (n + 2)) {
      const { year, month } = addMonthsToYearMonth(first.year, first.month, monthsWalked++)
      const date = monthWeekday ? nthWeekday(year, month, monthWeekday) : Math.min(wantedDate, daysInMonth(year, month))
      const day = date === null ? Number.NaN : dayOf(year, month, date)
      if (day >= start) days.push(day)
    }
    return days[n] ?? Number.POSITIVE_INFINITY
  }
}

function yearlySeries(start: number, startDate: string): SeriesDay {
  const { year, month } = yearMonthOf(startDate)
  const date = Number(startDate.slice(8))
  // After a 29 February the series goes on with 1 March, in leap years too.
  const isLeapDay = month === 2 && date === 29
  return n => (n === 0 ? start : isLeapDay ? dayOf(year + n, 3, 1) : dayOf(year + n, month, date))
}

function seriesOf(rule: RecurrenceRule, start: number): SeriesDay | null {
  switch (rule.type) {
    case 'daily':
      return n => start + n
    case 'weekly':
      return weeklySeries(start, rule.daysOfWeek, 1)
    case 'biweekly':
      return weeklySeries(start, rule.daysOfWeek, 2)
    case 'monthly':
      return monthlySeries(start, rule)
    case 'yearly':
      return yearlySeries(start, rule.startDate)
    default:
      return null
  }
}

// A monthly series keeps the days that it has walked.
const knownSeries = oncePerRecord((rule: RecurrenceRule) => {
  const start = dayNumber(rule.startDate ?? '')
  return { series: Number.isNaN(start) ? null : seriesOf(rule, start) }
})

/** The first number from 0 for which something holds that then holds for all that follow. */
function firstWhere(holds: (n: number) => boolean): number {
  let high = 1
  while (!holds(high)) high *= 2
  let low = 0
  while (low < high) {
    const middle = Math.floor((low + high) / 2)
    if (holds(middle)) high = middle
    else low = middle + 1
  }
  return low
}

interface Range {
  from: string
  to: string
  limit: number
  isShown(date: string): boolean
}

/** The dates that one rule names. */
function datesOfRule(rule: RecurrenceRule, { from, to, limit, isShown }: Range): string[] {
  const [first, last] = [dayNumber(from), dayNumber(to)]
  const { series } = knownSeries(rule)
  if (!series || Number.isNaN(first + last)) return []

  const dates: string[] = []
  const count = rule.maxOccurrences || Number.POSITIVE_INFINITY
  for (let n = firstWhere(n => !(series(n) < first)); n < count && series(n) <= last && dates.length < limit; n++) {
    const date = dateOfDayNumber(series(n))
    if (rule.endDate && date > rule.endDate) break
    if (isShown(date)) dates.push(date)
  }
  return dates
}

const inOrder = oncePerRecord((dates: string[]) => dates.toSorted())

function datesBetween(dates: string[], { from, to, isShown }: Range): string[] {
  const sorted = inOrder(dates)
  const found: string[] = []
  for (let n = firstWhere(n => !((sorted[n] ?? from) < from)); ; n++) {
    const date = sorted[n]
    if (date === undefined || date > to) return found
    if (isShown(date)) found.push(date)
  }
}

type Series = Pick<RecurringTask, 'recurrence' | 'earlierRules' | 'exceptions' | 'completedDates'>

/**
 * The dates from `fromDate` to `toDate` on which the series shows a task, at most `limit`: those of its rule, those of
 * its earlier rules while they held, and those on which it was done, whatever the rule has become. An end date ends all.
 */
export function expandRecurrence(
  { recurrence: rule, earlierRules, exceptions, completedDates }: Series,
  fromDate: string,
  toDate: string,
  limit = Number.POSITIVE_INFINITY,
): string[] {
  if (!rule || (rule.endDate && rule.endDate < fromDate)) return []
  const range: Range = {
    from: fromDate,
    to: rule.endDate && rule.endDate < toDate ? rule.endDate : toDate,
    limit,
    isShown: date => !exceptions?.[date]?.deleted && !exceptions?.[date]?.skipped,
  }
  const dates = datesOfRule(rule, range)
  const others = [
    ...(earlierRules ?? []).flatMap(earlier => datesOfRule(earlier, range)),
    ...datesBetween(completedDates ?? [], range),
  ]
  if (others.length === 0) return dates
  const known = new Set(dates)
  return others.every(date => known.has(date)) ? dates : [...new Set([...dates, ...others])].sort().slice(0, limit)
}

/** How many dates a rule has named before one; deleted ones count. */
export function datesBefore(rule: RecurrenceRule, date: string): number {
  const { series } = knownSeries(rule)
  const day = dayNumber(date)
  return series ? firstWhere(n => !(series(n) < day)) : 0
}

/** Whether the series shows a task on a date. */
export const isOn = (template: Series, date: string): boolean => expandRecurrence(template, date, date).length > 0

const seriesByDate = oncePerRecord((_templates: RecurringTask[]) => new Map<string, RecurringTask[]>())

/** The series that show a task on a date. Today and tomorrow are asked for at every change of a task. */
export function seriesOn(date: string, templates: RecurringTask[]): readonly RecurringTask[] {
  const known = seriesByDate(templates)
  const series = known.get(date) ?? templates.filter(template => isOn(template, date))
  known.set(date, series)
  return series
}

/** The next date of the series within ten years, today included. */
export const nextOccurrenceDate = (template: Series, today: Date): string | null =>
  expandRecurrence(template, toDateKey(today), toDateKey(addMonthsClamped(today, 120)), 1)[0] ?? null

/** The last date up to a day on which the series has a task. */
export function lastOccurrenceDate(
  template: Series,
  day: string,
  isWanted: (date: string) => boolean = () => true,
): string | null {
  const starts = [template.recurrence, ...(template.earlierRules ?? [])].map(rule => rule.startDate ?? day)
  const [first = day] = [...starts, ...(template.completedDates ?? [])].sort()
  return expandRecurrence(template, first, day).findLast(isWanted) ?? null
}

// Occurrences

const occurrenceId = (templateId: TaskId, date: string) => `recurring-${templateId}-${date}`

/** The series and date that an occurrence's id names; null for every other id. */
export function parseRecurringId(id: unknown): { templateId: TaskId; dateStr: string } | null {
  const [, template, dateStr] = (typeof id === 'string' && id.match(/^recurring-(.+)-([^-]*-[^-]*-[^-]*)$/s)) || []
  if (template === undefined || dateStr === undefined) return null
  return { templateId: /^\d+$/.test(template) ? Number(template) : template, dateStr }
}

export const completedDatesOf = oncePerRecord((template: RecurringTask) => new Set(template.completedDates))

/**
 * Tells of each day of a series whether the user may see it: a day can have people of its own. Whoever shows or counts days
 * without making tasks of them asks by this, not by the series.
 */
export function visibleDaysOf(template: RecurringTask, isVisibleForUser: VisibilityTest): (date: string) => boolean {
  const isSeriesVisible = isVisibleForUser(template)
  return date => {
    const assignedUserSyncIds = template.exceptions?.[date]?.assignedUserSyncIds
    return assignedUserSyncIds ? isVisibleForUser({ assignedUserSyncIds }) : isSeriesVisible
  }
}

/** The task of a series on one of its dates. What was changed for that date alone wins. */
export function recurringOccurrence(template: RecurringTask, date: string): RecurringOccurrence {
  const own = template.exceptions?.[date]
  return {
    id: occurrenceId(template.id, date),
    title: own?.title ?? template.title,
    startTime: own?.startTime ?? template.startTime,
    duration: own?.duration ?? template.duration,
    color: own?.color ?? template.color,
    isAllDay: own?.isAllDay ?? template.isAllDay ?? false,
    assignedUserSyncIds: own?.assignedUserSyncIds ?? template.assignedUserSyncIds,
    completed: completedDatesOf(template).has(date),
    notes: template.notes ?? '',
    subtasks: template.subtasks ?? [],
    energy: template.energy,
    projectId: template.projectId,
    isExample: template.isExample,
    source_app: template.source_app,
    date,
    isRecurring: true,
    recurringTemplateId: template.id,
    recurrenceType: template.recurrence.type,
  } satisfies RecurringOccurrence & Record<SharedField, unknown>
}

/** What a link to an occurrence shows; the date need not be one of the series. */
export function occurrenceForLink(template: RecurringTask, date: string, id: string): Task {
  const own = template.exceptions?.[date]
  return {
    id,
    title: own?.title || template.title,
    notes: own?.notes ?? template.notes ?? '',
    subtasks: template.subtasks ?? [],
    color: own?.color || template.color,
    date,
    startTime: own?.startTime !== undefined ? own.startTime : template.startTime,
    duration: own?.duration ?? template.duration,
    isAllDay: own?.isAllDay ?? Boolean(template.isAllDay),
    projectId: template.projectId,
    assignedUserSyncIds: own?.assignedUserSyncIds ?? template.assignedUserSyncIds,
    completed: template.completedDates?.includes(date) ?? false,
  }
}

/** Timed occurrences that were missed before today are left out of the views. */
const isInView = (occurrence: RecurringOccurrence, today: string) =>
  occurrence.date >= today || Boolean(occurrence.completed || occurrence.isAllDay) || endOnDay(occurrence, today) > 0

/** The date that stands for a whole series: the next one, else the last that the views show. */
export function dateToShow(template: RecurringTask, now: Date): string | null {
  const today = toDateKey(now)
  const next = nextOccurrenceDate(template, now)
  return next ?? lastOccurrenceDate(template, today, date => isInView(recurringOccurrence(template, date), today))
}

const stretchDays = 32
const knownStretches = oncePerRecord((_template: RecurringTask) => new Map<number, RecurringOccurrence[]>())

/** Of a series in one stretch of days, counted from 1970. A step to the next day or week finds them at hand. */
function occurrencesIn(stretch: number, template: RecurringTask): RecurringOccurrence[] {
  const known = knownStretches(template)
  let occurrences = known.get(stretch)
  if (!occurrences) {
    const first = stretch * stretchDays
    const dates = expandRecurrence(template, dateOfDayNumber(first), dateOfDayNumber(first + stretchDays - 1))
    occurrences = dates.map(date => recurringOccurrence(template, date))
    known.set(stretch, occurrences)
  }
  return occurrences
}

/** The occurrences of every series in a range that the views show. */
export function expandRecurringForRange(
  templates: RecurringTask[],
  { rangeStart, rangeEnd, today }: { rangeStart: string; rangeEnd: string; today: string },
): RecurringOccurrence[] {
  const stretchOf = (date: string) => Math.floor(dayNumber(date) / stretchDays)
  const first = stretchOf(rangeStart)
  const stretches = Array.from({ length: stretchOf(rangeEnd) - first + 1 }, (_, index) => first + index)
  return templates.flatMap(template =>
    stretches
      .flatMap(stretch => occurrencesIn(stretch, template))
      .filter(
        occurrence => occurrence.date >= rangeStart && occurrence.date <= rangeEnd && isInView(occurrence, today),
      ),
  )
}
