import { minutesToTime } from '../../../lib/civilDate'

// What an hour means that was named, with or without its part of the day.

/** An hour as it is named. Its part of the day may stand elsewhere in the title. */
export interface Clock {
  hour: number
  minute: number
  /** With its minutes. */
  isExact?: boolean
  /** "07" and "05:30" are what they say. */
  isPadded?: boolean
  /** "Halb 4", "quarter to 5": before the hour that is named. */
  isBefore?: boolean
  /** An hour by itself: "15:30", "5 Uhr", "5pm". */
  isClear?: boolean
  /** Its place in `partsOfDay`, or "am" and "pm". */
  part?: number | undefined
}

export const [am, pm] = [7, 8]

/** For each part of the day: the hour that it means by itself, from which hour to which one it is after noon, and what 12 is. */
type Part = [alone: number | null, from: number, to: number, twelve: number]
const parts: Part[] = [
  [0, 0, 0, 0],
  [null, 0, 0, 0],
  [9, 0, 0, 12],
  [12, 1, 6, 12],
  [14, 1, 12, 12],
  [18, 4, 12, 0],
  [21, 6, 12, 0],
  [null, 0, 0, 0],
  [null, 1, 12, 12],
]

/** "Tonight at 5", but "5 Uhr nachts". */
const night = 6
const englishNight: Part = [21, 5, 12, 0]

export function timeOfPart(part: number | undefined): string | undefined {
  const hour = part === undefined ? null : parts[part]?.[0]
  return typeof hour === 'number' ? minutesToTime(hour * 60) : undefined
}

/** Until when an hour without its part of the day is in the afternoon. With its minutes, only English counts so. */
function afternoonEnd({ isExact, isPadded }: Clock, isEnglish: boolean) {
  if (isPadded) return 0
  if (isEnglish) return isExact ? 6 : 8
  return isExact ? 0 : 6
}

/** Minutes of the day, or null for what is no hour. */
export function minutesOf(clock: Clock, isEnglish: boolean, otherPart?: number): number | null {
  const { hour, minute, ...how } = clock
  const part = how.part ?? otherPart
  const isOfTwelve = part === am || part === pm
  if (hour > 24 || minute > 59 || (hour === 24 && minute > 0) || (how.part && isOfTwelve && (hour < 1 || hour > 12)))
    return null
  const named = how.isBefore && !isEnglish ? (hour === 1 ? 12 : hour - 1) : hour % 24
  const [, from, to, twelve] = (part !== undefined && (isEnglish && part === night ? englishNight : parts[part])) || [
    null,
    1,
    afternoonEnd(clock, isEnglish),
    12,
  ]
  const started = named === 12 ? twelve : named >= from && named < to ? named + 12 : named
  return started * 60 + minute - (how.isBefore && isEnglish ? 60 : 0)
}

const is24Hour = ({ hour, isPadded }: Clock) => hour > 12 || Boolean(isPadded)

const rangeFrom = (start: number, minutes: number) =>
  minutes >= 1 && minutes <= 1440 ? { startTime: minutesToTime(start), duration: minutes } : null

/** Without a part of the day, the end is the next such hour: "von 5 bis 6:30", "von 5 bis 13", "von 22 bis 5". */
function plainRange(from: Clock, to: Clock) {
  const start = minutesOf(is24Hour(to) ? { ...from, isPadded: true } : from, false)
  const end = minutesOf({ ...to, isPadded: true }, false)
  if (start === null || end === null) return null
  const isFixed = is24Hour(to) || (to.isExact && is24Hour(from))
  const later = (isFixed ? [0, 1440] : [0, 720, 1440]).find(minutes => end + minutes > start)
  return later === undefined ? null : rangeFrom(start, end + later - start)
}

/** Null for what is no range. */
export function rangeOf(ends: [Clock, Clock], isEnglish: boolean, otherPart?: number) {
  // In English, "6:30" is in the evening where "from 5" is. If one end is of 24 hours, both are.
  const isPadded = ends.some(is24Hour)
  const [from, to] = isEnglish ? (ends.map(end => ({ ...end, isExact: false, isPadded })) as [Clock, Clock]) : ends
  const part = to.part ?? from.part ?? otherPart
  if (!isEnglish && part === undefined) return plainRange(from, to)
  const end = minutesOf(to, isEnglish, part)
  const start = minutesOf(from, isEnglish, part)
  if (start === null || end === null) return null
  // "10-2pm", "11 to 1 in the afternoon"
  const named = from.part === undefined && from.hour < 12 ? (from.hour % 12) * 60 + from.minute : start
  const other = isEnglish ? named : (minutesOf(from, isEnglish) ?? start)
  const begin = start < end || other >= end ? start : other
  // "Tomorrow evening from 8 to 12"
  const isNextHalf = end + 720 > begin && !to.isExact && otherPart !== undefined
  return rangeFrom(begin, end - begin + (begin < end ? 0 : isNextHalf ? 720 : 1440))
}
