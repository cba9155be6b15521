/*
 * Turns what somebody typed into coordinates, and coordinates into the weather to show. findPlace
 * asks the postcode service first if the text looks like a postcode, then falls back to the search
 * by name. fetchForecast takes the place found, and readForecast reshapes the service's parallel
 * columns into one record per day and hour. Nothing is remembered between calls, and a failed
 * forecast request is left for the caller to handle.
 */
import type english from '../../public/locales/en/translation.json'
import { i18n, resolveUiLanguage } from '../core'
import { deviceTimeZone } from '../lib/timeZone'
import { fetchJson } from '../platform/http'
import { outsideServices } from '../platform/outsideServices'

// Finds a place by name or postcode, and its weather.

export type TemperatureUnit = 'fahrenheit' | 'celsius'

/**
 * The time zone comes from the search by name alone. For a postcode it is missing, and
 * fetchForecast uses the device's.
 */
export interface Place {
  latitude: number
  longitude: number
  timeZone?: string
}

type WeatherCondition = keyof typeof english.app.weatherConditions

/**
 * '--' marks a temperature that the service didn't tell.
 */
type Degrees = number | '--'

interface ForecastDay {
  date: string
  high: Degrees
  low: Degrees
  icon: string
  code: number
}

interface HourWeather {
  temp: number
  code: number
  /** The UV index. */
  uv?: number
}

export interface Weather {
  /** The unit in which all temperatures were asked for, which may no longer be the user's. */
  unit?: TemperatureUnit
  temp: Degrees
  condition: WeatherCondition
  icon: string
  high: Degrees
  low: Degrees
  forecast: ForecastDay[]
  /** By date and hour of the day. */
  hourlyByDate?: Record<string, Record<number, HourWeather>>
}

/**
 * No code occurs in two rows, so their order doesn't matter. Three rows share partlyCloudy and
 * differ in the icon.
 */
const weatherCodes: [codes: number[], icon: string, condition: WeatherCondition][] = [
  [[0], '☀️', 'clear'],
  [[1], '🌤️', 'partlyCloudy'],
  [[2], '⛅', 'partlyCloudy'],
  [[3], '☁️', 'partlyCloudy'],
  [[45, 48], '🌁', 'foggy'],
  [[51, 53, 55], '🌦️', 'rainy'],
  [[56, 57, 66, 67], '🌧️', 'cloudy'],
  [[61, 63, 65, 80, 81, 82], '🌧️', 'rainy'],
  [[71, 73, 75, 77, 85, 86], '🌨️', 'snowy'],
  [[95, 96, 99], '⛈️', 'stormy'],
]
const weatherOfCode = (code: number) => weatherCodes.find(([codes]) => codes.includes(code))

export const weatherCondition = (code: number) => weatherOfCode(code)?.[2] ?? 'cloudy'

/**
 * The warning is given here and not in weatherCondition, so asking for both the icon and the
 * condition of a code warns once.
 */
export function weatherIcon(code: number): string {
  const icon = weatherOfCode(code)?.[1]
  if (!icon) console.warn('Unknown weather code:', code)
  return icon ?? '☁️'
}

const address = (base: string, path: string, query: Record<string, string>) =>
  `${base}${path}?${new URLSearchParams(query)}`

