import { dayNumber } from '../../lib/civilDate'
import { type Property, paramOf } from './properties'
import { type ClockTime, clockAt, deviceZone, utc, type Zone, zonedTimeToInstant, zoneNamed } from './zones'

// What DTSTART, DUE, EXDATE and their like say.

export interface IcsTime {
  day: number
  /** Null for a whole day. */
  minute: number | null
  /** None for a time that is the same on the clocks of every device, or in a zone that nobody knows. */
  zone?: Zone
}

export type ZoneOf = (name: string) => Zone | undefined

const isDate = (property: Property) => paramOf(property, 'VALUE')?.toUpperCase() === 'DATE'

/** Undefined when it can't be read. */
export function readTime(property: Property, zoneOf: ZoneOf = zoneNamed): IcsTime | undefined {
  const [, year, month, date, hour, minute, sign] =
    property.value.match(/^(\d{4})(\d\d)(\d\d)(?:$|T([01]\d|2[0-3])([0-5]\d)\d\d(Z?))/) ?? []
  const day = dayNumber(`${year}-${month}-${date}`)
  if (Number.isNaN(day)) return undefined
  if (hour === undefined || isDate(property)) return { day, minute: null }
  const zone = sign ? utc : zoneOf(paramOf(property, 'TZID') ?? '')
  return { day, minute: Number(hour) * 60 + Number(minute), zone }
}

/** Of a list, those that can be read. */
export const readTimes = (property: Property, zoneOf: ZoneOf): IcsTime[] =>
  property.value.split(',').flatMap(value => readTime({ ...property, value: value.trim() }, zoneOf) ?? [])

/** When it is on the clocks of a zone, by default the device's. A whole day is the same everywhere. */
export function timeIn({ day, minute, zone }: IcsTime, shown?: Zone): ClockTime {
  if (minute === null || zone === shown) return { day, minute: minute ?? 0 }
  return clockAt(zonedTimeToInstant({ day, minute }, zone ?? deviceZone), shown ?? deviceZone)
}

/** None for a whole day, and for what is at the same time on every clock. */
export const instantOf = ({ day, minute, zone }: IcsTime) =>
  minute === null || !zone ? undefined : new Date(zonedTimeToInstant({ day, minute }, zone)).toISOString()

/** What an exception names, on the clock of its series. In UTC that may be the day before or after. */
export function timeInSeries({ day, minute, zone }: IcsTime, start: IcsTime): Omit<IcsTime, 'zone'> {
  if (minute === null || start.minute === null) return { day, minute: start.minute }
  return zone ? timeIn({ day, minute, zone }, start.zone) : { day, minute }
}

export const dayInSeries = (exception: IcsTime, start: IcsTime) => timeInSeries(exception, start).day

/** Whole minutes; undefined for what isn't longer than nothing. */
export function parseIcsDuration(text: string): number | undefined {
  const parts = text.trim().match(/^\+?P(?:(\d+)W)?(?:(\d+)D)?(?:T(?:(\d+)H)?(?:(\d+)M)?(?:(\d+)S)?)?$/)
  const [weeks = 0, days = 0, hours = 0, minutes = 0, seconds = 0] = (parts ?? [])
    .slice(1)
    .map(part => Number(part ?? 0))
  return weeks * 10080 + days * 1440 + hours * 60 + minutes + Math.round(seconds / 60) || undefined
}
