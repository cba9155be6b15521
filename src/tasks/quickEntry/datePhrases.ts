import { addDays, isValidCivilDate, toDateKey, weekdayOfDate } from '../../lib/civilDate'
import { numberEnd, numberStart, type Phrase, type Reading } from './phrase'
import {
  anyOf,
  dayPeriodTimes,
  monthNames,
  monthWords,
  nextWeekdayAfter,
  ordinalSuffix,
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
export function calendarDate(month: number, day: string | undefined, yearText: string | undefined, today: string) {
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

/** The next day with this number, from today on. */
export function nextDayOfMonth(day: number, today: string): string | null {
  const [year = 0, month = 1] = today.split('-').map(Number)
  const dates = Array.from({ length: 3 }, (_, later) => toDateKey(new Date(year, month - 1 + later, day, 12)))
  return dates.find(date => date >= today && Number(date.slice(8)) === day) ?? null
}

/** Weeks begin on Mondays here. */
export const weekdayOfNextWeek = (weekday: number, today: string) =>
  addDays(nextWeekdayAfter(today, 1), (weekday + 6) % 7)

// Neither "Friday's report" nor "sun-dried" names a day.
const wordStart = "\\b(?<!\\w['’-])"
const wordEnd = "\\b(?!['’]\\w|-[a-z_])"
const dayNumberEnd = `${numberEnd}(?!['’-]\\w)`
// Nor do "Mr Friday", "The Thursday Murder Club" and "last Monday" name the next one.
const weekday = `(?<!\\bthe\\s(?=\\w+day\\b))(?<!\\b(?:mrs?|ms|miss|dr|last|first|second|third|fourth|\\d(?:st|nd|rd|th))\\s)(${anyOf(weekdayWords)})`
const ownWeekday = `(?:(${anyOf(weekdayWords)}),?\\s+)?`
// The number comes before a time, of which only the place is left, or at the end.
const loneEnd = '(?=\\s*(?:$|[|,;:.!?)]|at\\b))'
const month = `(${anyOf(monthWords)})`
const year = '(?:[,\\s]\\s*(\\d{4}))?'

/** A day with its weekday; with another one, neither can be meant. */
function withWeekday(reading: Reading<'date'> | null, word: string | undefined): Reading<'date'> | null {
  const isOther = word && reading && weekdayOfDate(reading.value) !== weekdayWords.get(word)
  return isOther ? { ...reading, value: '' } : reading
}

const forms: [needs: string, form: string, read: Phrase<'date'>['read']][] = [
  ['tonight', `tonight${wordEnd}`, (_, today) => ({ value: today, display: 'Tonight', impliedTime: '21:00' })],
  [
    'after',
    `(?:the\\s+)?day\\s+after\\s+tomorrow(?:\\s+${period})?${wordEnd}`,
    ([, part], today) => dayReading(addDays(today, 2), 'Day after tomorrow', part),
  ],
  [
    '',
    `(${anyOf(nearDays)})(?:\\s+(?:in\\s+the\\s+)?${period})?${wordEnd}`,
    ([, word = '', part], today) => {
      const days = nearDays.get(word) ?? 0
      return dayReading(addDays(today, days), ['Yesterday', 'Today', 'Tomorrow'][days + 1] ?? '', part)
    },
  ],
  ['this', `this\\s+${period}${wordEnd}`, ([, part], today) => dayReading(today, 'Today', part)],
  [
    'next',
    `(?:${weekday}\\s+next\\s+week|next\\s+week,?\\s+(?:on\\s+)?${weekday})${wordEnd}`,
    ([, before = '', after = ''], today) => {
      const day = weekdayWords.get(before || after) ?? 0
      return { value: weekdayOfNextWeek(day, today), display: `${weekdayNames[day]} next week` }
    },
  ],
  [
    '',
    `${ownWeekday}${month}\\s+(\\d{1,2})(?:st|nd|rd|th)?${year}${dayNumberEnd}`,
    ([, word, name = '', day, inYear], today) =>
      withWeekday(calendarDate((monthWords.get(name) ?? 0) + 1, day, inYear, today), word),
  ],
  [
    // "Phase 2 may slip" is no date.
    '',
    `${ownWeekday}(?:the\\s+)?${numberStart}(\\d{1,2})(?:(?:st|nd|rd|th)(?:\\s+of)?\\s+${month}|\\s+(?!may\\s+[a-z])${month})${year}${wordEnd}`,
    ([, word, day, ofMonth, name = '', inYear], today) =>
      withWeekday(calendarDate((monthWords.get(ofMonth ?? name) ?? 0) + 1, day, inYear, today), word),
  ],
  [
    'the',
    `${ownWeekday}the\\s+(\\d{1,2})(?:st|nd|rd|th)${loneEnd}`,
    ([, word, day], today) => {
      const value = nextDayOfMonth(Number(day), today)
      return value ? withWeekday({ value, display: `The ${day}${ordinalSuffix(Number(day))}` }, word) : null
    },
  ],
  ['next', `next\\s+week${wordEnd}`, (_, today) => ({ value: addDays(today, 7), display: 'Next week' })],
  [
    '',
    `(?:(next)\\s+)?${weekday}(?:\\s+(?:in\\s+the\\s+)?${period})?${wordEnd}`,
    ([, next, word = '', part], today) => {
      const weekday = weekdayWords.get(word) ?? 0
      const label = weekdayNames[weekday] ?? ''
      return dayReading(nextWeekdayAfter(today, weekday), next ? `Next ${label}` : label, part)
    },
  ],
  [
    'in',
    `in\\s+(\\d{1,3}|an?)\\s+(day|week|month)s?${wordEnd}`,
    ([, amount = '', unit = ''], today) => later(/^a/.test(amount) ? 1 : Number(amount), unit, today),
  ],
  [
    '/',
    `${numberStart}(\\d{1,2})/(\\d{1,2})(?:/(\\d{4}))?${dayNumberEnd}`,
    ([, number, day, inYear], today) => calendarDate(Number(number), day, inYear, today),
  ],
]

// Words that stand there only for the date.
const lead = '(?:(?:due|starting)\\s+)?(?:(?:on|by|for|from|before)\\s+)?'

export const datePhrases = forms.map(
  ([needs, form, read]): Phrase<'date'> => ({ needs, pattern: new RegExp(`${wordStart}${lead}${form}`, 'g'), read }),
)

/** The end of a repetition. */
export const untilPhrases = forms.map(
  ([needs, form, read]): Phrase<'until'> => ({
    needs,
    pattern: new RegExp(`${wordStart}(?:(?:un)?till?|through)\\s+${form}`, 'g'),
    read(match, today) {
      const date = read(match, today)
      return date && { value: date.value, display: `Until ${date.display}` }
    },
  }),
)
