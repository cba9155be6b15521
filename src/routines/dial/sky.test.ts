import { describe, expect, it } from 'vitest'
import { buildDaySky, isDaylightMinute, moonSteps, peakUvIndex, sunBands, sunTimesForDate } from './sky'
import { softenColorHex } from './softenColor'
import { maxSunAltitude, moonIllumination } from './sunMoon'

const berlin = { lat: 52.52, lon: 13.4 }
const north = { lat: 78, lon: 15 }
const clock = (minute: number | null) => minute !== null && [Math.floor(minute / 60), minute % 60]

describe('the sun', () => {
  // From the almanac, in local time.
  it.each([
    ['2025-06-21', [4, 43], [21, 33]],
    ['2025-12-21', [8, 15], [15, 54]],
    // The day on which the clocks go forward.
    ['2025-03-30', [6, 45], [19, 36]],
  ])('rises and sets over Berlin on %s', (date, [riseHour = 0, riseMinute = 0], [setHour = 0, setMinute = 0]) => {
    const { sunriseMin, sunsetMin, polar } = sunTimesForDate(date, berlin)
    expect(Math.abs((sunriseMin ?? 0) - riseHour * 60 - riseMinute)).toBeLessThanOrEqual(3)
    expect(Math.abs((sunsetMin ?? 0) - setHour * 60 - setMinute)).toBeLessThanOrEqual(3)
    expect(polar).toBeNull()
  })

  it('does not set in the polar summer, nor rise in winter', () => {
    const summer = sunTimesForDate('2025-06-21', north)
    const winter = sunTimesForDate('2025-12-21', north)
    expect([summer.polar, winter.polar]).toEqual(['day', 'night'])
    const bands = sunBands('2025-06-21', north, summer, null)
    expect([bands.length, bands.at(-1)?.endMin]).toEqual([360, 1440])
    expect(sunBands('2025-12-21', north, winter, null)).toEqual([])
  })

  it('may set after midnight by the clock of its zone', () => {
    const isDaylight = isDaylightMinute({ sunriseMin: 600, sunsetMin: 60, polar: null })
    expect([599, 600, 1439, 0, 59, 60].map(isDaylight)).toEqual([false, true, true, true, true, false])
  })

  it('shines less under a low UV index', () => {
    const times = sunTimesForDate('2025-06-21', berlin)
    const strongest = (uv: number | null) =>
      Math.max(...sunBands('2025-06-21', berlin, times, uv).map(({ opacity }) => opacity))
    expect(strongest(null)).toBeCloseTo(0.2, 2)
    expect(strongest(2)).toBeCloseTo(0.05 + 0.15 * 0.4, 2)
    expect(peakUvIndex({ 11: { uv: 3.5 }, 12: { uv: 6 }, 13: {} })).toBe(6)
    expect(peakUvIndex(undefined)).toBeNull()
  })

  it('stands highest at its tropic', () => {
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

  it('is drawn where it stands highest in the dark, but not at the edge of the day', () => {
    const on = (date: string) => moonSteps(date, berlin, sunTimesForDate(date, berlin))
    expect(clock(on('2025-12-02').glyphMin)).toEqual([21, 54])
    expect(clock(on('2025-12-05').glyphMin)).toEqual([0, 12])
    expect(on('2025-12-20')).toMatchObject({ steps: [], glyphMin: null })
    expect(Math.max(...on('2025-12-05').steps.map(({ opacity }) => opacity))).toBeCloseTo(0.2, 2)
  })
})

it('sums up the light of a day', () => {
  const sky = buildDaySky('2025-06-11', berlin)
  expect(sky?.hours).toHaveLength(24)
  expect(sky?.hours[13]).toEqual({ sun: expect.closeTo(1, 1), moon: 0 })
  expect(sky?.hours[1]?.sun).toBe(0)
  expect(sky?.hours[1]?.moon).toBeGreaterThan(0)
  expect([sky?.southern, buildDaySky('2025-06-11', { lat: -33.9, lon: 18.4 })?.southern]).toEqual([false, true])
  expect(buildDaySky('2025-06-11', null)).toBeNull()
})

it.each([
  ['#3b82f6', 0.5, 0.73, '#98b2dd'],
  ['#3b82f6', 0.28, 0.62, '#8398b9'],
  ['#EF4444', 0.5, 0.73, '#dd9898'],
  ['#777777', 0.5, 0.73, '#bababa'],
  ['red', 0.5, 0.73, '#93c5fd'],
])('softens %s', (color, saturation, lightness, soft) => {
  expect(softenColorHex(color, saturation, lightness)).toBe(soft)
})
