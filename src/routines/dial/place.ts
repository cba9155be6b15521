import { readText } from '../../platform/localStore'
import type { Place } from './sunMoon'

/** Where the user wants the weather of: the sun and the moon stand by it, too. */
export function readWeatherCoords(): Place | null {
  try {
    const { lat, lon }: Record<string, unknown> = JSON.parse(readText('dar-adarave-weather-coords') ?? '{}')
    return Number.isFinite(lat) && Number.isFinite(lon) ? { lat: Number(lat), lon: Number(lon) } : null
  } catch {
    return null
  }
}
