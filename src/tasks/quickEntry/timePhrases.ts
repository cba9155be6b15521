/*
 * Reads English times of day, time ranges and durations, each as a list of patterns with a reader
 * that gives a value and a label, or null to refuse the match. Hours without "am" or "pm" pass
 * through hourIn, which goes by a part of the day found in the match or around it. The lists named
 * "BesideDay" accept barer forms, such as a lone number, because a day was read next to them.
 * Ranges are computed in minutes of the day and may run past midnight.
 */
import { minutesToTime } from '../../lib/civilDate'
import { loneEnd, noThings, numberEnd, numberStart, type Phrase, patternOf, type Reading } from './phrase'
import {
  anyNumberWord,
  anyOf,
  dayPeriodTimes,
  dayWords,
  formatClock12,
  guessHourOfDay,
  hourLeads,
  isClock12Hour,
  numberIn,
  to24Hour,
} from './words'

const dayMinutes = 1440
/**
 * From one minute up to a whole day, both included.
 */
const isDuration = (minutes: number) => minutes >= 1 && minutes <= dayMinutes

// Times of day

function timeAt(hour: number, minutes = 0): Reading<'time'> | null {
  // Refuses "24:00" and "9:75"; the largest time is 23:59.
  if (hour < 0 || hour > 23 || minutes > 59) return null
  const value = minutesToTime(hour * 60 + minutes)
  return { value, display: formatClock12(value) }
}

const about = '(?: (?:about|around))?'
const lead = `(?:\\b(?:${hourLeads})${about} )?`

const partOfDay = `(${anyOf(dayPeriodTimes)})`
/**
 * Holds the last capture of every pattern it ends, which is where partAround looks first. A
 * capturing group added after it would be taken for the part of the day.
 */
const within = `(?: (?:in the|at) ${partOfDay}\\b)?`
/**
 * Must not be a global pattern, since partAround needs its group and match returns no groups for
 * global ones. The "to" without a blank lets "tonight" give "night".
 */
const partOfSomeDay = patternOf(`\\b(?:(?:${dayWords}|this|every|each|in the|at) |to)${partOfDay}\\b`, '')

/** "At 8 in the evening", or else "tomorrow evening at 8" and "tonight call mum at 8". */
const partAround = (match: RegExpExecArray, whole: string): string | undefined =>
  match.at(-1) ?? whole.slice(Math.max(0, match.index - 99), match.index + 99).match(partOfSomeDay)?.[1]

// Neither "at ten to five" nor "at three thirty" names the full hour.
const fullHour = '(?! (?:to|past|five|ten|fifteen|twenty|thirty|forty|fifty)\\b)'
/**
 * Lets a number word count as an hour when a day stands before it, as in "tomorrow at five", while
 * "tomorrow at ten to five" is left to other patterns.
 */
const atDay = `(?<=\\b(?:${dayWords}|${partOfDay}),? at \\w+)${fullHour}`

/** At night, 12 is midnight, and 1 to 4 stay. */
function hourIn(word?: string, part?: string): number {
  // An hour above 12 is already clear, so the part of the day changes nothing there.
  const hour = numberIn(word)
  if (!part || hour > 12) return guessHourOfDay(hour)
  // "9 at night" is 21 and "3 at night" is 3; below, "8 in the evening" becomes 20 and "8 in the
  // morning" stays 8.
  if (part === 'night') return hour === 12 ? 0 : hour < 5 ? hour : hour + 12
  return part === 'morning' ? hour : to24Hour(hour, 'pm')
}

/**
 * Expects the hour in the first group of the pattern. A leading zero means a 24-hour clock, so "at
 * 08" is 8:00 without any guess, and an hour of zero or an unknown word gives null.
 */
function readHour(match: RegExpExecArray, _: string, whole: string): Reading<'time'> | null {
  const [, hour = ''] = match
  if (!numberIn(hour)) return null
  return timeAt(hour.startsWith('0') ? Number(hour) : hourIn(hour, partAround(match, whole)))
}

