import { useEffect, useRef } from 'react'
import { i18n, onForeground, textSlice, useCommands, useSharedState } from '../core'
import { removeText, writeText } from '../platform/localStore'
import { isTrayWindow } from '../platform/trayWindow'
import type { Place, TemperatureUnit, Weather } from './weather'

const withoutFigures: Omit<Weather, 'condition' | 'icon'> = { temp: '--', high: '--', low: '--', forecast: [] }
const locationNotFound: Weather = { ...withoutFigures, condition: 'locationNotFound', icon: '📍' }
const unableToLoad: Weather = { ...withoutFigures, condition: 'unableToLoad', icon: '🌡️' }

const refreshMs = 60 * 60_000
const coordsKey = 'dar-adarave-weather-coords'

/** Kept even while no weather is shown: the day dial's sun and moon stand by them. */
function storeCoords(place: Place | null) {
  try {
    if (place) writeText(coordsKey, JSON.stringify({ lat: place.latitude, lon: place.longitude }))
    else removeText(coordsKey)
  } catch {
    // A full store: the next refresh tries again.
  }
}

/** The store, a backup or another device may hold anything. */
const unitOf = (stored: string): TemperatureUnit => (stored === 'celsius' ? stored : 'fahrenheit')

export function useWeather(weatherEnabled: boolean) {
  const [weather, setWeather] = useSharedState<Weather | null>(null)
  const [weatherZip, setWeatherZip] = useSharedState('')
  const [weatherTempUnit, setWeatherTempUnit] = useSharedState<TemperatureUnit>('fahrenheit')
  const lastRequest = useRef(0)

  const { fetchWeather } = useCommands({
    async fetchWeather() {
      lastRequest.current += 1
      const request = lastRequest.current
      // A slow answer must not replace that of a later request, which asked for another place or unit.
      const isLatest = () => request === lastRequest.current
      const show = (next: Weather | null) => {
        if (isLatest()) setWeather(next)
      }
      const location = setWeatherZip.now().trim()
      if (!location) {
        storeCoords(null)
        return show(null)
      }
      try {
        const { fetchForecast, findPlace } = await import('./weather')
        const place = await findPlace(location)
        if (!isLatest()) return
        if (!place) return show(locationNotFound)
        storeCoords(place)
        if (!weatherEnabled) return show(null)
        const forecast = await fetchForecast(place, unitOf(setWeatherTempUnit.now()))
        if (forecast) show(forecast)
      } catch (error) {
        console.error('Failed to fetch weather:', error)
        show(unableToLoad)
      }
    },
  })

  useEffect(() => {
    if (isTrayWindow()) return
    // Also when it has just been switched on.
    fetchWeather()
    const timer = setInterval(fetchWeather, refreshMs)
    // It says in which country a postcode is looked up.
    i18n.on('languageChanged', fetchWeather)
    const endForeground = onForeground(() => {
      if (setWeather.now() === unableToLoad) fetchWeather()
    })
    return () => {
      clearInterval(timer)
      i18n.off('languageChanged', fetchWeather)
      endForeground()
      lastRequest.current += 1
    }
  }, [fetchWeather, setWeather, weatherEnabled])

  return {
    weather,
    weatherZip,
    setWeatherZip,
    weatherTempUnit: unitOf(weatherTempUnit),
    setWeatherTempUnit,
    fetchWeather,
    slices: [
      textSlice('dar-adarave-weather-zip', setWeatherZip),
      textSlice('dar-adarave-weather-temp-unit', setWeatherTempUnit),
    ],
  }
}
