import { minutesToTime } from './civilDate'

// What lasts past midnight stands on each day that it covers, with the hours that it takes there.

/** On how many days something is that begins at a minute of the first one. */
export const countDays = (start: number, length: number) => Math.max(1, Math.ceil((start + length) / 1440))

export interface DayPart {
  startTime: string
  duration: number
  beganEarlier?: boolean
  endsLater?: boolean
}

/** `day`: 0 for the first. */
export function dayPart(start: number, length: number, day: number): DayPart {
  const from = day > 0 ? 0 : start
  const end = start + length - day * 1440
  return {
    startTime: minutesToTime(from),
    duration: Math.min(1440, end) - from,
    beganEarlier: day > 0 || undefined,
    endsLater: end > 1440 || undefined,
  }
}
