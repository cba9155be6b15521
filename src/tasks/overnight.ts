import { daysUntil, timeToMinutes } from '../lib/civilDate'
import { type DayPart, dayPart } from '../lib/dayParts'
import { usualMinutes } from '../lib/usualMinutes'
import type { Task } from './records'

// What begins late may last past midnight. It belongs to the day of its start, and takes time of the next one.

type Timed = Pick<Task, 'date' | 'startTime' | 'duration'>

const daysBefore = ({ date }: Timed, day: string) => -(daysUntil(date ?? undefined, day) ?? 0)
const lengthOf = ({ duration }: Timed) => duration || usualMinutes

/** When a timed item ends, in minutes of a day; below 0 if that was before it. */
export const endOnDay = (item: Timed, day: string) =>
  timeToMinutes(item.startTime) + lengthOf(item) - daysBefore(item, day) * 1440

/** The hours that it takes of a later day. */
export const partOnDay = (item: Timed, day: string): DayPart =>
  dayPart(timeToMinutes(item.startTime), lengthOf(item), daysBefore(item, day))
