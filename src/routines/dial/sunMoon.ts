import { dayAtNoon, dayNumber } from '../../lib/civilDate'

// Where the sun and the moon stand, exact to a few minutes. Angles are in degrees, north and east positive.

export interface Place {
  lat: number
  lon: number
}

const radians = Math.PI / 180
const sin = (angle: number) => Math.sin(angle * radians)
const cos = (angle: number) => Math.cos(angle * radians)
const tan = (angle: number) => Math.tan(angle * radians)
// Rounding may push a ratio just past 1.
const asin = (ratio: number) => Math.asin(Math.min(1, Math.max(-1, ratio))) / radians
const acos = (ratio: number) => Math.acos(Math.min(1, Math.max(-1, ratio))) / radians
const atan2 = (y: number, x: number) => Math.atan2(y, x) / radians
const within = (value: number, circle: number) => ((value % circle) + circle) % circle

const earthRadiusKm = 6371
const sunDistanceKm = 149_598_000
const eclipticTilt = 23.4397
const noon2000 = Date.UTC(2000, 0, 1, 12)

const daysSinceJ2000 = (moment: Date) => (moment.getTime() - noon2000) / 86_400_000

/** On the sky: right ascension and declination. */
interface Position {
  ra: number
  dec: number
  distanceKm: number
}

const fromEcliptic = (lon: number, lat: number, distanceKm: number): Position => ({
  ra: atan2(sin(lon) * cos(eclipticTilt) - tan(lat) * sin(eclipticTilt), cos(lon)),
  dec: asin(sin(lat) * cos(eclipticTilt) + cos(lat) * sin(eclipticTilt) * sin(lon)),
  distanceKm,
})

function sunPosition(days: number): Position {
  const anomaly = 357.5291 + 0.98560028 * days
  const center = 1.9148 * sin(anomaly) + 0.02 * sin(2 * anomaly) + 0.0003 * sin(3 * anomaly)
  return fromEcliptic(anomaly + center + 102.9372 + 180, 0, sunDistanceKm)
}

/** The largest terms of the lunar theory. */
function moonPosition(days: number): Position {
  const meanLongitude = 218.316 + 13.176396 * days
  const anomaly = 134.963 + 13.064993 * days
  const latitudeArgument = 93.272 + 13.22935 * days
  const elongation = 297.85 + 12.190749 * days
  const sunAnomaly = 357.529 + 0.98560028 * days
  const longitude =
    meanLongitude +
    6.289 * sin(anomaly) +
    1.274 * sin(2 * elongation - anomaly) +
    0.658 * sin(2 * elongation) +
    0.214 * sin(2 * anomaly) -
    0.186 * sin(sunAnomaly) -
    0.114 * sin(2 * latitudeArgument)
  const latitude =
    5.128 * sin(latitudeArgument) + 0.281 * sin(anomaly + latitudeArgument) - 0.278 * sin(latitudeArgument - anomaly)
  const distanceKm = 385_001 - 20_905 * cos(anomaly) - 3699 * cos(2 * elongation - anomaly) - 2956 * cos(2 * elongation)
  return fromEcliptic(longitude, latitude, distanceKm)
}

/** Above the horizon, as seen from the ground and not from the middle of the earth. */
export function moonAltitude(moment: Date, { lat, lon }: Place): number {
  const days = daysSinceJ2000(moment)
  const moon = moonPosition(days)
  const hourAngle = 280.16 + 360.9856235 * days + lon - moon.ra
  const altitude = asin(sin(lat) * sin(moon.dec) + cos(lat) * cos(moon.dec) * cos(hourAngle))
  return altitude - asin((earthRadiusKm / moon.distanceKm) * cos(altitude))
}

/** `fraction`: the lit share of the disc. `phase`: 0 new moon, 0.25 first quarter, 0.5 full moon. */
export function moonIllumination(moment: Date): { fraction: number; phase: number; waxing: boolean } {
  const days = daysSinceJ2000(moment)
  const [sun, moon] = [sunPosition(days), moonPosition(days)]
  const apart = sun.ra - moon.ra
  const elongation = acos(sin(sun.dec) * sin(moon.dec) + cos(sun.dec) * cos(moon.dec) * cos(apart))
  const phaseAngle = atan2(sun.distanceKm * sin(elongation), moon.distanceKm - sun.distanceKm * cos(elongation))
  const litSide = atan2(
    cos(sun.dec) * sin(apart),
    sin(sun.dec) * cos(moon.dec) - cos(sun.dec) * sin(moon.dec) * cos(apart),
  )
  const phase = 0.5 + (0.5 * phaseAngle * (litSide < 0 ? -1 : 1)) / 180
  return { fraction: (1 + cos(phaseAngle)) / 2, phase, waxing: phase < 0.5 }
}

const dayOfYear = (date: string) => dayNumber(date) - dayNumber(`${date.slice(0, 4)}-01-01`) + 1

/** "day": the sun does not set. "night": it does not rise. */
export type PolarState = 'day' | 'night'

/** The sun's upper edge on the horizon, with refraction. */
const horizonZenith = 90.833

/** The hour in UTC, from 0 to 24: it may belong to the day before or after the local one. */
export function sunriseSunsetHour(date: string, { lat, lon }: Place, rising: boolean): number | PolarState {
  const time = dayOfYear(date) + ((rising ? 6 : 18) - lon / 15) / 24
  const anomaly = 0.9856 * time - 3.289
  const longitude = within(anomaly + 1.916 * sin(anomaly) + 0.02 * sin(2 * anomaly) + 282.634, 360)
  const ascension = within(atan2(0.91764 * sin(longitude), cos(longitude)), 360)
  const sinDec = 0.39782 * sin(longitude)
  const cosHourAngle = (cos(horizonZenith) - sinDec * sin(lat)) / (cos(asin(sinDec)) * cos(lat))
  if (cosHourAngle > 1) return 'night'
  if (cosHourAngle < -1) return 'day'
  const hourAngle = rising ? 360 - acos(cosHourAngle) : acos(cosHourAngle)
  return within((hourAngle + ascension - lon) / 15 - 0.06571 * time - 6.622, 24)
}

/** The sun's altitude at a minute of the local day. */
export function sunAltitude(date: string, { lat, lon }: Place, minute: number): number {
  const day = dayOfYear(date)
  const declination = -23.44 * cos((360 / 365) * (day + 10))
  const season = (360 / 365) * (day - 81)
  const equationOfTime = 9.87 * sin(2 * season) - 7.53 * cos(season) - 1.5 * sin(season)
  const zoneMeridian = -dayAtNoon(date).getTimezoneOffset() / 4
  const hourAngle = (minute + 4 * (lon - zoneMeridian) + equationOfTime) / 4 - 180
  return asin(sin(declination) * sin(lat) + cos(declination) * cos(lat) * cos(hourAngle))
}

/** The highest that the sun comes to stand in the year. */
export const maxSunAltitude = (lat: number) => Math.min(90, 90 - Math.abs(lat) + 23.44)
