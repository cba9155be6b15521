import { dayAtNoon, minuteOfDay } from '../../lib/civilDate'
import {
  maxSunAltitude,
  moonAltitude,
  moonIllumination,
  type Place,
  type PolarState,
  sunAltitude,
  sunriseSunsetHour,
} from './sunMoon'

// The light of a day at a place, in minutes of the local day.

const stepMinutes = 4
const dayMinutes = 1440

const sinOf = (angle: number) => Math.sin((angle * Math.PI) / 180)
const rounded = (value: number, digits: number) => Number(value.toFixed(digits))

export interface SunTimes {
  sunriseMin: number | null
  sunsetMin: number | null
  polar: PolarState | null
}

export function sunTimesForDate(date: string, place: Place): SunTimes {
  const [sunrise, sunset] = [sunriseSunsetHour(date, place, true), sunriseSunsetHour(date, place, false)]
  // On the first day of the polar summer, the sun still rises; on the last day of its winter, it sets.
  if (typeof sunrise === 'string') return { sunriseMin: null, sunsetMin: null, polar: sunrise }
  if (typeof sunset === 'string') return { sunriseMin: null, sunsetMin: null, polar: sunset }
  const minuteOf = (hour: number) => minuteOfDay(new Date(Date.parse(date) + hour * 3_600_000))
  return { sunriseMin: minuteOf(sunrise), sunsetMin: minuteOf(sunset), polar: null }
}

/** From sunrise to sunset. Far from the meridian of the time zone, the sun may set after midnight. */
function daylightSpan({ sunriseMin, sunsetMin, polar }: SunTimes): [start: number, end: number] | null {
  if (polar === 'day') return [0, dayMinutes]
  if (polar || sunriseMin === null || sunsetMin === null) return null
  return [sunriseMin, sunsetMin > sunriseMin ? sunsetMin : sunsetMin + dayMinutes]
}

export function isDaylightMinute(sunTimes: SunTimes): (minute: number) => boolean {
  const [start, end] = daylightSpan(sunTimes) ?? [0, 0]
  return minute => (minute >= start && minute < end) || minute + dayMinutes < end
}

export const peakUvIndex = (hours: Record<number, { uv?: number }> | undefined): number | null =>
  Object.values(hours ?? {}).reduce<number | null>(
    (peak, { uv = Number.NaN }) => (Number.isFinite(uv) ? Math.max(peak ?? uv, uv) : peak),
    null,
  )

/** How strong the sun is, from 0 to 1 for the highest that it comes to stand at the place. */
function sunStrength(date: string, place: Place): (minute: number) => number {
  const peak = sinOf(maxSunAltitude(place.lat)) || 1
  return minute => Math.min(1, Math.max(0, sinOf(sunAltitude(date, place, minute))) / peak)
}

const moonStrength = (altitude: number) => Math.min(1, sinOf(altitude) / sinOf(45))

export interface SunBand {
  startMin: number
  endMin: number
  opacity: number
}

/** The daylight in steps, stronger towards noon and under a high UV index. Steps may go on after midnight. */
export function sunBands(date: string, place: Place | null, sunTimes: SunTimes, peakUv: number | null): SunBand[] {
  const span = daylightSpan(sunTimes)
  if (!place || !span) return []
  const [start, end] = span
  const strengthAt = sunStrength(date, place)
  const uvScale = peakUv === null ? 1 : Math.min(1, Math.max(0.4, peakUv / 8))
  return Array.from({ length: Math.ceil((end - start) / stepMinutes) }, (_, step) => {
    const startMin = start + step * stepMinutes
    const endMin = Math.min(end, startMin + stepMinutes)
    return { startMin, endMin, opacity: 0.05 + 0.15 * strengthAt((startMin + endMin) / 2) * uvScale }
  })
}

interface MoonStep {
  startMin: number
  endMin: number
  alt: number
  opacity: number
}

export interface Moonlight {
  steps: MoonStep[]
  /** Where the moon is drawn; null when it is never up for long in the dark. */
  glyphMin: number | null
  fraction: number
  waxing: boolean
}

const momentOf = (date: string, minute: number) => {
  const noon = dayAtNoon(date)
  return new Date(noon.getFullYear(), noon.getMonth(), noon.getDate(), 0, minute)
}

/** The moon while it is up and the sun is not. */
export function moonSteps(date: string, place: Place | null, sunTimes: SunTimes): Moonlight {
  if (!place) return { steps: [], glyphMin: null, fraction: 0, waxing: true }
  const { fraction, waxing } = moonIllumination(dayAtNoon(date))
  const isDaylight = isDaylightMinute(sunTimes)
  const steps: MoonStep[] = []
  for (let startMin = 0; startMin < dayMinutes; startMin += stepMinutes) {
    const middle = startMin + stepMinutes / 2
    const alt = isDaylight(middle) ? 0 : moonAltitude(momentOf(date, middle), place)
    if (alt <= 0) continue
    const opacity = rounded((0.012 + 0.188 * moonStrength(alt)) * fraction, 4)
    steps.push({ startMin, endMin: startMin + stepMinutes, alt, opacity })
  }
  return { steps, glyphMin: moonGlyphMinute(steps), fraction, waxing }
}

/** The highest point of the moon's way, away from the ends of the run of steps that it lies in. */
function moonGlyphMinute(steps: MoonStep[]): number | null {
  const [shortestRun, edge] = [60, 12]
  const runs: { startMin: number; endMin: number; peak: MoonStep }[] = []
  for (const step of steps) {
    const run = runs.at(-1)
    if (run?.endMin !== step.startMin) runs.push({ startMin: step.startMin, endMin: step.endMin, peak: step })
    else {
      run.endMin = step.endMin
      if (step.alt > run.peak.alt) run.peak = step
    }
  }
  const [highest] = runs.filter(run => run.endMin - run.startMin >= shortestRun).sort((a, b) => b.peak.alt - a.peak.alt)
  if (!highest) return null
  const peakMin = highest.peak.startMin + stepMinutes / 2
  return Math.min(highest.endMin - edge, Math.max(highest.startMin + edge, peakMin))
}

interface DaySky extends SunTimes {
  /** The light of each hour, from 0 to 1. */
  hours: { sun: number; moon: number }[]
  moon: { fraction: number; waxing: boolean; glyphMin: number | null }
  southern: boolean
}

/** The day's light in few figures, for the phone's widgets. */
export function buildDaySky(date: string, place: Place | null): DaySky | null {
  if (!place) return null
  const sunTimes = sunTimesForDate(date, place)
  const isDaylight = isDaylightMinute(sunTimes)
  const strengthAt = sunStrength(date, place)
  const { fraction, waxing, glyphMin } = moonSteps(date, place, sunTimes)
  const hours = Array.from({ length: 24 }, (_, hour) => {
    const middle = hour * 60 + 30
    const altitude = isDaylight(middle) ? 0 : moonAltitude(momentOf(date, middle), place)
    const moon = altitude > 0 ? moonStrength(altitude) * fraction : 0
    return { sun: rounded(strengthAt(middle), 3), moon: rounded(moon, 3) }
  })
  return { ...sunTimes, hours, moon: { fraction: rounded(fraction, 3), waxing, glyphMin }, southern: place.lat < 0 }
}
