import { addDays, isValidCivilDate, toDateKey } from '../../lib/civilDate'
import { numberEnd, numberStart, type Phrase, type Reading } from './phrase'
import {
  anyOf,
  dayPeriodTimes,
  monthNames,
  monthWords,
  nextWeekdayAfter,
  shortName,
  weekdayNames,
  weekdayWords,
} from './words'

const period = `(${anyOf(dayPeriodTimes)})`

/** A day, and with a part of it ("friday evening") also a time. */
function dayReading(value: string, label: string, part: string | undefined): Reading<'date'> {
  const impliedTime = part && dayPeriodTimes.get(part)
  return impliedTime ? { value, display: `${label} ${part}`, impliedTime } : { value, display: label }
}

const nearDays = new Map([
  ['yesterday', -1],
  ['today', 0],
  ['tod', 0],
  ['tomorrow', 1],
  ['tmrw', 1],
  ['tmr', 1],
  ['tom', 1],
])

/** The date that many months later. A day past the end of the month runs on into the next one. */
function addMonths(date: string, months: number): string {
  const [year = 0, month = 1, day = 1] = date.split('-').map(Number)
  return toDateKey(new Date(year, month - 1 + months, day, 12))
}

function later(amount: number, unit: string, today: string): Reading<'date'> | null {
  if (amount < 1 || amount > 365) return null
  const value = unit === 'month' ? addMonths(today, amount) : addDays(today, unit === 'week' ? amount * 7 : amount)
  return { value, display: `In ${amount} ${unit}${amount === 1 ? '' : 's'}` }
}

/** Without a year the date lies ahead: in this year or the next. */
function calendarDate(month: number, day: string | undefined, yearText: string | undefined, today: string) {
  const thisYear = Number(today.slice(0, 4))
  const years = yearText ? [yearText] : [String(thisYear), String(thisYear + 1)]
  const value = years
    .map(year => `${year}-${String(month).padStart(2, '0')}-${day?.padStart(2, '0')}`)
    .find(date => isValidCivilDate(date) && (yearText || date >= today))
  if (!value) return null
  const year = Number(value.slice(0, 4))
  const display = `${shortName(monthNames[month - 1] ?? '')} ${Number(day)}`
  return { value, display: year === thisYear ? display : `${display}, ${year}` }
}

export const datePhrases: Phrase<'date'>[] = [
  { pattern: /\btonight\b/g, read: (_, today) => ({ value: today, display: 'Tonight', impliedTime: '21:00' }) },
  {
    pattern: new RegExp(`\\b(?:on\\s+)?(${anyOf(nearDays)})(?:\\s+${period})?\\b`, 'g'),
    read([, word = '', part], today) {
      const days = nearDays.get(word) ?? 0
      return dayReading(addDays(today, days), ['Yesterday', 'Today', 'Tomorrow'][days + 1] ?? '', part)
    },
  },
  { pattern: new RegExp(`\\bthis\\s+${period}\\b`, 'g'), read: ([, part], today) => dayReading(today, 'Today', part) },
  {
    pattern: /\b(?:on\s+)?next\s+week\b/g,
    read: (_, today) => ({ value: addDays(today, 7), display: 'Next week' }),
  },
  {
    pattern: new RegExp(`\\b(?:(?:(next)|on)\\s+)?(${anyOf(weekdayWords)})(?:\\s+${period})?\\b`, 'g'),
    read([, next, word = '', part], today) {
      const weekday = weekdayWords.get(word) ?? 0
      const label = weekdayNames[weekday] ?? ''
      return dayReading(nextWeekdayAfter(today, weekday), next ? `Next ${label}` : label, part)
    },
  },
  {
    pattern: /\bin\s+(\d{1,3}|an?)\s+(day|week|month)s?\b/g,
    read: ([, amount = '', unit = ''], today) => later(/^a/.test(amount) ? 1 : Number(amount), unit, today),
  },
  {
    pattern: new RegExp(
      `\\b(?:on\\s+)?(${anyOf(monthWords)})\\s+(\\d{1,2})(?:st|nd|rd|th)?(?:[,\\s]\\s*(\\d{4}))?${numberEnd}`,
      'g',
    ),
    read: ([, month = '', day, year], today) => calendarDate((monthWords.get(month) ?? 0) + 1, day, year, today),
  },
  {
    pattern: new RegExp(`\\b(?:on\\s+)?${numberStart}(\\d{1,2})/(\\d{1,2})(?:/(\\d{4}))?${numberEnd}`, 'g'),
    read: ([, month, day, year], today) => calendarDate(Number(month), day, year, today),
  },
]