export const timePhrases: Phrase<'time'>[] = [
  {
    pattern: patternOf(`${lead}\\b(noon|midnight)\\b`),
    read: ([, word]) => timeAt(word === 'noon' ? 12 : 0),
  },
  {
    pattern: patternOf(`${lead}${numberStart}(\\d{1,2})(?::(\\d\\d))?\\s*(am|pm)\\b`),
    // "13 pm" is no time, so it is refused and not corrected.
    read: ([, hour, minutes, meridiem = '']) =>
      isClock12Hour(Number(hour)) ? timeAt(to24Hour(Number(hour), meridiem), Number(minutes ?? 0)) : null,
  },
  {
    needs: ':',
    pattern: patternOf(`${lead}${numberStart}(\\d{1,2}):(\\d\\d)${numberEnd}(?!\\s*(?:am|pm)\\b)${within}`),
    read(match, _, whole) {
      const [, hour = '', minutes] = match
      const part = partAround(match, whole)
      // "5:15" is in the afternoon, as "at 5" is.
      const isNamed = part || /^[1-5]$/.test(hour)
      // "8:30" keeps its hour when no part of the day is near, but is 20:30 with "in the evening".
      // "05:15" stays in the morning, as only a single digit is taken as spoken.
      return timeAt(isNamed ? hourIn(hour, part) : Number(hour), Number(minutes))
    },
  },
  {
    pattern: patternOf(
      `(?:\\bat )?(?:\\ba )?\\b(half past|quarter past|quarter to) (\\d{1,2}|${anyNumberWord})${numberEnd}${within}`,
    ),
    // Counts in minutes, so that a quarter less can reach into the hour before: "quarter to 8 in
    // the evening" is 1200 - 15 = 1185, which is 19:45.
    read(match, _, whole) {
      const [, fraction = '', hour] = match
      const minutes = fraction.startsWith('half') ? 30 : fraction.endsWith('to') ? -15 : 15
      const minute = hourIn(hour, partAround(match, whole)) * 60 + minutes
      return timeAt(Math.floor(minute / 60), (minute + 60) % 60)
    },
  },
  {
    needs: 'clock',
    pattern: patternOf(`${lead}\\b(\\d{1,2}|${anyNumberWord}) o['’]?clock\\b${within}`),
    read: readHour,
  },
  {
    pattern: patternOf(`\\bat${about} (\\d{1,2})${numberEnd}(?!\\s*(?::|(?:am|pm)\\b))${within}`),
    read: readHour,
  },
  {
    pattern: patternOf(`\\bat${about} (${anyNumberWord})\\b(?:${atDay}|${loneEnd})${within}`),
    read: readHour,
  },
]

// What names an hour only where a day was read.
const afterDay = '(?<=[|][\\s,(]{1,3})'

/**
 * The bar that afterDay looks for stands for a piece that was already read, so a lone "5" counts
 * only right behind it, or after one of the hourLeads.
 */
export const timesBesideDay: Phrase<'time'>[] = [
  {
    pattern: patternOf(
      `(?:\\b(?:${hourLeads}) (?=\\d\\d?${noThings})|(?=\\d\\d?${loneEnd})${afterDay})(\\d{1,2})${numberEnd}${within}`,
    ),
    read: readHour,
  },
  {
    pattern: patternOf(`\\b(?:in the|at) ${partOfDay}\\b${loneEnd}`),
    // parseInt stops at the colon, so a time such as "18:00" gives the hour 18.
    read: ([, part = '']) => timeAt(Number.parseInt(dayPeriodTimes.get(part) ?? '', 10)),
  },
]

// Ranges

const rangeEnd = '(\\d{1,2})(?::(\\d\\d))?(?:\\s*(am|pm))?'
/**
 * Each end has three groups, for the hour, the minutes and "am" or "pm". The reader takes the six
 * by position, so both forms of a range must keep them.
 */
const dashed = `${numberStart}${rangeEnd}\\s*(?:-|–|to|till?|until)\\s*${rangeEnd}${numberEnd}`
const between = `\\bbetween ${rangeEnd} and ${rangeEnd}${numberEnd}`

/** "06" and "22" are hours of a 24-hour clock. */
const is24Hour = (hour: string, meridiem?: string) => !meridiem && /^0|1[3-9]|2./.test(hour)

/**
 * With canBeNumbers, two bare numbers are enough. Otherwise the phrase must begin with "from" or
 * "at", or one end must have minutes, "am" or "pm".
 */
