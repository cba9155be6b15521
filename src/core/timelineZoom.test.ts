/*
 * Checks the zoom arithmetic without a page: limits and rounding of factors, the map that is
 * stored, wheel steps and the scroll position after scaling.
 */
import { expect, test } from 'vitest'
import {
  anchoredScrollTop,
  clampTimelineZoom,
  normalizeTimelineZooms,
  timelineZoomLevels,
  wheelZoomSteps,
  withTimelineZoom,
} from './timelineZoom'

test.each([
  ['week', 0.87, 1],
  ['multi', 0.87, 0.9],
  ['multi', 7, 1.5],
  ['day', 1.3, 1],
  ['multi', Number.NaN, 1],
])('the factor of %s for %d is %d', (view, factor, expected) => {
  expect(clampTimelineZoom(view, factor)).toBe(expected)
})

test('a stored map keeps only views that zoom, within their limits', () => {
  // `day` is no view that zooms, and the text '1.2' is not a finite number, so both drop out.
  expect(normalizeTimelineZooms({ multi: 2, week: 0.5, day: 1.2, ruza: '1.2' })).toEqual({ multi: 1.5, week: 1 })
  expect(normalizeTimelineZooms([1])).toEqual({})
})

test('factor 1 is not kept', () => {
  const zooms = withTimelineZoom({ week: 1.2 }, 'multi', 1.3)
  expect(zooms).toEqual({ week: 1.2, multi: 1.3 })
  // An absent view reads as 1, so setting 1 removes the entry.
  expect(withTimelineZoom(zooms, 'multi', 1)).toEqual({ week: 1.2 })
})

test('the levels end at the view’s own limits', () => {
  expect(timelineZoomLevels('week')).toEqual([1, 1.1, 1.2, 1.3, 1.4, 1.5])
  // From 0.8 to 1.5 there are seven steps of 0.1, hence eight levels.
  expect(timelineZoomLevels('ruza')).toHaveLength(8)
})

test('the wheel’s rest is carried on', () => {
  expect(wheelZoomSteps(0, 120)).toEqual({ steps: -2, rest: 20 })
  // 20 - 75 is -55: one whole step of 50, its sign turned, and -5 left over.
  expect(wheelZoomSteps(20, -75)).toEqual({ steps: 1, rest: -5 })
  expect(wheelZoomSteps(0, 30)).toEqual({ steps: 0, rest: 30 })
})

test('what lies under the pointer stays there', () => {
  const top = anchoredScrollTop({ scrollTop: 500, anchorY: 300, originOffset: 100, ratio: 1.2 })
  // The point lies 700 below the origin, and 840 after scaling, which gives a `top` of 640.
  expect(top + 300 - 100).toBeCloseTo((500 + 300 - 100) * 1.2)
})
