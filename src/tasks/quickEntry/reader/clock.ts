import { minutesToTime } from '../../../lib/civilDate'

// What an hour means that was named, with or without its part of the day.

/** An hour as it is named. Its part of the day may stand elsewhere in the title. */
export interface Clock {
  hour: number
  minute: number
  /** With its minutes. */
  isExact?: boolean
  /** "4 30", which is after noon where "4:30" isn't. */
  isSpaced?: boolean
  /** "07" and "05:30" are what they say. */
  isPadded?: boolean
  /** "Halb 4", "quarter to 5": before the hour that is named. */
  isBefore?: boolean
  /** An hour by itself: "15:30", "5 Uhr", "5pm". */
  isClear?: boolean
  /** "Thursday 7-9 choir" may be in the morning or in the evening. */
  needsPart?: boolean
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
export const noon = 3
const afternoon = 4
export const evening = 5
export const night = 6

export function timeOfPart(part: number | undefined): string | undefined {
  const hour = part === undefined ? null : parts[part]?.[0]
  return typeof hour === 'number' ? minutesToTime(hour * 60) : undefined
}

/** Until when an hour without its part of the day is in the afternoon. With its minutes, only English counts so. */
function afternoonEnd({ isExact, isPadded, isSpaced }: Clock, isEnglish: boolean) {
  if (isPadded) return 0
  if (isEnglish) return isExact ? 6 : 8
  return isExact && !isSpaced ? 0 : 6
}

const isOfTwelve = ({ part }: Clock) => part === am || part === pm

/** Minutes of the day, or null for what is no hour. */
export function minutesOf(clock: Clock, isEnglish: boolean, otherPart?: number): number | null {
  const { hour, minute, ...how } = clock
  const part = how.part ?? otherPart
  if (hour > 24 || minute > 59 || (hour === 24 && minute > 0) || (isOfTwelve(clock) && (hour < 1 || hour > 12)))
    return null
  const named = how.isBefore && !isEnglish ? (hour === 1 ? 12 : hour - 1) : hour % 24
  // "Tonight at 5", but "5 Uhr nachts"
  const ownPart = part === undefined ? undefined : parts[isEnglish && part === night ? evening : part]
  const [, from, to, twelve] = ownPart ?? [null, 1, afternoonEnd(clock, isEnglish), 12]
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

/** In English, "5-12" and "6:30-7:30" begin after noon, but "7-9", "7:15-8" and "6-2" in the morning. */
const isEarly = (start: number, end: number) => start >= 300 && (end <= start || end > (start < 360 ? 720 : 479))

/** An end without its part of the day is the next such hour: "9am to 12". Such a start is the last one: "10-2pm". */
export function rangeOf([from, last]: [Clock, Clock], isEnglish: boolean, dayPart?: number) {
  // None in "tomorrow morning dentist, work 2 to 10 at night" and "tomorrow morning 12-2am"
  const isMorningHour = from.hour !== 12 && (from.hour > 4 || dayPart !== morning)
  // "Tomorrow morning 10-12am", "Samstag morgens 10 bis 11 Uhr abends", but "tomorrow morning 9-5pm"
  const isFromMorning = isMorningHour && (from.part ?? dayPart ?? noon) < noon && last.part !== pm
  const to = isFromMorning && last.part === am ? { ...last, part: undefined } : last
  const isByEnd = from.part === undefined && to.part !== undefined && !isFromMorning
  const named = isByEnd ? undefined : (from.part ?? dayPart)
  // "Friday afternoon 11-1"
  const part = named === afternoon && (from.hour === 10 || from.hour === 11) ? undefined : named
  const asWritten = minutesOf({ ...from, part, isPadded: true }, isEnglish)
  const end = minutesOf({ ...to, isPadded: true }, isEnglish)
  if (asWritten === null || end === null || (isEnglish && from.needsPart && part === undefined)) return null
  const isPadded = from.isPadded || is24Hour(to) || (isEnglish && isEarly(asWritten, end))
  const start = minutesOf({ ...from, part, isPadded, isExact: from.isExact && !isEnglish }, isEnglish) ?? 0
  // The other one may be half a day later or earlier.
  const isSure = isByEnd
    ? is24Hour(from)
    : from.hour === 0 || to.part !== undefined || is24Hour(to) || (to.isExact && is24Hour(from))
  const steps = isSure ? [0, 1440] : [-720, 0, 720, 1440]
  const duration = steps.map(step => end - start + step).find(length => length > 0) ?? 1440
  return { startTime: minutesToTime(isByEnd ? (end - duration + 1440) % 1440 : start), duration }
}
