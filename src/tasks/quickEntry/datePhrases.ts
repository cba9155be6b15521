import { addDays, isValidCivilDate, toDateKey, weekdayOfDate } from '../../lib/civilDate'
import { loneEnd, noThings, numberEnd, numberStart, type Phrase, patternOf, type Reading } from './phrase'
import {
  anyNumberWord,
  anyOf,
  dayPeriodTimes,
  dayWords,
  monthNames,
  monthWords,
  nextWeekdayAfter,
  numberIn,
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
const weekday = `(${anyOf(weekdayWords)})(?<!\\b(?:the\\s(?:\\w+day|sun)|(?:mrs?|ms|miss|dr|easter|good|black|last|first|second|third|fourth|\\d(?:st|nd|rd|th))\\s\\w+))`
const ownWeekday = `(?:(${anyOf(weekdayWords)}),? )?`
const weekdayAfter = `(?:,? (${anyOf(weekdayWords)})\\b(?!['’-]\\w)|\\s*\\((${anyOf(weekdayWords)})\\))?`
const month = `(${anyOf(monthWords)})`
const year = '(?:[,\\s]\\s*(\\d{4}))?'

/** A day with its weekday; with another one, neither can be meant. */
function withWeekday(reading: Reading<'date'> | null, ...words: (string | undefined)[]): Reading<'date'> | null {
  const isOther = reading && words.some(word => word && weekdayOfDate(reading.value) !== weekdayWords.get(word))
  return isOther ? { ...reading, value: '' } : reading
}

const forms: [needs: string, form: string, read: (match: RegExpExecArray, today: string) => Reading<'date'> | null][] =
  [
    ['tonight', `tonight${wordEnd}`, (_, today) => ({ value: today, display: 'Tonight', impliedTime: '21:00' })],
    [
      'after',
      `(?:the )?day after tomorrow(?: ${period})?${wordEnd}`,
      ([, part], today) => dayReading(addDays(today, 2), 'Day after tomorrow', part),
    ],
    [
      '',
      `(${anyOf(nearDays)})(?: (?:in the )?${period})?${wordEnd}`,
      ([, word = '', part], today) => {
        const days = nearDays.get(word) ?? 0
        return dayReading(addDays(today, days), ['Yesterday', 'Today', 'Tomorrow'][days + 1] ?? '', part)
      },
    ],
    ['this', `this ${period}${wordEnd}`, ([, part], today) => dayReading(today, 'Today', part)],
    [
      'next',
      `(?:${weekday} next week|next week,? (?:on )?${weekday})${wordEnd}`,
      ([, before = '', after = ''], today) => {
        const day = weekdayWords.get(before || after) ?? 0
        return { value: weekdayOfNextWeek(day, today), display: `${weekdayNames[day]} next week` }
      },
    ],
    [
      // "Phase 2 may slip" is no date.
      '',
      `${ownWeekday}(?:${month} (\\d{1,2})(?:st|nd|rd|th)?${year}${dayNumberEnd}|` +
        `(?:the )?${numberStart}(\\d{1,2})(?:st|nd|rd|th)?(?: of)?(?!(?<=\\d) may [a-z]) ${month}${year}${wordEnd})${weekdayAfter}`,
      ([, word, name, day, inYear, dayBefore, nameAfter = '', yearAfter, ...after], today) => {
        const month = (monthWords.get(name ?? nameAfter) ?? 0) + 1
        return withWeekday(calendarDate(month, day ?? dayBefore, inYear ?? yearAfter, today), word, ...after)
      },
    ],
    [
      '',
      `(?:(${anyOf(weekdayWords)}),? (?:the )?|the )(\\d{1,2})(?:(?:st|nd|rd|th)\\b(?:(${loneEnd})|)|(${dayNumberEnd})${noThings})`,
      ([, word, day, end, isHour], today) => {
        const value = (word ?? end) === undefined ? null : nextDayOfMonth(Number(day), today)
        const reading = value && withWeekday({ value, display: `The ${day}${ordinalSuffix(Number(day))}` }, word)
        if (!reading) return null
        const isSame = word && reading.value
        // "Monday 16" can be the hour as well as the day.
        if (isHour !== undefined) return isSame ? { ...reading, value: '' } : null
        // "Friday 1st lesson" is on Friday.
        return end !== undefined || (isSame && Number(day) > 5) ? reading : null
      },
    ],
    ['next', `next week${wordEnd}`, (_, today) => ({ value: addDays(today, 7), display: 'Next week' })],
    [
      '',
      `(?:(next) |this )?${weekday}(?: (?:in the )?${period})?${wordEnd}`,
      ([, next, word = '', part], today) => {
        const weekday = weekdayWords.get(word) ?? 0
        const label = weekdayNames[weekday] ?? ''
        return dayReading(nextWeekdayAfter(today, weekday), next ? `Next ${label}` : label, part)
      },
    ],
    [
      'in',
      `in (\\d{1,3}|an?|${anyNumberWord}) (day|week|month)s?(?:['’]? time)?${wordEnd}`,
      ([, amount = '', unit = ''], today) => later(/^an?$/.test(amount) ? 1 : numberIn(amount), unit, today),
    ],
    [
      '/',
      `${ownWeekday}${numberStart}(\\d{1,2})/(\\d{1,2})(?:/(\\d{4}))?${dayNumberEnd}`,
      ([, word, number, day, inYear], today) => withWeekday(calendarDate(Number(number), day, inYear, today), word),
    ],
  ]

// Words that stand there only for the date.
const lead = '(?:(?:due|starting) )?(?:(?:on|by|for|from|before) )?'

/** What the talk is about is no day: "ask Ben about Saturday", "call Ana tomorrow about the trip on Friday". */
const talkBefore = patternOf(`\\babout $|\\b(?:${dayWords})\\b.*\\babout\\s`, '')

export const datePhrases = forms.map(
  ([needs, form, read]): Phrase<'date'> => ({
    needs,
    pattern: patternOf(`${wordStart}${lead}${form}`),
    read: (match, today, whole) =>
      talkBefore.test(whole.slice(0, match.index).slice(-99)) ? null : read(match, today),
  }),
)

/** The end of a repetition. */
export const untilPhrases = forms.map(
  ([needs, form, read]): Phrase<'until'> => ({
    needs,
    pattern: patternOf(`${wordStart}(?:(?:un)?till?|through) ${form}`),
    read(match, today) {
      const date = read(match, today)
      return date && { value: date.value, display: `Until ${date.display}` }
    },
  }),
)
