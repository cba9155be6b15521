import { minutesToTime } from '../../lib/civilDate'
import { numberEnd, numberStart, type Phrase, type Reading } from './phrase'
import { anyOf, dayPeriodTimes, formatClock12, guessHourOfDay, isClock12Hour, to24Hour, weekdayWords } from './words'

const dayMinutes = 1440
const isDuration = (minutes: number) => minutes >= 1 && minutes <= dayMinutes

// Times of day

function timeAt(hour: number, minutes = 0): Reading<'time'> | null {
  if (hour < 0 || hour > 23 || minutes > 59) return null
  const value = minutesToTime(hour * 60 + minutes)
  return { value, display: formatClock12(value) }
}

// Words that stand there only for the time.
const lead = `(?:\\b(?:at|by|before|around|from)\\s+)?`

const hourWords = ['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten', 'eleven', 'twelve']

const partOfDay = `(${anyOf(dayPeriodTimes)})`
const within = `(?:\\s+(?:in\\s+the|at)\\s+${partOfDay}\\b)?`
const anyPart = new RegExp(partOfDay)
const partWithin = new RegExp(`${partOfDay}$`)
const partBefore = new RegExp(`\\b${partOfDay},?\\s+$`)
const partAfter = new RegExp(`^\\s+(?:on\\s+)?[a-z]+\\s+${partOfDay}\\b`)

/** The part of the day beside an hour: "tomorrow evening at 8", "at 8 in the evening", "at 8 tomorrow evening". */
function partAround({ 0: found, index = 0, input = '' }: RegExpMatchArray): string | undefined {
  if (!anyPart.test(input)) return undefined
  const [, part] =
    found.match(partWithin) ??
    input.slice(0, index).match(partBefore) ??
    input.slice(index + found.length).match(partAfter) ??
    []
  const isTonight =
    /\btonight,?\s+$/.test(input.slice(0, index)) || /^\s+tonight\b/.test(input.slice(index + found.length))
  return part ?? (isTonight ? 'night' : undefined)
}

// "Look at two flats" names no hour.
const dayWords = `today|tonight|tomorrow|${anyOf(weekdayWords)}`
// Nor do "at ten to five" and "at three thirty" name the full one.
const fullHour = '(?!\\s+(?:to|past|five|ten|fifteen|twenty|thirty|forty|fifty)\\b)'
const afterDay = `(?<=\\b(?:${dayWords}|${partOfDay}),?\\s+at\\s+\\w+)${fullHour}`
const beforeDay = `(?=\\s*(?:$|[|,;:.!?)]|(?:with|for|in|about|on|this|next|${dayWords})\\b))`

/** At night, 12 is midnight, and 1 to 5 stay. */
function hourIn(word = '', part?: string): number {
  const hour = Number(word) || hourWords.indexOf(word) + 1
  if (!part || hour > 12) return guessHourOfDay(hour)
  if (part === 'night') return hour === 12 ? 0 : hour < 6 ? hour : hour + 12
  return part === 'morning' ? hour : to24Hour(hour, 'pm')
}

export const timePhrases: Phrase<'time'>[] = [
  {
    pattern: new RegExp(`${lead}\\b(noon|midnight)\\b`, 'g'),
    read: ([, word]) => timeAt(word === 'noon' ? 12 : 0),
  },
  {
    pattern: new RegExp(`${lead}${numberStart}(\\d{1,2})(?::(\\d\\d))?\\s*(am|pm)\\b`, 'g'),
    read: ([, hour, minutes, meridiem = '']) =>
      isClock12Hour(Number(hour)) ? timeAt(to24Hour(Number(hour), meridiem), Number(minutes ?? 0)) : null,
  },
  {
    needs: ':',
    pattern: new RegExp(`${lead}${numberStart}(\\d{1,2}):(\\d\\d)${numberEnd}(?!\\s*(?:am|pm)\\b)${within}`, 'g'),
    read(match) {
      const [whole, hour = '', minutes] = match
      const part = partAround(match)
      // "At 5:15" is in the afternoon, as "at 5" is.
      const isNamed = part || /^at\s+[1-5]:/.test(whole)
      return timeAt(isNamed ? hourIn(hour, part) : Number(hour), Number(minutes))
    },
  },
  {
    pattern: new RegExp(
      `(?:\\bat\\s+)?(?:\\ba\\s+)?\\b(half\\s+past|quarter\\s+past|quarter\\s+to)\\s+(\\d{1,2}|${hourWords.join('|')})${numberEnd}${within}`,
      'g',
    ),
    read(match) {
      const [, fraction = '', hour] = match
      const minutes = fraction.startsWith('half') ? 30 : fraction.endsWith('to') ? -15 : 15
      const minute = hourIn(hour, partAround(match)) * 60 + minutes
      return timeAt(Math.floor(minute / 60), (minute + 60) % 60)
    },
  },
  {
    pattern: new RegExp(`\\bat\\s+(\\d{1,2})${numberEnd}(?!\\s*(?::|(?:am|pm)\\b))${within}`, 'g'),
    read(match) {
      const [, hour = ''] = match
      if (!Number(hour)) return null
      return timeAt(hour.startsWith('0') ? Number(hour) : hourIn(hour, partAround(match)))
    },
  },
  {
    pattern: new RegExp(`\\bat\\s+(${hourWords.join('|')})\\b(?:${afterDay}|${beforeDay})${within}`, 'g'),
    read: match => timeAt(hourIn(match[1], partAround(match))),
  },
]

