// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { i18n, useForegroundResync } from '../core'
import { useWeather } from './useWeather'

/**
 * The raw stored string, or null when nothing is kept.
 */
const coords = () => localStorage.getItem('dar-adarave-weather-coords')

/** Knows every place that is named by its latitude; its temperature there is the latitude too. */
function serveWeather() {
  // Maps a slow place's name to the function that lets its answer go, so a test decides when it
  // arrives.
  const waiting = new Map<string, () => void>()
  // Returned to the test, which can switch the network off and on between requests.
  const service = { online: true, waiting }
  vi.stubGlobal('fetch', async (address: string) => {
    if (!service.online) throw new TypeError('no network')
    const { pathname, searchParams } = new URL(address)
    if (pathname === '/v1/search') {
      const name = searchParams.get('name') ?? ''
      if (name.startsWith('slow')) await new Promise<void>(resolve => waiting.set(name, resolve))
      // 'slow10' gives 10. 'Nowhere' gives NaN, which leads to an empty list, the answer for an
      // unknown place.
      const latitude = Number.parseInt(name.replace('slow', ''), 10)
      return Response.json({ results: latitude ? [{ latitude, longitude: 1, timezone: 'UTC' }] : [] })
    }
    // The same postcode lies at 49 in one country and at 33 in any other, so the temperature tells
    // which was asked for.
    if (pathname.endsWith('/75001')) {
      const latitude = pathname.startsWith('/fr/') ? '49' : '33'
      return Response.json({ places: [{ latitude, longitude: '1' }] })
    }
    // Reached by forecast requests only, as both kinds of lookup have returned above.
    const latitude = Number(searchParams.get('latitude'))
    const daily = { time: ['2024-05-01'], temperature_2m_max: [9], temperature_2m_min: [1], weather_code: [0] }
    return Response.json({ current: { temperature_2m: latitude, weather_code: 0 }, daily })
  })
  return service
}

beforeEach(() => {
  localStorage.clear()
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

/**
 * Mounts the hook together with the resync, without which a return to the page would go unheard.
 */
async function start(enabled = true) {
  const { result } = renderHook(() => {
    useForegroundResync()
    return useWeather(enabled)
  })
  const ask = (location: string) =>
    act(async () => {
      // Reads the current result at each call, because a render replaces the functions. The
      // location is set before the fetch that is to use it.
      result.current.setWeatherZip(location)
      await result.current.fetchWeather()
    })
  // Lets the work that began on mounting settle, so that it does not mix with the test's own
  // requests.
  await act(async () => {})
  return { result, ask }
}

test('a stored unit that is none counts as "fahrenheit"', async () => {
  serveWeather()
  // The spy wraps the stub, so the stub has to be in place first.
  const asked = vi.spyOn(globalThis, 'fetch')
  const { result, ask } = await start()
  act(() => result.current.slices[1]?.load('kelvin'))
  await ask('52')
  expect(result.current.weatherTempUnit).toBe('fahrenheit')
  // The forecast follows the search for the place, so the last call is the one that carries the
  // unit.
  expect(String(asked.mock.lastCall?.[0])).toContain('temperature_unit=fahrenheit')
})

test('a failed request says so, and is made again at the next return to the page', async () => {
  const service = serveWeather()
  const { result, ask } = await start()
  // Switched off only after the start, so that it is the request for 52 that fails.
  service.online = false
  await ask('52')
  expect(result.current.weather?.condition).toBe('unableToLoad')
  service.online = true
  await act(async () => void window.dispatchEvent(new Event('focus')))
  await vi.waitFor(() => expect(result.current.weather?.temp).toBe(52))
})

test('a postcode is looked up again when the planner changes its language', async () => {
  vi.stubEnv('TZ', 'Europe/Paris')
  serveWeather()
  const { result, ask } = await start()
  i18n.language = 'en'
  await ask('75001')
  expect(result.current.weather?.temp).toBe(33)
  i18n.language = 'fr'
  // Assigning the language tells nobody; the event is what sets off the new lookup.
  i18n.emit('languageChanged', 'fr')
  await vi.waitFor(() => expect(result.current.weather?.temp).toBe(49))
})

test('an unknown place keeps the coordinates, an empty one removes them', async () => {
  serveWeather()
  const { result, ask } = await start()
  await ask('48')
  await ask('Nowhere')
  expect(result.current.weather?.condition).toBe('locationNotFound')
  expect(coords()).toBe('{"lat":48,"lon":1}')
  // A blank counts as empty and clears the display along with the stored coordinates.
  await ask(' ')
  expect([result.current.weather, coords()]).toEqual([null, null])
})

test('without the display only the coordinates are kept', async () => {
  serveWeather()
  const { result, ask } = await start(false)
  await ask('48')
  expect([result.current.weather, coords()]).toEqual([null, '{"lat":48,"lon":1}'])
})

test('a slow answer does not replace a later one', async () => {
  const service = serveWeather()
  const { result, ask } = await start()
  // Not awaited here: its search is answered only when the test releases it, so waiting now would
  // never end.
  const slow = ask('slow10')
  // The release function exists only once the request has arrived.
  await vi.waitFor(() => expect(service.waiting.has('slow10')).toBe(true))
  await ask('20')
  await act(async () => service.waiting.get('slow10')?.())
  // The late answer has to be fully handled before the checks, or they would pass without proving
  // anything.
  await slow
  expect(result.current.weather?.temp).toBe(20)
  expect(coords()).toContain('20')
})
