import { deviceTimeZone } from '../../lib/timeZone'
import { readText } from '../../platform/localStore'
import { type DialAlarm, type Place, readDialAlarm, readWeatherCoords } from '../../routines'

/** What the widgets show of the device itself. */
export interface DeviceFacts {
  /** -1 while unknown. */
  steps: number
  place: Place | null
  dialAlarm: DialAlarm
  timezone: string
}

/** The steps of a date, from what a shell has stored of one day. */
export function readStepsForDate(stored: string | null, date: string): number {
  try {
    const cache = JSON.parse(stored ?? '{}')
    return cache.date === date ? (cache.steps ?? -1) : -1
  } catch {
    return -1
  }
}

export const readDeviceFacts = (today: string): DeviceFacts => ({
  steps: readStepsForDate(readText('dar-adarave-steps-cache'), today),
  place: readWeatherCoords(),
  dialAlarm: readDialAlarm(),
  timezone: deviceTimeZone(),
})
