/*
 * Reads English phrases of repetition, such as "every other friday", into a Repetition and the
 * label of its chip. Small pattern strings for weekdays and lists of them are put together into
 * forms, and each form has a function that turns its captured words into a reading. The order of
 * the forms matters: "daily except weekends" and "monthly on the 5th" stand before the bare
 * "daily" and "monthly", which would otherwise take the beginning of them.
 */
import type { MonthWeekday } from '../records'
import type { Repetition } from '../ruleChanges'
import { type Phrase, patternOf, type Reading } from './phrase'
import {
  anyOf,
  dayPeriodTimes,
  formatClock12,
  formatWeekdayList,
  ordinalSuffix,
  weekdayListIndices,
  weekdayNames,
  weekdayWords,
  weekOrdinals,
} from './words'

const weekday = `(?:${anyOf(weekdayWords)})`
/**
 * The whole list is one capture, so "mon, wed and fri" reaches a reader as a single word. Groups
 * added inside must not capture, or the positions that the readers rely on would shift.
 */
const listOf = (day: string) => `(${day}(?:(?:\\s*(?:,(?:\\s*(?:and\\b|&))?|\\band\\b|&|/)\\s*| )${day})*)`
const weekdayList = listOf(weekday)
const every = '(?:every|each)'
const monthly = `(?:${every} month|monthly)`

/**
 * The words are the captures without the whole match. A group that took no part is undefined,
 * which is why the readers have defaults.
 */
type Form = [phrase: string, read: (words: string[]) => Reading<'recurrence'> | null]

/**
 * Without days, both the value and the label leave them out: "weekly" is just "Every week".
 */
const onDays = (type: Repetition['type'], label: string, daysOfWeek: number[]): Reading<'recurrence'> =>
  daysOfWeek.length
    ? { value: { type, daysOfWeek }, display: `${label} on ${formatWeekdayList(daysOfWeek)}` }
    : { value: { type }, display: label }

/**
 * Callers set either monthDay or monthWeekday and pass null for the other.
 */
const onMonthDay = (
  day: string,
  monthDay: number | null,
  monthWeekday: MonthWeekday | null,
): Reading<'recurrence'> => ({
  value: { type: 'monthly', monthDay, monthWeekday },
  display: `Monthly on the ${day}`,
})

const withOrdinal = (day: number) => `${day}${ordinalSuffix(day)}`
/**
 * "The 31st" is accepted, while "the 32nd" gives null and so no reading.
 */
const monthlyOn = (day: number) => (day >= 1 && day <= 31 ? onMonthDay(withOrdinal(day), day, null) : null)

// The first form that finds something is the one that counts.
const forms: Form[] = [
  [
    `(?:${every} day|daily),? (?:except|but) (?:for |on )?(?:${listOf(`${weekday}s?`)}|weekends?)`,
    ([list]) => {
      // Without a list it was "weekends" that matched, so 0 and 6 go and Monday to Friday, 1 to 5,
      // remain.
      const others = list ? weekdayListIndices(list) : [0, 6]
      return onDays(
        'weekly',
        'Every week',
        [...weekdayNames.keys()].filter(day => !others.includes(day)),
      )
    },
  ],
  [
    `(?:every (?:2|two) weeks|every other week|bi-?weekly|fortnightly)(?: on ${weekdayList})?`,
    ([list]) => onDays('biweekly', 'Every 2 weeks', weekdayListIndices(list)),
  ],
  [`every other (${weekday})`, ([day]) => onDays('biweekly', 'Every 2 weeks', weekdayListIndices(day))],
  [
    `(?:on )?the (?:(${anyOf(weekOrdinals)})|(\\d{1,2})(?:st|nd|rd|th)) of (?:every|each) month`,
    ([ordinal = '', number]) => monthlyOn(weekOrdinals.get(ordinal) ?? Number(number)),
  ],
  [
    `(?:every|(?:on )?the(?=.*\\sof (?:each|every) month)|${monthly} on the) (${anyOf(weekOrdinals)}) (${weekday})(?: of (?:the|each|every) month)?`,
    ([ordinal = '', dayWord = '']) => {
      // Both words were captured from the keys of these maps. A bare "the first friday" does not
      // get here, as the pattern wants "of every month" or "of each month" after "the".
      const week = weekOrdinals.get(ordinal) ?? 0
      const day = weekdayWords.get(dayWord) ?? 0
      return onMonthDay(`${withOrdinal(week)} ${weekdayNames[day]}`, null, { week, day })
    },
  ],
  [
    `(?:every|${monthly} on the) (\\d{1,2})(?:st|nd|rd|th)(?: of (?:the|each|every) month)?`,
    ([number]) => monthlyOn(Number(number)),
  ],
  [
    `(?:${every} week|weekly)(?: on ${weekdayList})?`,
    ([list]) => onDays('weekly', 'Every week', weekdayListIndices(list)),
  ],
  [
    `(?:${every}|on) (?:week|work(?:ing )?)days?|weekdays`,
    () => ({ value: { type: 'weekly', daysOfWeek: [1, 2, 3, 4, 5] }, display: 'Every weekday (Mon-Fri)' }),
  ],
  [`${every} weekends?`, () => ({ value: { type: 'weekly', daysOfWeek: [0, 6] }, display: 'Every weekend (Sat-Sun)' })],
  [`${every} ${weekdayList}`, ([list]) => onDays('weekly', 'Every week', weekdayListIndices(list))],
  [
    `${every} day|daily|${every} (${anyOf(dayPeriodTimes)})`,
    ([period = '']) => {
      // Only "every morning" and the like capture a period; "every day" and "daily" leave it empty
      // and get no implied time.
      const impliedTime = dayPeriodTimes.get(period)
      return impliedTime
        ? { value: { type: 'daily' }, display: `Every ${period} (${formatClock12(impliedTime)})`, impliedTime }
        : { value: { type: 'daily' }, display: 'Every day' }
    },
  ],
  [monthly, () => ({ value: { type: 'monthly' }, display: 'Every month' })],
  [`${every} year|yearly|annually`, () => ({ value: { type: 'yearly' }, display: 'Every year' })],
]

/**
 * Each phrase is wrapped in a group of its own, so that the word boundaries and the lookbehind
 * hold for all its alternatives and not just for the first and last.
 */
export const recurrencePhrases = forms.map(
  ([phrase, read]): Phrase<'recurrence'> => ({
    // "The last friday of every month" is no day of any month.
    pattern: patternOf(`\\b(?<!\\bof\\s(?=every|each))(?:${phrase})\\b`),
    read: match => read(match.slice(1)),
  }),
)