const rangePhrase = (form: string, canBeNumbers = false): Phrase<'timerange'> => ({
  pattern: patternOf(`${form}${within}`),
  read(match, _, whole) {
    const [found, fromHour = '', fromMinutes, fromMeridiem, toHour = '', toMinutes, toMeridiem] = match
    // "3-5" alone may be anything.
    const isTime = canBeNumbers || /^(?:from|at)/.test(found)
    if (!isTime && !(fromMinutes ?? fromMeridiem ?? toMinutes ?? toMeridiem)) return null
    const part = partAround(match, whole)
    // One such end settles both: "8:00 to 22" runs from 8 to 22, with nothing guessed about the 8.
    const isExact = is24Hour(fromHour, fromMeridiem) || is24Hour(toHour, toMeridiem)

    /** Minutes of the day; an hour without "am" or "pm" goes by the other end. */
    function minutesAt(hour: string, minutes = '0', own?: string, other?: string): number {
      const named = Number(hour)
      // NaN passes through the comparisons below as false and is refused by isDuration at the end.
      if (named > 23 || Number(minutes) > 59 || (own && !isClock12Hour(named))) return Number.NaN
      // In "3-5 pm" the start has no "pm" of its own and borrows it, which gives 15:00 and 120
      // minutes.
      const meridiem = own ?? (isExact ? undefined : other)
      return (meridiem ? to24Hour(named, meridiem) : isExact ? named : hourIn(hour, part)) * 60 + Number(minutes)
    }
    let start = minutesAt(fromHour, fromMinutes, fromMeridiem, toMeridiem)
    let end = minutesAt(toHour, toMinutes, toMeridiem, fromMeridiem)
    const morningStart = (Number(fromHour) % 12) * 60 + Number(fromMinutes ?? 0)
    // In "11-1 pm" the borrowed "pm" puts the start at 23:00, behind the end at 13:00. The morning
    // hour, 660, lies before 780, so the range becomes 11:00 to 13:00.
    if (start >= end && !part && !fromMeridiem && !isExact && morningStart < end) start = morningStart
    // "Tomorrow evening from 8 to 12."
    if (start >= end) end += part && end + dayMinutes / 2 > start ? dayMinutes / 2 : dayMinutes
    // By now an end before the start has moved on: "10 pm to 2 am" is 1320 to 120 + 1440 = 1560,
    // so 240 minutes.
    if (!isDuration(end - start)) return null
    const startTime = minutesToTime(start)
    return {
      value: { startTime, duration: end - start },
      display: `${formatClock12(startTime)} – ${formatClock12(minutesToTime(end % dayMinutes))}`,
    }
  },
})

export const timeRangePhrases = [rangePhrase(`(?:\\b(?:from|at) )?${dashed}`), rangePhrase(between)]

/**
 * Here "3-5" may be a time, as it follows a day.
 */
export const rangesBesideDay = [
  rangePhrase(`(?=\\d)${afterDay}${dashed}${loneEnd}`, true),
  rangePhrase(`${between}${noThings}`, true),
]

// Durations

/** "2h", "1h 30m", "45m". */
function formatShortDuration(minutes: number): string {
  const hours = Math.floor(minutes / 60)
  const rest = minutes % 60
  if (!hours) return `${rest}m`
  return rest ? `${hours}h ${rest}m` : `${hours}h`
}

const lasting = (minutes: number): Reading<'duration'> | null =>
  isDuration(minutes) ? { value: minutes, display: `For ${formatShortDuration(minutes)}` } : null

const hourUnit = 'h(?:(?:ou)?rs?)?'
const minuteUnit = 'm(?:in(?:ute)?s?)?'

export const durationPhrases: Phrase<'duration'>[] = [
  {
    pattern: /\bfor\s+(half\s+)?an?\s+hour(\s+and\s+a\s+half)?\b/g,
    // "For an hour and a half" is 60 + 30 = 90.
    read: ([, half, more]) => lasting((half ? 30 : 60) + (more ? 30 : 0)),
  },
  {
    pattern: patternOf(
      // Beside something that was read, it needs no "for".
      `(?:\\bfor |(?<=[|] )(?=\\d+ (?:hour|min)))(\\d+(?:\\.\\d+)?)\\s*(?:(${hourUnit})|${minuteUnit})(?:\\s*(\\d{1,2})\\s*${minuteUnit})?\\b`,
    ),
    // Rounding keeps whole minutes, as "1.1 hours" is not exactly 66 in floating point. Without an
    // hour unit the amount is minutes already.
    read: ([, amount, hours, extra]) => lasting(Math.round(Number(amount) * (hours ? 60 : 1)) + Number(extra ?? 0)),
  },
  {
    pattern: patternOf(`${numberStart}(?:(\\d{1,2})h(?:(\\d{1,2})m)?|(\\d{1,3})m)\\b`),
    read([, hours, extra, minutes]) {
      // The two alternatives share this sum: "1h30m" is 60 + 30, and "45m" has only the last
      // group. Totals below 5 are not read as a duration.
      const total = Number(hours ?? 0) * 60 + Number(extra ?? minutes ?? 0)
      return total >= 5 ? lasting(total) : null
    },
  },
]
