import type { Interval } from '../lib/busyTime'
import {
  addDays,
  civilDateMinutes,
  clockMinutes,
  dateOfDayNumber,
  dayNumber,
  minuteOfDay,
  minutesToTime,
  toDateKey,
} from '../lib/civilDate'
import { listIndex } from '../lib/longLists'
import { civilMinutes, type DoPatch, type RuzaRecord, validateRuzaRecord } from './records'

// When a Do was. Its times are civil ones: every day has 1440 minutes, that of a clock change too.

/** Only of a timed Do. */
export const doInterval = ({ date, startTime, endDate, endTime }: RuzaRecord): Interval => ({
  start: civilMinutes(date, startTime),
  end: civilMinutes(endDate, endTime),
})

/** The part of a timed Do that lies on one date. */
export interface DaySlice {
  startMinute: number
  endMinute: number
  durationMinutes: number
  clippedStart: boolean
  clippedEnd: boolean
}

export function ruzaDaySlice(record: RuzaRecord, date: string): DaySlice | null {
  const midnight = civilDateMinutes(date)
  if (record.timing !== 'timed' || midnight === null) return null
  const { start, end } = doInterval(record)
  const startMinute = Math.max(start - midnight, 0)
  const endMinute = Math.min(end - midnight, 1440)
  if (endMinute <= startMinute) return null
  return {
    startMinute,
    endMinute,
    durationMinutes: endMinute - startMinute,
    clippedStart: start < midnight,
    clippedEnd: end > midnight + 1440,
  }
}

/** Where an untimed Do stands. */
export interface DoPoint {
  date: string
  time: string
  startMinute: number
  endMinute: number
  point: true
}

/** Date and time of an instant: in UTC it stands at its local time, else at the time that is written. */
export function writtenMoment(stamp: string): { date: string; time: string } {
  if (!stamp.endsWith('Z')) return { date: stamp.slice(0, 10), time: stamp.slice(11, 16) }
  const moment = new Date(stamp)
  return { date: toDateKey(moment), time: minutesToTime(minuteOfDay(moment)) }
}

export function untimedDoPoint(record: RuzaRecord): DoPoint | null {
  if (record.timing !== 'untimed' || record.deleted || !validateRuzaRecord(record).ok) return null
  const { date, time } = writtenMoment(record.createdAt)
  const minute = clockMinutes(time) ?? 0
  return { date, time, startMinute: minute, endMinute: minute, point: true }
}

// Times that are written

const [firstDay, lastDay] = [dayNumber('0001-01-01'), dayNumber('9999-12-31')]

/** The date and its minute, of minutes that count from 1970-01-01 00:00. */
export function splitAbsoluteMinute(absoluteMinute: number): { date: string; minute: number } {
  const day = Math.floor(absoluteMinute / 1440)
  if (!Number.isSafeInteger(absoluteMinute) || day < firstDay || day > lastDay)
    throw new RangeError('Interval is outside the supported date range')
  return { date: dateOfDayNumber(day), minute: absoluteMinute - day * 1440 }
}

/** The interval between two minutes of a date. It may end on a later one. */
export function timedPatch(date: string, startMinute: number, endMinute: number) {
  const midnight = civilMinutes(date, '00:00')
  const [start, end] = [splitAbsoluteMinute(midnight + startMinute), splitAbsoluteMinute(midnight + endMinute)]
  return {
    timing: 'timed',
    date: start.date,
    startTime: minutesToTime(start.minute),
    endDate: end.date,
    endTime: minutesToTime(end.minute),
  } as const
}

/** What makes a timed Do of an untimed one that is drawn out to a minute of its day; null where it would have no length. */
export function intervalFromPoint({ date, startMinute }: DoPoint, minute: number): DoPatch | null {
  const drawnTo = Math.min(Math.max(Math.round(minute / 5) * 5, 0), 1440)
  if (drawnTo === startMinute) return null
  return timedPatch(date, Math.min(startMinute, drawnTo), Math.max(startMinute, drawnTo))
}

// Finding the Dos of a date

const severalDays = 'several days'

// By a day that is at most one away from any on which the Do lies. The time zone, which may change, isn't asked for.
const byNearbyDay = listIndex((record: RuzaRecord) => {
  if (!validateRuzaRecord(record).ok) return null
  const { timing, createdAt, date, endDate } = record
  if (timing === 'untimed') return createdAt.slice(0, 10)
  return endDate === date || dayNumber(String(endDate)) - dayNumber(date) <= 1 ? date : severalDays
})

/** The Dos that may lie on a date, found without examining those of all years. */
export function dosNear(date: string, records: RuzaRecord[]): RuzaRecord[] {
  const near = byNearbyDay(records)
  return [addDays(date, -1), date, addDays(date, 1), severalDays].flatMap(near.get)
}
