import { deviceTimeZone } from '../../lib/timeZone'
import { fetchJson } from '../../platform/http'
import { outsideServices } from '../../platform/outsideServices'

// The temperature that an entry is written at, looked up only when the user asks for it. Failures are texts for them.

interface Position {
  latitude: number
  longitude: number
}

export interface City extends Position {
  name: string
  /** The region and the country. */
  region: string
  timeZone?: string
}

/** What a look-up adds to an entry; the position isn't kept. */
interface MeasuredWeather {
  weather: string
  timeZone: string
  weatherCapturedAt: string
}

const unavailable = '天气服务暂时不可用。可以手动填写，不影响保存日记。'

async function fetchWeatherJson(address: string, signal: AbortSignal): Promise<unknown> {
  // What the browser says of a service that can't be reached is English, and tells the user nothing.
  const answer = await fetchJson(address, { credentials: 'omit', redirect: 'error', signal }).catch(() => null)
  if (answer === null) throw new Error(unavailable)
  return answer
}

interface FoundPlace {
  name: string
  admin1?: string
  country?: string
  latitude?: number
  longitude?: number
  timezone?: string
}

export async function searchCities(name: string, signal: AbortSignal): Promise<City[]> {
  const trimmed = name.trim()
  if (trimmed.length < 2) throw new Error('请输入至少两个字的城市名称。')
  const query = new URLSearchParams({ name: trimmed, count: '6', language: 'zh', format: 'json' })
  const answer = await fetchWeatherJson(`${outsideServices.places}/v1/search?${query}`, signal)
  const { results = [] } = answer as { results?: FoundPlace[] }
  return results.flatMap(({ name, admin1, country, latitude, longitude, timezone }) =>
    isCoordinate(latitude, 90) && isCoordinate(longitude, 180)
      ? [{ name, region: [admin1, country].filter(Boolean).join(' · '), latitude, longitude, timeZone: timezone }]
      : [],
  )
}

const isCoordinate = (value: unknown, limit: number): value is number =>
  Number.isFinite(value) && Math.abs(value as number) <= limit

export async function fetchCurrentTemperature(
  { latitude, longitude, timeZone }: Position & { timeZone?: string },
  signal: AbortSignal,
): Promise<MeasuredWeather> {
  if (!isCoordinate(latitude, 90) || !isCoordinate(longitude, 180)) throw new Error('定位信息不正确。')
  const query = new URLSearchParams({
    // A kilometre is near enough for the weather, and tells less of where the user is.
    latitude: latitude.toFixed(2),
    longitude: longitude.toFixed(2),
    current: 'temperature_2m,weather_code',
    timezone: 'auto',
    forecast_days: '1',
  })
  const answer = await fetchWeatherJson(`${outsideServices.forecast}/v1/forecast?${query}`, signal)
  const { current, timezone } = answer as { current?: { temperature_2m?: number }; timezone?: string }
  const temperature = current?.temperature_2m
  if (typeof temperature !== 'number' || !Number.isFinite(temperature)) {
    throw new Error('暂时没有温度数据，请手动填写。')
  }
  return {
    weather: `${Math.round(temperature)}°C`,
    timeZone: timezone || timeZone || deviceTimeZone(),
    weatherCapturedAt: new Date().toISOString(),
  }
}

export async function readDevicePosition(): Promise<Position> {
  if (!navigator.geolocation) throw new Error('当前设备不支持定位，请搜索城市。')
  return new Promise((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve({ latitude: coords.latitude, longitude: coords.longitude }),
      () => reject(new Error('定位未授权或暂时不可用，请搜索城市，仍然可以保存日记。')),
      { enableHighAccuracy: false, timeout: 12_000, maximumAge: 5 * 60_000 },
    )
  })
}
