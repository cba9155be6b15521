import type { MonthWeekday } from '../records'
import type { Repetition } from '../ruleChanges'
import type { Phrase, Reading } from './phrase'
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
const weekdayList = `(${weekday}(?:\\s*(?:,(?:\\s*(?:and\\b|&))?|\\band\\b|&|/)\\s*${weekday})*)`

type Form = [phrase: string, read: (words: string[]) => Reading<'recurrence'> | null]

function onDays(type: Repetition['type'], label: string, list = ''): Reading<'recurrence'> {
  const daysOfWeek = weekdayListIndices(list)
  return daysOfWeek.length
    ? { value: { type, daysOfWeek }, display: `${label} on ${formatWeekdayList(daysOfWeek)}` }
    : { value: { type }, display: label }
}

const monthly = (day: string, monthDay: number | null, monthWeekday: MonthWeekday | null): Reading<'recurrence'> => ({
  value: { type: 'monthly', monthDay, monthWeekday },
  display: `Monthly on the ${day}`,
})

const withOrdinal = (day: number) => `${day}${ordinalSuffix(day)}`
const monthlyOn = (day: number) => (day >= 1 && day <= 31 ? monthly(withOrdinal(day), day, null) : null)

// The first form that finds something is the one that counts.
const forms: Form[] = [
  [
    `(?:every\\s+(?:2|two)\\s+weeks|every\\s+other\\s+week|bi-?weekly|fortnightly)(?:\\s+on\\s+${weekdayList})?`,
    ([list]) => onDays('biweekly', 'Every 2 weeks', list),
  ],
  [`every\\s+other\\s+(${weekday})`, ([day]) => onDays('biweekly', 'Every 2 weeks', day)],
  [
    `(?:on\\s+)?the\\s+(?:(${anyOf(weekOrdinals)})|(\\d{1,2})(?:st|nd|rd|th))\\s+of\\s+(?:every|each)\\s+month`,
    ([ordinal = '', number]) => monthlyOn(weekOrdinals.get(ordinal) ?? Number(number)),
  ],
  [
    `(?:every|(?:on\\s+)?the(?=.*\\sof\\s+(?:each|every)\\s+month))\\s+(${anyOf(weekOrdinals)})\\s+(${weekday})(?:\\s+of\\s+(?:the|each|every)\\s+month)?`,
    ([ordinal = '', dayWord = '']) => {
      const week = weekOrdinals.get(ordinal) ?? 0
      const day = weekdayWords.get(dayWord) ?? 0
      return monthly(`${withOrdinal(week)} ${weekdayNames[day]}`, null, { week, day })
    },
  ],
  [
    'every\\s+(\\d{1,2})(?:st|nd|rd|th)(?:\\s+of\\s+(?:the|each|every)\\s+month)?',
    ([number]) => monthlyOn(Number(number)),
  ],
  [`(?:every\\s+week|weekly)(?:\\s+on\\s+${weekdayList})?`, ([list]) => onDays('weekly', 'Every week', list)],
  [
    'every\\s+weekdays?',
    () => ({ value: { type: 'weekly', daysOfWeek: [1, 2, 3, 4, 5] }, display: 'Every weekday (Mon-Fri)' }),
  ],
  ['every\\s+weekends?', () => ({ value: { type: 'weekly', daysOfWeek: [0, 6] }, display: 'Every weekend (Sat-Sun)' })],
  [`(?:every|each)\\s+${weekdayList}`, ([list]) => onDays('weekly', 'Every week', list)],
  [
    `every\\s+day|daily|every\\s+(${anyOf(dayPeriodTimes)})`,
    ([period = '']) => {
      const impliedTime = dayPeriodTimes.get(period)
      return impliedTime
        ? { value: { type: 'daily' }, display: `Every ${period} (${formatClock12(impliedTime)})`, impliedTime }
        : { value: { type: 'daily' }, display: 'Every day' }
    },
  ],
  ['every\\s+month|monthly', () => ({ value: { type: 'monthly' }, display: 'Every month' })],
  ['every\\s+year|yearly|annually', () => ({ value: { type: 'yearly' }, display: 'Every year' })],
]

export const recurrencePhrases = forms.map(
  ([phrase, read]): Phrase<'recurrence'> => ({
    // "The last friday of every month" is no day of any month.
    pattern: new RegExp(`\\b(?<!\\bof\\s(?=every|each))(?:${phrase})\\b`, 'g'),
    read: match => read(match.slice(1)),
  }),
)