// Ranges

interface RangeEnd {
  hour: number
  minutes: number
  meridiem: string | undefined
  /** "06" and "22" are hours of a 24-hour clock. */
  is24Hour: boolean
}

const rangeEndOf = (hour = '', minutes = '0', meridiem?: string): RangeEnd => ({
  hour: Number(hour),
  minutes: Number(minutes),
  meridiem,
  is24Hour: !meridiem && (hour.startsWith('0') || Number(hour) > 12),
})

const isRangeEnd = ({ hour, minutes, meridiem }: RangeEnd) =>
  hour <= 23 && minutes <= 59 && (!meridiem || isClock12Hour(hour))

/** Minutes of the day; an hour without "am" or "pm" goes by the other end. */
function resolveRangeHour({ hour, minutes, meridiem, is24Hour }: RangeEnd, other: RangeEnd): number {
  if (!meridiem && (is24Hour || other.is24Hour)) return hour * 60 + minutes
  const shared = meridiem ?? other.meridiem
  return (shared ? to24Hour(hour, shared) : guessHourOfDay(hour)) * 60 + minutes
}

function readRange(from: RangeEnd, to: RangeEnd): Reading<'timerange'> | null {
  if (!isRangeEnd(from) || !isRangeEnd(to)) return null
  let start = resolveRangeHour(from, to)
  let end = resolveRangeHour(to, from)
  const morningStart = (from.hour % 12) * 60 + from.minutes
  const isMorningOpen = !from.meridiem && !from.is24Hour && !to.is24Hour
  if (start >= end && isMorningOpen && morningStart < end) start = morningStart
  if (start >= end) end += dayMinutes
  const startTime = minutesToTime(start)
  return isDuration(end - start)
    ? {
        value: { startTime, duration: end - start },
        display: `${formatClock12(startTime)} – ${formatClock12(minutesToTime(end % dayMinutes))}`,
      }
    : null
}

const rangeEnd = '(\\d{1,2})(?::(\\d\\d))?(?:\\s*(am|pm))?'

export const timeRangePhrases: Phrase<'timerange'>[] = [
  {
    pattern: new RegExp(
      `(?:(\\b(?:from|at))\\s+)?${numberStart}${rangeEnd}\\s*(?:-|–|to)\\s*${rangeEnd}${numberEnd}`,
      'g',
    ),
    read([, prefix, fromHour, fromMinutes, fromMeridiem, toHour, toMinutes, toMeridiem]) {
      // "3-5" alone may be anything.
      if (!(prefix ?? fromMinutes ?? fromMeridiem ?? toMinutes ?? toMeridiem)) return null
      return readRange(rangeEndOf(fromHour, fromMinutes, fromMeridiem), rangeEndOf(toHour, toMinutes, toMeridiem))
    },
  },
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

const hourUnit = 'h|hr|hrs|hour|hours'
const minuteUnit = 'm|min|mins|minute|minutes'

export const durationPhrases: Phrase<'duration'>[] = [
  {
    pattern: /\bfor\s+(half\s+)?an?\s+hour(\s+and\s+a\s+half)?\b/g,
    read: ([, half, more]) => lasting((half ? 30 : 60) + (more ? 30 : 0)),
  },
  {
    pattern: new RegExp(
      // Beside something that was read, it needs no "for".
      `(?:\\bfor\\s+|(?<=[|]\\s+)(?=\\d+\\s+(?:hour|min)))(\\d+(?:\\.\\d+)?)\\s*(?:(${hourUnit})|${minuteUnit})(?:\\s*(\\d{1,2})\\s*(?:${minuteUnit}))?\\b`,
      'g',
    ),
    read: ([, amount, hours, extra]) => lasting(Math.round(Number(amount) * (hours ? 60 : 1)) + Number(extra ?? 0)),
  },
  {
    pattern: new RegExp(`${numberStart}(?:(\\d{1,2})h(?:(\\d{1,2})m)?|(\\d{1,3})m)\\b`, 'g'),
    read([, hours, extra, minutes]) {
      const total = Number(hours ?? 0) * 60 + Number(extra ?? minutes ?? 0)
      return total >= 5 ? lasting(total) : null
    },
  },
]
