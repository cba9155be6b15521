import type { TFunction } from 'i18next'
import { addDays, dayAtNoon, dayNumber, toDateKey } from './civilDate'
import { dateFormat, formatDateForLocale, relativeDayWord, withFrenchFirst } from './localeText'

/** A day without a year is the nearest of its name. With `now`, one that is further away has its year. */
export function monthAndDay(date: string, month: 'long' | 'short', language: string, now?: Date): string {
  const isFar = now && Math.abs(dayNumber(date) - dayNumber(toDateKey(now))) > 182
  return formatDateForLocale(dayAtNoon(date), { month, day: 'numeric', year: isFar ? 'numeric' : undefined }, language)
}

const someSunday = '2023-01-01'

/** `weekday`: 0 for Sunday, further on the next ones again. */
export const weekdayName = (weekday: number, style: 'long' | 'short' | 'narrow', language: string) =>
  formatDateForLocale(dayAtNoon(addDays(someSunday, weekday)), { weekday: style }, language)

/** "Today", "Tomorrow", or the short month and day, with the year of a far one. */
export function formatRelativeDayLabel(date: string | null | undefined, language: string, now: Date): string | null {
  if (!date) return null
  const today = toDateKey(now)
  if (date === today) return relativeDayWord(0, language)
  return date === addDays(today, 1) ? relativeDayWord(1, language) : monthAndDay(date, 'short', language, now)
}

/** The days that a view shows, such as "Jun 2–8, 2025". */
export function formatDateRangeLabel(dates: Date[], translate?: TFunction, language = 'en'): string {
  const [first, last] = [dates[0], dates.at(-1)]
  if (!first || !last) return ''
  if (dates.length === 1) {
    return formatDateForLocale(first, { weekday: 'long', month: 'short', day: 'numeric' }, language)
  }
  const month = (date: Date) => formatDateForLocale(date, { month: 'short' }, language)
  const values = {
    year: first.getFullYear(),
    startYear: first.getFullYear(),
    endYear: last.getFullYear(),
    month: month(first),
    startMonth: month(first),
    endMonth: month(last),
    startDay: first.getDate(),
    endDay: last.getDate(),
  }
  const sameYear = values.startYear === values.endYear
  const sameMonth = sameYear && first.getMonth() === last.getMonth()
  const key = sameMonth ? 'sameMonth' : sameYear ? 'sameYear' : 'differentYears'
  if (translate) return withFrenchFirst(translate(`dateRange.${key}`, values), language)
  return dateFormat(first, { year: 'numeric', month: 'short', day: 'numeric' }, language).formatRange(first, last)
}
