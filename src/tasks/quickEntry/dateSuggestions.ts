/*
 * Offers dates for what has been typed so far, in a fixed order: near days, weekdays, next week, a
 * weekday after "next", and last a calendar date. Matching works on English words, while the
 * display text follows the language. Everything is counted from one date key for today, taken from
 * now at the start.
 */
import type { TFunction } from 'i18next'
import { addDays, dayAtNoon, isValidCivilDate, toDateKey } from '../../lib/civilDate'
import { capitalizeForLocale, formatDateForLocale, translateWithFallback } from '../../lib/localeText'
import { dayNames } from './dayNames'
import { monthNames, nextWeekdayAfter, weekdayNames } from './words'

interface DateSuggestion {
  date: string
  display: string
  /** Replaces what was typed; without it the typed text is as good. */
  keyword?: string
}

const nearDays: [keyword: string, days: number][] = [
  ['today', 0],
  ['tomorrow', 1],
  ['yesterday', -1],
]

/** The dates that a half-typed English word or a numeric date can mean. */
export function suggestDates(
  typed: string,
  translate?: TFunction,
  language = 'en',
  now = new Date(),
): DateSuggestion[] {
  const partial = typed.trim().toLowerCase()
  if (!partial) return []
  const today = toDateKey(now)
  const names = dayNames(language)

  // Serves "fri" and "next fri" alike, so both give the same date and differ only in label and
  // keyword.
  const weekdaysFrom = (word: string) =>
    weekdayNames.flatMap((name, weekday) => {
      if (!name.toLowerCase().startsWith(word)) return []
      const date = nextWeekdayAfter(today, weekday)
      return [{ date, name, display: names.weekdays[weekday] ?? name }]
    })

  const suggestions: DateSuggestion[] = nearDays
    .filter(([keyword]) => keyword.startsWith(partial))
    .map(([keyword, days]) => ({
      date: addDays(today, days),
      display: capitalizeForLocale(names.nearDays[days + 2] ?? '', language),
      keyword,
    }))
  for (const { date, name, display } of weekdaysFrom(partial)) {
    suggestions.push({ date, display, keyword: name.toLowerCase() })
  }
  // "next w" fits here and, through afterNext below, Wednesday as well.
  if ('next week'.startsWith(partial)) {
    suggestions.push({
      date: addDays(today, 7),
      display: capitalizeForLocale(names.nextWeek, language),
      keyword: 'next week',
    })
  }
  const afterNext = partial.match(/^next\s+(\w+)$/)?.[1]
  for (const { date, name, display: weekday } of afterNext ? weekdaysFrom(afterNext) : []) {
    const display = translateWithFallback(translate, 'suggestions.nextWeekday', { weekday }, `Next ${name}`)
    suggestions.push({ date, display, keyword: `next ${name.toLowerCase()}` })
  }
  const date = calendarDate(partial, typed, today)
  if (date) {
    const display = formatDateForLocale(dayAtNoon(date), { year: 'numeric', month: 'short', day: 'numeric' }, language)
    suggestions.push({ date, display })
  }
  return suggestions
}

/** "mar 3", "3-14" or "3/14/2027". A day past the end of the month runs on into the next one. */
function calendarDate(partial: string, typed: string, today: string): string | null {
  const words = partial.match(/^([a-z]+)\s+(\d{1,2})(?:[,\s]+(\d{4}))?$/)
  // The second separator must repeat the first, so "3-14/2027" gives nothing.
  const numbers = typed.match(/^(\d{1,2})([-/])(\d{1,2})(?:\2(\d{4}))?$/)
  const monthWord = words?.[1]
  // The first month that fits wins: "ma 3" is 3 March. An unknown word gives -1 + 1 = 0, which the
  // range check below turns down.
  const month = monthWord
    ? monthNames.findIndex(name => name.toLowerCase().startsWith(monthWord)) + 1
    : Number(numbers?.[1] ?? 0)
  const day = Number(words?.[2] ?? numbers?.[3] ?? 0)
  // Without a year it is the current one, even if that day has passed.
  const year = words?.[3] ?? numbers?.[4] ?? today.slice(0, 4)
  if (month < 1 || month > 12 || day < 1 || day > 31) return null
  const firstOfMonth = `${year}-${String(month).padStart(2, '0')}-01`
  // In 2026, "2-30" is 1 February plus 29 days, which is 2 March.
  return isValidCivilDate(firstOfMonth) ? addDays(firstOfMonth, day - 1) : null
}
