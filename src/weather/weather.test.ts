/*
 * Checks how a location turns into a place and how a forecast answer turns into weather, with no
 * network in use. The answer helper replaces the global fetch with prepared replies and hands back
 * the list of addresses asked for, so a test can check both the outcome and the route taken to it.
 * The remaining tests pass plain data or a code straight to the readers.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { i18n } from '../core'
import { findPlace, readForecast, weatherCondition, weatherIcon } from './weather'

// The stubbed fetch and the stubbed time zone would otherwise leak into the next test.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

/**
 * The ZIP service gives coordinates as strings, the name search as numbers; findPlace must return
 * numbers for both.
 */
const zip = { places: [{ latitude: '34.09', longitude: '-118.41' }] }
const named = { results: [{ latitude: 52.5, longitude: 13.4, timezone: 'Europe/Berlin' }] }

/** Answers the ZIP service and the name search; a number is a failure's status, null no connection. */
function answer(zipAnswer: unknown, nameAnswer: unknown) {
  const asked: string[] = []
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address)
    // A postcode of another country, such as /fr/75001, gets the name search's reply. That holds
    // no places, so findPlace goes on to search by name.
    const reply = new URL(address).pathname.startsWith('/us/') ? zipAnswer : nameAnswer
    if (reply === null) throw new TypeError('no network')
    return typeof reply === 'number' ? new Response('', { status: reply }) : Response.json(reply)
  })
  return asked
}

test('a long ZIP code is asked for by its first five digits, anything else by name', async () => {
  const asked = answer(zip, named)
  expect(await findPlace('90210-1234')).toEqual({ latitude: 34.09, longitude: -118.41 })
  expect(await findPlace('9021')).toEqual({ latitude: 52.5, longitude: 13.4, timeZone: 'Europe/Berlin' })
  expect(asked.map(address => new URL(address).pathname)).toEqual(['/us/90210', '/v1/search'])
})

// A 404 from the ZIP service counts as an answer without a place, while null and 503 count as
// failures. A failure surfaces only if the search finds nothing either.
test.each([
  ['a ZIP code known only by name', 404, named, 'found'],
  ['a place that nobody knows', 404, {}, 'unknown'],
  ['a failed search', 404, null, 'failed'],
  ['a failed ZIP service, and a search without result', null, {}, 'failed'],
  ['a failed ZIP service, and a search with one', 503, named, 'found'],
])('%s', async (_, zipAnswer, nameAnswer, expected) => {
  answer(zipAnswer, nameAnswer)
  const outcome = findPlace('10115').then(
    place => (place ? 'found' : 'unknown'),
    () => 'failed',
  )
  expect(await outcome).toBe(expected)
})

test.each([
  ['75001', 'fr', 'Europe/Paris', '/fr/75001'],
  ['75001', 'en', 'Europe/Paris', '/us/75001'],
  ['60601', 'es', 'America/Chicago', '/us/60601'],
  ['90210-1234', 'fr', 'Europe/Paris', '/us/90210'],
])('%s in %s, %s, is asked for as %s', async (postcode, language, zone, path) => {
  vi.stubEnv('TZ', zone)
  i18n.language = language
  const asked = answer(zip, named)
  await findPlace(postcode)
  // The postcode is asked for first, so a later search by name doesn't matter here.
  expect(new URL(asked[0] ?? '').pathname).toBe(path)
})

test('a forecast is read by day and hour', () => {
  const days = ['01', '02', '03', '04', '05', '06'].map(day => `2024-05-${day}`)
  const column = (value: number) => days.map(() => value)
  const weather = readForecast({
    current: { temperature_2m: 17.6, weather_code: 2 },
    daily: {
      time: days,
      temperature_2m_max: column(20.4),
      temperature_2m_min: column(9.5),
      weather_code: column(61),
    },
    hourly: {
      time: ['2024-05-01T00:00', '2024-05-01T13:00'],
      temperature_2m: [11.2, null],
      weather_code: [0, 3],
      uv_index: [null, 4],
    },
  })
  // Rounding turns 17.6 into 18, 20.4 into 20 and 9.5 into 10.
  expect(weather).toMatchObject({ temp: 18, condition: 'partlyCloudy', icon: '⛅', high: 20, low: 10 })
  expect(weather?.forecast.map(({ date }) => date)).toEqual(days.slice(1))
  // The hour at 13:00 has no temperature and is dropped whole, although its code and UV index are
  // known.
  expect(weather?.hourlyByDate).toEqual({ '2024-05-01': { 0: { temp: 11, code: 0 } } })
  expect(readForecast({})).toBeNull()
})

test('an unknown code is cloudy', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect([weatherCondition(42), weatherIcon(42)]).toEqual(['cloudy', '☁️'])
  expect(warn).toHaveBeenCalledWith('Unknown weather code:', 42)
})
