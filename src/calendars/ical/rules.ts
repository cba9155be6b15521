import { addMonthsToYearMonth, daysInMonth, weekdayOfDayNumber } from '../../lib/civilDate'
import type { Count } from './countUpTo'
import { readProperty } from './properties'
import { dayInSeries, type IcsTime, readTime, timeIn } from './times'

// The days of a repeating event, by RFC 5545. A rule walks through periods (days, weeks, months or years), and its parts
// say which days of each are meant. Hours, minutes and seconds name no days, and are not read.

const longestPeriod = { DAILY: 1, WEEKLY: 7, MONTHLY: 31, YEARLY: 366 }
type Frequency = keyof typeof longestPeriod

interface Weekday {
  weekday: number
  /** Which one of the month or year, from the end when negative; 0 for each. */
  nth: number
}

export interface DayRule {
  frequency: Frequency
  interval: number
  start: number
  last: number
  count: number
  weekStart: number
  // What is missing leaves the choice to the others.
  months?: number[]
  weekNumbers?: number[]
  yearDays?: number[]
  monthDays?: number[]
  weekdays?: Weekday[]
  positions?: number[]
}

const dayMs = 86_400_000
const dayOf = (year: number, month: number, date: number) => Date.UTC(year, month - 1, date) / dayMs

function dateOf(day: number) {
  const date = new Date(day * dayMs)
  const [year, month] = [date.getUTCFullYear(), date.getUTCMonth() + 1]
  return { year, month, date: date.getUTCDate(), length: daysInMonth(year, month) }
}

// Reading

const weekdayNames = ['SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA']

function readWeekday(text: string): Weekday[] {
  const [, nth = '0', name = ''] = text.trim().match(/^([+-]?\d+)?([A-Z]{2})$/) ?? []
  const weekday = weekdayNames.indexOf(name)
  return weekday < 0 ? [] : [{ weekday, nth: Number(nth) }]
}

/** Each day of a leap year, from its beginning and from its end. */
const longestList = 2 * 366

const readNumber = (text: string) => [Number.parseInt(text, 10)].filter(Boolean)

/** The next part of a split series begins a second after this one's end. Midnight mostly stands for its whole day. */
function lastDay(until: string, start: IcsTime): number {
  const end = readTime(readProperty(`UNTIL:${until}`))
  if (!end) return Number.POSITIVE_INFINITY
  const isBeforeStart = Boolean(end.minute) && start.minute !== null && timeIn(end, start.zone).minute < start.minute
  return dayInSeries(end, start) - (isBeforeStart ? 1 : 0)
}

/** Undefined for a rule that names no days, such as one of hours. */
export function readRule(text: string, start: IcsTime): DayRule | undefined {
  const parts = new Map(
    text
      .toUpperCase()
      .split(';')
      .map(part => part.split('=').map(side => side.trim()) as [string, string]),
  )
  const frequency = parts.get('FREQ') as Frequency
  if (!Object.hasOwn(longestPeriod, frequency)) return undefined

  /** Undefined when nothing of it can be read, too. */
  function list<T>(name: string, read: (entry: string) => T[]): T[] | undefined {
    const named = [...new Set((parts.get(name) ?? '').split(','))].slice(0, longestList)
    const entries = named.flatMap(read)
    return entries.length > 0 ? entries : undefined
  }
  const positive = (name: string) => Math.max(0, readNumber(parts.get(name) ?? '')[0] ?? 0)
  const isYearly = frequency === 'YEARLY'
  const count = positive('COUNT')
  // To count on for centuries takes long, and nobody sees the end.
  const isCounted = count > 0 && count < 10_000
  return withStart({
    frequency,
    interval: positive('INTERVAL') || 1,
    start: start.day,
    last: lastDay(parts.get('UNTIL') ?? '', start),
    count: isCounted ? count : Number.POSITIVE_INFINITY,
    weekStart: readWeekday(parts.get('WKST') ?? '')[0]?.weekday ?? 1,
    months: list('BYMONTH', readNumber),
    weekNumbers: isYearly ? list('BYWEEKNO', readNumber) : undefined,
    yearDays: isYearly ? list('BYYEARDAY', readNumber) : undefined,
    monthDays: frequency === 'WEEKLY' ? undefined : list('BYMONTHDAY', readNumber),
    weekdays: list('BYDAY', readWeekday),
    positions: list('BYSETPOS', readNumber),
  })
}

/** What a rule leaves open is as on its first day. */
function withStart(rule: DayRule): DayRule {
  const { frequency, start, months, weekNumbers, yearDays, monthDays, weekdays, positions } = rule
  const { month, date } = dateOf(start)
  const sameWeekday = [{ weekday: weekdayOfDayNumber(start), nth: 0 }]
  if (frequency === 'DAILY' || frequency === 'WEEKLY' || weekNumbers) {
    const each = weekdays?.map(({ weekday }) => ({ weekday, nth: 0 }))
    return { ...rule, weekdays: frequency === 'DAILY' ? each : (each ?? sameWeekday) }
  }
  if (yearDays || monthDays) return rule
  const sameMonth = frequency === 'YEARLY' ? [month] : undefined
  if (!weekdays) return { ...rule, monthDays: [date], months: months ?? sameMonth }
  // One weekday alone means the first one, and that of the first day's month.
  const [only] = weekdays
  if (!only || weekdays.length > 1 || positions) return rule
  const nth = only.nth || 1
  return { ...rule, weekdays: [{ ...only, nth }], months: months ?? (Math.abs(nth) > 5 ? undefined : sameMonth) }
}

