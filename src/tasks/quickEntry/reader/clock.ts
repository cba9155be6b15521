import { minutesToTime, timeToMinutes } from '../../../lib/civilDate'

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
  /** The start of a range of mere numbers, which goes by the part of the day: "friday night 10-5", but not "from 10 to 5" */
  isBare?: boolean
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

const morning = 2
const afternoon = 4
export const evening = 5
/** "Tonight at 5", but "5 Uhr nachts". */
export const night = 6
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

const isOfTwelve = ({ part }: Clock) => part === am || part === pm

/** Minutes of the day, or null for what is no hour. */
export function minutesOf(clock: Clock, isEnglish: boolean, otherPart?: number): number | null {
  const { hour, minute, ...how } = clock
  const part = how.part ?? otherPart
  if (hour > 24 || minute > 59 || (hour === 24 && minute > 0) || (isOfTwelve(clock) && (hour < 1 || hour > 12)))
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

/** "24 Uhr" and "tonight at 12" end the day that was named: on it, midnight would be the one before. */
export function startOf(clock: Clock, isEnglish: boolean, dayPart?: number): string {
  const minutes = minutesOf(clock, isEnglish, dayPart) ?? 0
  const isLate = [clock.part, dayPart].some(part => part === evening || part === night)
  const endsDay = minutes === 0 && (clock.hour === 24 || (clock.hour === 12 && isLate))
  return minutesToTime(endsDay ? 1439 : minutes)
}

const is24Hour = ({ hour, isPadded }: Clock) => hour > 12 || Boolean(isPadded)
const isWorded = (clock: Clock) => clock.part !== undefined && !isOfTwelve(clock)

/** "Work friday 9-6", "night shift from 10 to 6", but "wedding saturday 11-07" */
export const isWholeShift = (from: Clock, to: Clock) =>
  from.hour > 8 && from.hour < 13 && (to.hour === 6 || to.hour === 7) && !to.isPadded

/** From which hour to which one breakfast, dinner and bedtime can be. */
const hoursOfOwnHalf = new Map([
  [morning, [4, 11]],
  [evening, [5, 10]],
  [night, [6, 11]],
])

/** "Dinner at 8", but "dinner 08:00", "dinner prep 9-14:00" and "dinner prep 9-11 in the morning" */
export function isInOwnHalf(part: number, from: Clock, to?: Clock): boolean {
  const [first = 0, last = 0] = hoursOfOwnHalf.get(part) ?? []
  const isSaid = from.isPadded || (to && (is24Hour(to) || to.part !== undefined))
  return !isSaid && from.hour >= first && from.hour <= last
}

interface Range {
  startTime: string
  duration: number
}

const rangeFrom = (start: number, minutes: number): Range | null =>
  minutes >= 1 && minutes <= 1440 ? { startTime: minutesToTime(start), duration: minutes } : null

/** An end without its part of the day is the next such hour: "晚上10点到6点". A start is the last one: "de 9 a 2 de la tarde". */
function nearRange(from: Clock, to: Clock, isEnglish: boolean, dayPart?: number) {
  const named = from.part ?? dayPart
  // "Friday afternoon 11-1"
  const part = named === afternoon && (from.hour === 10 || from.hour === 11) ? undefined : named
  const isByEnd = part === undefined && to.part !== undefined
  const start = minutesOf({ ...from, part, isPadded: from.isPadded || is24Hour(to) }, isEnglish)
  const end = minutesOf({ ...to, isPadded: true }, isEnglish)
  if (start === null || end === null) return null
  // The other one may be half a day later or earlier.
  const isSure = isByEnd ? is24Hour(from) : to.part !== undefined || is24Hour(to) || (to.isExact && is24Hour(from))
  const steps = isSure ? [0, 1440] : [isByEnd ? -720 : 0, 0, 720, 1440]
  const minutes = steps.map(step => end - start + step).find(length => length > 0) ?? 0
  return rangeFrom(isByEnd ? (end - minutes + 1440) % 1440 : start, minutes)
}

/** "From 5 to 6:30", "10-2pm". If one end is of 24 hours, both are. */
function englishRange(ends: [Clock, Clock], dayPart?: number) {
  const isPadded = ends.some(is24Hour)
  const [from, to] = ends.map(end => ({ ...end, isExact: false, isPadded })) as [Clock, Clock]
  const part = to.part ?? from.part ?? dayPart
  const end = minutesOf(to, true, part)
  const start = minutesOf(from, true, part)
  if (start === null || end === null) return null
  const named = from.part === undefined && from.hour < 12 ? (from.hour % 12) * 60 + from.minute : start
  const begin = start < end || named >= end ? start : named
  // "Tomorrow evening from 8 to 12"
  const isNextHalf = end + 720 > begin && to.part === undefined && dayPart !== undefined
  return rangeFrom(begin, end - begin + (begin < end ? 0 : isNextHalf ? 720 : 1440))
}

/** Null for what is no range. */
export function rangeOf(ends: [Clock, Clock], isEnglish: boolean, dayPart?: number): Range | null {
  const [from, to] = ends
  // "Tonight 10-6am", but "tonight 4-8pm"
  if (dayPart !== undefined && from.part === undefined && isOfTwelve(to)) {
    const range = rangeOf(ends, isEnglish)
    const isOvernight = range && timeToMinutes(range.startTime) + range.duration >= 1440
    return isOvernight ? nearRange(from, { ...to, part: undefined }, isEnglish, dayPart) : range
  }
  // "Party friday 4-8", but "choir thursday 7-9"
  const isLate = from.hour < 6 && to.hour > 7 && to.hour < 13
  const isNear = !isEnglish || ends.some(isWorded) || (from.isBare && (isLate || dayPart !== undefined))
  // "Party tonight 4-8", but "sleep tonight 1-8"
  const part = isEnglish && isLate && from.hour === 4 && dayPart === night ? undefined : dayPart
  return isNear ? nearRange(from, to, isEnglish, part) : englishRange(ends, dayPart)
}
