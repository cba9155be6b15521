// Civil dates ("YYYY-MM-DD") and times of day ("HH:MM"). Arithmetic on dates counts calendar days, never hours, so that
// a change of the clocks moves nothing; a `Date` stands for its local day.

const dayMs = 86_400_000
const civilDate = /^(?!0000)\d{4}-\d\d-\d\d$/

const twoDigits = (value: number) => String(value).padStart(2, '0')

// Dates

/** The local date of a moment. */
export function toDateKey(date: Date): string {
  return `${String(date.getFullYear()).padStart(4, '0')}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

/** 12:00 local time of a date: the moment to hand to formatters. */
export const dayAtNoon = (date: string) => new Date(`${date}T12:00:00`)

/** Days since 1970-01-01, free of time zones; NaN for what is no date. */
export function dayNumber(date: string): number {
  const { year, month } = yearMonthOf(date)
  // Engines read 30 February as 2 March.
  const isDate = civilDate.test(date) && Number(date.slice(8)) <= daysInMonth(year, month)
  return isDate ? Date.parse(date) / dayMs : Number.NaN
}

export const dateOfDayNumber = (day: number) => new Date(day * dayMs).toISOString().slice(0, 10)

export function isValidCivilDate(text: unknown): text is string {
  return typeof text === 'string' && !Number.isNaN(dayNumber(text))
}

/** The date that many days later (or earlier). What is no date comes back as it is. */
export function addDays(date: string, days: number): string {
  const day = dayNumber(date)
  return Number.isNaN(day) ? date : dateOfDayNumber(day + days)
}

export const nextCivilDate = (date: string) => (isValidCivilDate(date) ? addDays(date, 1) : null)

/** 0 (Sunday) to 6 (Saturday). */
export function weekdayOfDate(date: string): number | null {
  const day = dayNumber(date)
  return Number.isNaN(day) ? null : weekdayOfDayNumber(day)
}

export const weekdayOfDayNumber = (day: number) => (((day + 4) % 7) + 7) % 7

/** Minutes from 1970-01-01 00:00 to the date's 00:00, free of time zones. */
export function civilDateMinutes(date: string): number | null {
  const day = dayNumber(date)
  return Number.isNaN(day) ? null : day * 1440
}

export function civilDateTimeMinutes(date: string, time: string): number | null {
  const dateMinutes = civilDateMinutes(date)
  const timeMinutes = clockMinutes(time)
  return dateMinutes === null || timeMinutes === null ? null : dateMinutes + timeMinutes
}

// Times of day

const minutesOf = (match: RegExpMatchArray | null) => (match ? Number(match[1]) * 60 + Number(match[2]) : null)

/** A strict "HH:MM" from 00:00 to 23:59. */
export const clockMinutes = (time: string) => minutesOf(time.match(/^([01]\d|2[0-3]):([0-5]\d)$/))

/** "9:05" as well as "09:05" and "24:00". */
export const toMinutesLoose = (time: string | null | undefined) => minutesOf(time?.match(/^(\d\d?):(\d\d)$/) ?? null)

/** For stored times: what is missing or unreadable counts as 0. */
export function timeToMinutes(time: string | null | undefined): number {
  const text = time ?? ''
  const colon = text.indexOf(':')
  if (colon < 0) return (Number(text) || 0) * 60
  return (Number(text.slice(0, colon)) || 0) * 60 + (Number.parseInt(text.slice(colon + 1), 10) || 0)
}

/** "HH:MM"; hours go on after 24. */
export const minutesToTime = (minutes: number) => `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`

export const minuteOfDay = (moment: Date) => moment.getHours() * 60 + moment.getMinutes()

export const quarterHour = 15

/** The nearest quarter hour, of a time as of a length; with `Math.ceil` the next one. */
export const snapToQuarter = (minutes: number, round = Math.round) => round(minutes / quarterHour) * quarterHour

export interface DayTime {
  date: string
  startTime: string
}

function quarterFrom(now: Date, minute: number): DayTime {
  const start = snapToQuarter(minute, Math.ceil)
  return { date: addDays(toDateKey(now), Math.floor(start / 1440)), startTime: minutesToTime(start % 1440) }
}

/**
 * Where a new timed task for `date` starts: at the next quarter hour, an exact one included. Late in the evening that is
 * midnight, and a task for today belongs to tomorrow.
 */
export function nextQuarterHour(now: Date, date = toDateKey(now)): DayTime {
  const next = quarterFrom(now, minuteOfDay(now))
  return date === toDateKey(now) ? next : { date, startTime: next.startTime }
}

/** The first quarter hour after the present minute. */
export const quarterHourAfter = (now: Date) => quarterFrom(now, minuteOfDay(now) + 1)

// Instants

/** Local wall-clock time with its offset, the form of `completedAt`: "2025-03-04T09:15:00+01:00". */
export function localTimestampWithOffset(now: Date): string {
  const offset = -now.getTimezoneOffset()
  const clock = [now.getHours(), now.getMinutes(), now.getSeconds()].map(twoDigits).join(':')
  return `${toDateKey(now)}T${clock}${offset < 0 ? '-' : '+'}${minutesToTime(Math.abs(offset))}`
}

/** The instant at which a date's clock shows that many minutes, also when the clocks change on it. */
export const instantOn = (date: string, minute: number) => dayAtNoon(date).setHours(0, minute, 0, 0)

export const localMidnightIso = (date: Date) =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate()).toISOString()

// Weeks

/** 12:00 of the local day that lies `offsetDays` after the date. */
export const noonOfDay = (date: Date, offsetDays = 0) =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + offsetDays, 12)

const daysIntoWeek = (date: Date, weekStartDay: number) => (date.getDay() - weekStartDay + 7) % 7

/** Noon of the first day of the date's week; `weekStartDay` is 0 for Sunday to 6 for Saturday. */
export const weekStartOf = (date: Date, weekStartDay = 0) => noonOfDay(date, -daysIntoWeek(date, weekStartDay))

/** Consecutive days at noon from the start of the date's week: by default six weeks and one more. */
export function weekGridDates(date: Date, weekStartDay = 0, count = 49): Date[] {
  const start = weekStartOf(date, weekStartDay)
  return Array.from({ length: count }, (_, day) => noonOfDay(start, day))
}

/** The whole weeks that the month of a date touches. */
export function weeksOfMonth(date: Date, weekStartDay = 0): { from: string; to: string } {
  const first = noonOfDay(date, 1 - date.getDate())
  const last = noonOfDay(addMonthsClamped(first, 1), -1)
  return {
    from: toDateKey(weekStartOf(first, weekStartDay)),
    to: toDateKey(noonOfDay(weekStartOf(last, weekStartDay), 6)),
  }
}

/** The week grid and the day before it, whose events may last past midnight. */
export function calendarLoadDates(date: Date, weekStartDay = 0): string[] {
  const days = weekGridDates(date, weekStartDay)
  return [noonOfDay(weekStartOf(date, weekStartDay), -1), ...days].map(toDateKey)
}

interface WeekDatesInput {
  viewMode: string
  selectedDate: Date
  weekViewMode: string
  weekStartDay?: number
  today: Date
}

/** The seven dates (at 00:00) of the week and schedule views; none for other views. */
export function weekDates({ viewMode, selectedDate, weekViewMode, weekStartDay = 0, today }: WeekDatesInput): Date[] {
  if (viewMode !== 'week' && viewMode !== 'sched') return []
  const fromToday = weekViewMode === 'rolling' && toDateKey(selectedDate) === toDateKey(today)
  const back = fromToday ? 0 : daysIntoWeek(selectedDate, weekStartDay)
  return Array.from(
    { length: 7 },
    (_, day) => new Date(selectedDate.getFullYear(), selectedDate.getMonth(), selectedDate.getDate() - back + day),
  )
}

// Months, numbered 1 to 12

export interface YearMonth {
  year: number
  month: number
}

export function daysInMonth(year: number, month: number): number {
  if (month !== 2) return [4, 6, 9, 11].includes(month) ? 30 : 31
  return year % 4 === 0 && (year % 100 !== 0 || year % 400 === 0) ? 29 : 28
}

export function addMonthsToYearMonth(year: number, month: number, delta: number): YearMonth {
  const months = year * 12 + month - 1 + delta
  return { year: Math.floor(months / 12), month: (((months % 12) + 12) % 12) + 1 }
}

/** Noon of the same day of the month `delta` months later, or of that month's last day when it is shorter. */
export function addMonthsClamped(date: Date, delta: number): Date {
  const { year, month } = addMonthsToYearMonth(date.getFullYear(), date.getMonth() + 1, delta)
  return new Date(year, month - 1, Math.min(date.getDate(), daysInMonth(year, month)), 12)
}

/** The month of a "YYYY-MM" or "YYYY-MM-DD" text or of a moment. */
export function yearMonthOf(value: string | Date): YearMonth {
  return typeof value === 'string'
    ? { year: Number(value.slice(0, 4)), month: Number(value.slice(5, 7)) }
    : { year: value.getFullYear(), month: value.getMonth() + 1 }
}

/** The days of a month grid: one null for each weekday before the 1st, then every day at noon. */
export function getMonthDays(viewedMonth: Date, weekStartDay = 0): (Date | null)[] {
  const first = new Date(viewedMonth.getFullYear(), viewedMonth.getMonth(), 1)
  const { year, month } = yearMonthOf(first)
  const days = Array.from({ length: daysInMonth(year, month) }, (_, day) => noonOfDay(first, day))
  return [...Array<null>(daysIntoWeek(first, weekStartDay)).fill(null), ...days]
}

// What the open views can show

interface VisibleDateRangeInput {
  visibleDates: Date[]
  weekViewDates: Date[]
  monthViewRange: { from: string; to: string } | null
  selectedDate: Date
  schedDaysShown?: number
  today: Date
  projectionDays?: number
  weekStartDay?: number
}

/** From the first to the last date that a view, the widget's next days or its seven weeks can show. */
export function computeVisibleDateRange({
  visibleDates,
  weekViewDates,
  monthViewRange,
  selectedDate,
  schedDaysShown = 1,
  today,
  projectionDays = 3,
  weekStartDay = 0,
}: VisibleDateRangeInput): { rangeStart: string; rangeEnd: string } {
  const scheduleDays = Math.max(1, Math.trunc(schedDaysShown) || 1)
  const monthWindow = weekGridDates(today, weekStartDay)
  const shown = [
    ...visibleDates,
    ...weekViewDates,
    selectedDate,
    noonOfDay(selectedDate, scheduleDays - 1),
    today,
    noonOfDay(today, projectionDays),
    ...monthWindow,
  ].map(toDateKey)
  if (monthViewRange) shown.push(monthViewRange.from, monthViewRange.to)
  shown.sort()
  const todayKey = toDateKey(today)
  return { rangeStart: shown[0] ?? todayKey, rangeEnd: shown.at(-1) ?? todayKey }
}

/** In calendar days, negative for a past date; null without one. */
export const daysUntil = (date: string | undefined, today: string) => (date ? dayNumber(date) - dayNumber(today) : null)