/** In the Americas and the Pacific, five digits are a ZIP code. Elsewhere, the planner's language proposes its country's. */
function postcodeCountry(): string | undefined {
  // The time zone goes before the language: in America/Chicago, Spanish still gives 'us'.
  if (/^(America|Pacific)\//.test(deviceTimeZone())) return 'us'
  // Maximizing adds the likeliest region to a bare language: 'fr' becomes fr-Latn-FR and gives
  // 'fr', while 'en' gives 'us'. Without a region the result is undefined, and findPostcode takes
  // its default.
  return new Intl.Locale(resolveUiLanguage(i18n.language)).maximize().region?.toLowerCase()
}

async function findPostcode(postcode: string, country = 'us'): Promise<Place | null> {
  const answer = (await fetchJson(`${outsideServices.zipCodes}/${country}/${postcode}`)) as {
    places?: { latitude: string; longitude: string }[]
  } | null
  const place = answer?.places?.[0]
  return place ? { latitude: Number(place.latitude), longitude: Number(place.longitude) } : null
}

async function findName(name: string): Promise<Place | null> {
  const query = { name, count: '1', language: 'en', format: 'json' }
  const answer = (await fetchJson(address(outsideServices.places, '/v1/search', query))) as {
    results?: { latitude: number; longitude: number; timezone?: string }[]
  } | null
  const place = answer?.results?.[0]
  return place ? { latitude: place.latitude, longitude: place.longitude, timeZone: place.timezone } : null
}

/** Null for a place that nobody knows; fails when it could not be asked for. */
export async function findPlace(location: string): Promise<Place | null> {
  // '90210-1234' gives '90210' and '-1234', and the addition settles that it is a US code. '9021'
  // doesn't match, so both stay undefined and only the name is searched.
  const [, postcode, zipAddition] = location.match(/^(\d{5})(-\d{4})?$/) ?? []
  let failure: unknown
  if (postcode) {
    try {
      const place = await findPostcode(postcode, zipAddition ? 'us' : postcodeCountry())
      if (place) return place
    } catch (error) {
      // Held back, as the search by name may still find the place.
      failure = error
    }
  }
  const place = await findName(location)
  // With one service unreachable, an empty search doesn't prove that the place is unknown.
  if (!place && failure) throw failure
  return place
}

/** The service's columns; a value that it can't tell is null. */
type Column = (number | null)[]
interface ForecastAnswer {
  current?: { temperature_2m: number; weather_code: number }
  daily?: { time: string[]; temperature_2m_max: Column; temperature_2m_min: Column; weather_code: Column }
  hourly?: { time: string[]; temperature_2m: Column; weather_code: Column; uv_index?: Column }
}

/**
 * The check is for a number and not for truth, so 0 degrees stays 0.
 */
const degrees = (value: number | null | undefined): Degrees => (typeof value === 'number' ? Math.round(value) : '--')

function readHours(hourly: NonNullable<ForecastAnswer['hourly']>) {
  const dates: Record<string, Record<number, HourWeather>> = {}
  hourly.time.forEach((time, index) => {
    // '2024-05-01T13:00' splits into the date and '13:00', of which parseInt keeps 13 as the key.
    const [date = '', clock = ''] = time.split('T')
    const temp = hourly.temperature_2m[index] ?? null
    const code = hourly.weather_code[index] ?? null
    const uv = hourly.uv_index?.[index] ?? null
    // Compared with null, since 0 is both a valid temperature and the code for clear.
    if (temp === null || code === null) return
    dates[date] ??= {}
    dates[date][Number.parseInt(clock, 10)] = { temp: Math.round(temp), code, ...(uv !== null && { uv }) }
  })
  return dates
}

function readDays(daily: NonNullable<ForecastAnswer['daily']>): ForecastDay[] {
  return daily.time.map((date, index) => {
    // -1 is in no row of weatherCodes, so the day gets the cloud icon and a warning.
    const code = daily.weather_code[index] ?? -1
    return {
      date,
      high: degrees(daily.temperature_2m_max[index]),
      low: degrees(daily.temperature_2m_min[index]),
      icon: weatherIcon(code),
      code,
    }
  })
}

/** Null when the answer holds no weather. */
export function readForecast({ current, daily, hourly }: ForecastAnswer): Weather | null {
  if (!current || !daily) return null
  // The first day supplies the high and low beside the current temperature; the forecast starts
  // with the day after. Six days asked for thus leave five.
  const [today, ...nextDays] = readDays(daily)
  if (!today) return null
  return {
    temp: degrees(current.temperature_2m),
    condition: weatherCondition(current.weather_code),
    icon: weatherIcon(current.weather_code),
    high: today.high,
    low: today.low,
    forecast: nextDays,
    hourlyByDate: hourly ? readHours(hourly) : {},
  }
}

export async function fetchForecast(place: Place, unit: TemperatureUnit): Promise<Weather | null> {
  const query = {
    latitude: String(place.latitude),
    longitude: String(place.longitude),
    current: 'temperature_2m,weather_code',
    daily: 'temperature_2m_max,temperature_2m_min,weather_code',
    hourly: 'temperature_2m,weather_code,uv_index',
    temperature_unit: unit,
    timezone: place.timeZone ?? deviceTimeZone(),
    forecast_days: '6',
  }
  const answer = await fetchJson(address(outsideServices.forecast, '/v1/forecast', query))
  const forecast = readForecast((answer ?? {}) as ForecastAnswer)
  // The unit travels with the figures, because the setting may change while they are still shown.
  return forecast && { ...forecast, unit }
}
