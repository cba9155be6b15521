/*
 * Compares the sun and moon calculations with almanac values, and checks the bands, steps and
 * hourly figures built from them as well as the softened colours. Minutes are those of the local
 * day, so results depend on the time zone of the process. The sunrise cases set TZ themselves, and
 * a hook restores it after each test; the others take the zone they find.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { timeToMinutes } from '../../lib/civilDate'
import { moonGlyphPath } from './dialGeometry'
import { buildDaySky, isDaylightMinute, moonSteps, peakUvIndex, sunBands, sunTimesForDate } from './sky'
import { softenColorHex } from './softenColor'
import { maxSunAltitude, moonIllumination } from './sunMoon'

const berlin = { lat: 52.52, lon: 13.4 }
const sydney = { lat: -33.87, lon: 151.21 }
const tromso = { lat: 69.65, lon: 18.96 }
/**
 * Makes 1314 into [21, 54]. A null gives false, which equals no pair.
 */
const clock = (minute: number | null) => minute !== null && [Math.floor(minute / 60), minute % 60]

afterEach(() => vi.unstubAllEnvs())

describe('the sun', () => {
  // From the almanac, in the place's own time. On 30 March 2025 the clocks go forward.
  it.each([
    ['Europe/Berlin', berlin, '2025-06-21', '04:43', '21:33'],
    ['Europe/Berlin', berlin, '2025-12-21', '08:15', '15:54'],
    ['Europe/Berlin', berlin, '2025-03-30', '06:45', '19:36'],
    ['Australia/Sydney', sydney, '2025-06-21', '07:00', '16:54'],
    ['Australia/Sydney', sydney, '2025-12-21', '05:41', '20:05'],
  ])('rises and sets in %s', (zone, place, date, rise, set) => {
    // The sunrise is worked out as an hour in UTC and then turned into a local minute, so the zone
    // must be set before the call.
    vi.stubEnv('TZ', zone)
    const { sunriseMin, sunsetMin, polar } = sunTimesForDate(date, place)
    // A null counts as 0, which is hours away from each time in the table, so a missing sunrise
    // fails here.
    expect(Math.abs((sunriseMin ?? 0) - timeToMinutes(rise))).toBeLessThanOrEqual(3)
    expect(Math.abs((sunsetMin ?? 0) - timeToMinutes(set))).toBeLessThanOrEqual(3)
    expect(polar).toBeNull()
  })

  it('does not set in the polar summer, nor rise in winter', () => {
    const summer = sunTimesForDate('2025-06-21', tromso)
    const winter = sunTimesForDate('2025-12-21', tromso)
    expect([summer.polar, winter.polar]).toEqual(['day', 'night'])
    const bands = sunBands('2025-06-21', tromso, summer, null)
    // The polar day covers all 1440 minutes, which makes 360 steps of 4 minutes.
    expect([bands.length, bands.at(-1)?.endMin]).toEqual([360, 1440])
    expect(sunBands('2025-12-21', tromso, winter, null)).toEqual([])
    // It rises on this day, and then not until July.
    expect(sunTimesForDate('2025-05-18', tromso)).toEqual({ sunriseMin: null, sunsetMin: null, polar: 'day' })
  })

  it('may set after midnight by the clock of its zone', () => {
    // Sunset comes before sunrise by the clock, so the span runs from 600 to 1500. Minute 59 is
    // inside, as 59 + 1440 is below 1500; minute 60 is not, as the end is exclusive.
    const isDaylight = isDaylightMinute({ sunriseMin: 600, sunsetMin: 60, polar: null })
    expect([599, 600, 1439, 0, 59, 60].map(isDaylight)).toEqual([false, true, true, true, true, false])
  })

  it('shines less under a low UV index', () => {
    const times = sunTimesForDate('2025-06-21', berlin)
    const strongest = (uv: number | null) =>
      Math.max(...sunBands('2025-06-21', berlin, times, uv).map(({ opacity }) => opacity))
    expect(strongest(null)).toBeCloseTo(0.2, 2)
    // 2 / 8 is 0.25, which the lower bound lifts to 0.4, so the strongest band comes to about
    // 0.11.
    expect(strongest(2)).toBeCloseTo(0.05 + 0.15 * 0.4, 2)
    expect(peakUvIndex({ 11: { uv: 3.5 }, 12: { uv: 6 }, 13: {} })).toBe(6)
    expect(peakUvIndex(undefined)).toBeNull()
  })

  it('stands highest at its tropic', () => {
    // At the equator the sum of 113.44 is capped at 90; at 60 degrees south it is 90 - 60 + 23.44.
    expect([maxSunAltitude(0), maxSunAltitude(-60)]).toEqual([90, 53.44])
  })
})

