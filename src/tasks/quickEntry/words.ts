import { addDays, weekdayOfDate } from '../../lib/civilDate'

// The English words that quick entry reads and writes, whatever the language of the interface.

export const weekdayNames = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday']
export const monthNames = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
]

export const shortName = (name: string) => name.slice(0, 3)

const numbered = (names: string[]) =>
  names.flatMap((name, index): [string, number][] => [
    [name.toLowerCase(), index],
    [shortName(name).toLowerCase(), index],
  ])

/** Lower-case word to weekday, 0 for Sunday. */
export const weekdayWords = new Map([...numbered(weekdayNames), ['tues', 2], ['thur', 4], ['thurs', 4], ['weds', 3]])
/** Lower-case word to month, 0 for January. */
export const monthWords = new Map(numbered(monthNames))

export const dayPeriodTimes = new Map([
  ['morning', '09:00'],
  ['afternoon', '14:00'],
  ['evening', '18:00'],
  ['night', '21:00'],
])

export const weekOrdinals = new Map(
  ['first', 'second', 'third', 'fourth', 'fifth'].flatMap((word, index): [string, number][] => [
    [word, index + 1],
    [`${index + 1}${ordinalSuffix(index + 1)}`, index + 1],
  ]),
)

/** The words of a table as one alternative of a pattern, the longest first. */
export const anyOf = (words: Map<string, unknown>) => [...words.keys()].sort((a, b) => b.length - a.length).join('|')

export const dayWords = `today|tonight|tomorrow|${anyOf(weekdayWords)}`

/** Words that stand there only for the time. */
export const hourLeads = 'at|by|before|after|around|from'

export const anyNumberWord = 'one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve'
/** Of digits or a word up to twelve. */
export const numberIn = (word = '') => Number(word) || anyNumberWord.split('|').indexOf(word) + 1

export function ordinalSuffix(day: number): string {
  const isTeen = day >= 11 && day <= 13
  return (isTeen ? undefined : ['st', 'nd', 'rd'][(day % 10) - 1]) ?? 'th'
}

// Weekdays

/** The weekday numbers of all weekday words in a lower-case phrase, ascending. */
export const weekdayListIndices = (phrase = ''): number[] =>
  [...new Set(phrase.match(/\b[a-z]{3}/g)?.flatMap(word => weekdayWords.get(word) ?? []))].sort()

/** "Monday", or "Mon/Wed/Fri" for several. */
export function formatWeekdayList(days: number[]): string {
  const names = days.map(day => weekdayNames[day] ?? '')
  return names.length === 1 ? names.join() : names.map(shortName).join('/')
}

/** The first such weekday after the date: one to seven days later. */
export const nextWeekdayAfter = (date: string, weekday: number) =>
  addDays(date, ((weekday - (weekdayOfDate(date) ?? 0) + 6) % 7) + 1)

// Clock times

export const isClock12Hour = (hour: number) => hour >= 1 && hour <= 12

export const to24Hour = (hour: number, meridiem: string) => (hour % 12) + (meridiem === 'pm' ? 12 : 0)

/** An hour without "am" or "pm": 1 to 7 mean the afternoon. */
export const guessHourOfDay = (hour: number) => (hour < 8 ? hour + 12 : hour)

/** "HH:MM" as "9:30 AM". */
export function formatClock12(time: string): string {
  const hour = Number(time.slice(0, 2))
  return `${hour % 12 || 12}:${time.slice(3)} ${hour % 24 < 12 ? 'AM' : 'PM'}`
}