// Days

/** Successive days; a `month` is a whole one. */
interface Span {
  first: number
  length: number
  month?: number
}

const monthSpan = (year: number, month: number): Span => ({
  first: dayOf(year, month, 1),
  length: daysInMonth(year, month),
  month,
})

function periodAt({ frequency, interval, start, weekStart }: DayRule, index: number): Span {
  const steps = index * interval
  if (frequency === 'DAILY') return { first: start + steps, length: 1 }
  if (frequency === 'WEEKLY')
    return { first: start - ((weekdayOfDayNumber(start) - weekStart + 7) % 7) + 7 * steps, length: 7 }
  const { year, month } = dateOf(start)
  if (frequency === 'YEARLY') {
    const first = dayOf(year + steps, 1, 1)
    return { first, length: dayOf(year + steps + 1, 1, 1) - first }
  }
  const later = addMonthsToYearMonth(year, month, steps)
  return monthSpan(later.year, later.month)
}

/** Places count from 1, or from -1 backwards. */
const isAt = (places: number[], index: number, length: number) =>
  places.includes(index + 1) || places.includes(index - length)

/** A week belongs to the year that has most of its days. */
function isInWeek(weekNumbers: number[], weekStart: number, day: number): boolean {
  const middle = day - ((weekdayOfDayNumber(day) - weekStart + 7) % 7) + 3
  const { year } = dateOf(middle)
  const weeksBefore = Math.floor((middle - dayOf(year, 1, 1)) / 7)
  const weeksAfter = Math.floor((dayOf(year, 12, 31) - middle) / 7)
  return isAt(weekNumbers, weeksBefore, weeksBefore + 1 + weeksAfter)
}

function daysOfSpan(rule: DayRule, { first, length, month }: Span): number[] {
  const { frequency, weekStart, months, weekNumbers, yearDays, monthDays, weekdays } = rule
  const isWeekday = (day: number, index: number) => {
    const weekday = weekdayOfDayNumber(day)
    const nth = Math.floor(index / 7) + 1
    const nthFromEnd = Math.floor((index - length) / 7)
    return weekdays?.some(wanted => wanted.weekday === weekday && [0, nth, nthFromEnd].includes(wanted.nth))
  }
  const isInMonth = (day: number, index: number) => {
    const on = month ? { month, date: index + 1, length } : dateOf(day)
    if (months && !months.includes(on.month)) return false
    if (!monthDays || isAt(monthDays, on.date - 1, on.length)) return true
    // A monthly event of the 31st is on the last day of shorter months.
    const isLate = frequency === 'MONTHLY' && !weekdays && on.date === on.length
    return isLate && monthDays.some(date => Math.abs(date) > on.length)
  }

  const days: number[] = []
  for (let index = 0; index < length; index++) {
    const day = first + index
    if (weekdays && !isWeekday(day, index)) continue
    if (yearDays && !isAt(yearDays, index, length)) continue
    if (weekNumbers && !isInWeek(weekNumbers, weekStart, day)) continue
    if ((months || monthDays) && !isInMonth(day, index)) continue
    days.push(day)
  }
  return days
}

function daysOfPeriod(rule: DayRule, period: Span, countDays?: Count): number[] {
  const { frequency, months, weekNumbers, yearDays, positions } = rule
  const hasMonths = frequency === 'YEARLY' && months && !weekNumbers && !yearDays
  const { year } = dateOf(period.first)
  const spans = hasMonths
    ? months.filter(month => month >= 1 && month <= 12).map(month => monthSpan(year, month))
    : [period]
  for (const { length } of spans) countDays?.(length)
  const days = spans.flatMap(span => daysOfSpan(rule, span)).sort((one, other) => one - other)
  return positions ? days.filter((_, index) => isAt(positions, index, days.length)) : days
}

/**
 * The days of a rule in a range, in order. Those that exceptions take away are among them, as they count, too. However
 * long ago the series began, only a rule with a count is walked from there. `countDays` is told how many days were looked
 * at: there are rules that fit none.
 */
export function* daysOfRule(rule: DayRule, from: number, to: number, countDays?: Count): Generator<number> {
  const { frequency, interval, start, count } = rule
  const last = Math.min(to, rule.last)
  const isCounted = Number.isFinite(count)
  let counted = 0
  let index = isCounted ? 0 : Math.max(0, Math.floor((from - start) / (longestPeriod[frequency] * interval)))
  for (let period = periodAt(rule, index); period.first <= last; period = periodAt(rule, ++index)) {
    for (const day of daysOfPeriod(rule, period, countDays)) {
      if (day < start) continue
      if (day > last || ++counted > count) return
      if (day >= from) yield day
    }
  }
}