describe('the moon', () => {
  // From the almanac: new on 25 June, full on 11 June 2025.
  it('wanes from the full moon on', () => {
    const at = (date: string) => moonIllumination(new Date(`${date}T12:00:00Z`))
    expect(at('2025-06-11').fraction).toBeGreaterThan(0.99)
    expect(at('2025-06-25').fraction).toBeLessThan(0.02)
    expect(at('2025-06-03')).toMatchObject({ waxing: true })
    expect(at('2025-06-03').phase).toBeCloseTo(0.25, 1)
    expect(at('2025-06-18')).toMatchObject({ waxing: false })
  })

  it('shows its lit side as one sees it from either half of the earth', () => {
    const isLitRight = (date: string, southern: boolean) => {
      const { fraction, waxing } = moonIllumination(new Date(`${date}T12:00:00Z`))
      // The path starts at the top of the disc, and an arc with sweep flag 1 runs clockwise, by
      // way of the right side.
      return moonGlyphPath(9, fraction, waxing, southern).startsWith('M0 -9A9 9 0 0 1')
    }
    const [firstQuarter, lastQuarter] = ['2025-06-03', '2025-06-18']
    expect([isLitRight(firstQuarter, false), isLitRight(firstQuarter, true)]).toEqual([true, false])
    expect([isLitRight(lastQuarter, false), isLitRight(lastQuarter, true)]).toEqual([false, true])
  })

  it('is drawn where it stands highest in the dark, but not at the edge of the day', () => {
    const on = (date: string) => moonSteps(date, berlin, sunTimesForDate(date, berlin))
    expect(clock(on('2025-12-02').glyphMin)).toEqual([21, 54])
    // The run of steps starts at midnight and the moon peaks in its first minutes, so the glyph is
    // pushed to 12 minutes after the start.
    expect(clock(on('2025-12-05').glyphMin)).toEqual([0, 12])
    expect(on('2025-12-20')).toMatchObject({ steps: [], glyphMin: null })
    // From 45 degrees up the moon has its full strength, 0.012 + 0.188 = 0.2, and close to the
    // full moon the lit share takes hardly anything off.
    expect(Math.max(...on('2025-12-05').steps.map(({ opacity }) => opacity))).toBeCloseTo(0.2, 2)
  })
})

it('sums up the light of a day', () => {
  const sky = buildDaySky('2025-06-11', berlin)
  expect(sky?.hours).toHaveLength(24)
  // Each hour is sampled at its middle, here 13:30. In daylight the moon counts as 0, whether it
  // is up or not.
  expect(sky?.hours[13]).toEqual({ sun: expect.closeTo(1, 1), moon: 0 })
  expect(sky?.hours[1]?.sun).toBe(0)
  expect(sky?.hours[1]?.moon).toBeGreaterThan(0)
  expect([sky?.southern, buildDaySky('2025-06-11', { lat: -33.9, lon: 18.4 })?.southern]).toEqual([false, true])
  expect(buildDaySky('2025-06-11', null)).toBeNull()
})

// The grey has no saturation to keep, so each channel is 0.73 * 255, rounded to 186 or "ba". A
// colour name is not in the six-digit form and gets the fallback.
it.each([
  ['#3b82f6', 0.5, 0.73, '#98b2dd'],
  ['#3b82f6', 0.28, 0.62, '#8398b9'],
  ['#EF4444', 0.5, 0.73, '#dd9898'],
  ['#777777', 0.5, 0.73, '#bababa'],
  ['red', 0.5, 0.73, '#93c5fd'],
])('softens %s', (color, saturation, lightness, soft) => {
  expect(softenColorHex(color, saturation, lightness)).toBe(soft)
})
