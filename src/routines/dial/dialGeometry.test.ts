/*
 * Checks the dial's drawing arithmetic: points and arcs, lanes, frame outlines, the moon and the
 * spans of rain and snow. Paths are compared as text, so rounding and the arc flags are part of
 * what is fixed here.
 */
import { expect, it } from 'vitest'
import {
  dialArcPath,
  dialPoint,
  frameOutline,
  insetSpan,
  laneRadii,
  minutesApart,
  moonGlyphPath,
  precipitationSpans,
} from './dialGeometry'

it('has midnight at the top and goes clockwise', () => {
  expect([0, 360, 720, 1080].map(minute => dialPoint(100, minute))).toEqual([
    { x: 500, y: 400 },
    { x: 600, y: 500 },
    { x: 500, y: 600 },
    { x: 400, y: 500 },
  ])
  // The flags before the end point say whether the arc exceeds half the circle, here 720 minutes,
  // and that it runs clockwise.
  expect(dialArcPath(100, 0, 1000)).toContain(' 0 1 1 ')
  expect(dialArcPath(100, 1380, 1440)).toContain(' 0 0 1 ')
})

it('parts the ring into lanes', () => {
  expect(laneRadii(300, 385, { lane: 0, laneCount: 1 })).toEqual([300, 385])
  // The gap is at most 6, which leaves (385 - 300 - 6) / 2 = 39.5 for each lane.
  expect(laneRadii(300, 385, { lane: 0, laneCount: 2 })).toEqual([300, 339.5])
  expect(laneRadii(300, 385, { lane: 1, laneCount: 2 })).toEqual([345.5, 385])
  // In a narrow band the gap shrinks to 28 / 10 = 2.8, so the lanes are 12.6 wide.
  expect(laneRadii(404, 432, { lane: 1, laneCount: 2 })).toEqual([419.4, 432])
})

it('leaves a short arc most of itself', () => {
  // The inset is a sixth of the length, at most 3: 1 for 6 minutes, 3 for an hour.
  expect(insetSpan({ startMin: 0, endMin: 6 })).toEqual({ startMin: 1, endMin: 5 })
  expect(insetSpan({ startMin: 0, endMin: 60 }, false)).toEqual({ startMin: 0, endMin: 57 })
})

it('draws a frame within another further in', () => {
  const [outer, inner] = [frameOutline(0, 500), frameOutline(1, 500)]
  expect(outer.width).toBeCloseTo(4.636, 3)
  expect(inner.inner - outer.inner).toBeCloseTo(12.364, 3)
  expect(outer.outer - inner.outer).toBeCloseTo(12.364, 3)
  // On a large dial the limit in pixels decides: 2400 / 1200 = 2.
  expect(frameOutline(0, 1200).width).toBe(2)
})

it('measures time around the clock', () => {
  expect(minutesApart(10, 1430)).toBe(20)
  expect(minutesApart(360, 390)).toBe(30)
})

it.each([
  ['a crescent in the north', 0.25, true, false, 'A9 9 0 0 1 0 9A4.5 9 0 0 0 0 -9Z'],
  ['more than half in the north', 0.75, true, false, 'A9 9 0 0 1 0 9A4.5 9 0 0 1 0 -9Z'],
  ['a crescent in the south', 0.25, true, true, 'A9 9 0 0 0 0 9A4.5 9 0 0 1 0 -9Z'],
  ['a waning moon in the north', 0.75, false, false, 'A9 9 0 0 0 0 9A4.5 9 0 0 0 0 -9Z'],
])('shows the lit side of %s', (_, fraction, waxing, southern, arcs) => {
  // A quarter and three quarters lit give the same inner radius of 4.5; only the last arc's flag
  // tells them apart.
  expect(moonGlyphPath(9, fraction, waxing, southern)).toBe(`M0 -9${arcs}`)
})

it('joins hours of the same weather', () => {
  // Codes 61 and 80 are both rain, so hours 3 to 5 join; code 0 gives no span.
  const hours = { 3: { code: 61 }, 4: { code: 61 }, 5: { code: 80 }, 6: { code: 71 }, 9: { code: 0 }, 10: { code: 95 } }
  expect(precipitationSpans(hours)).toEqual([
    { kind: 'rain', startMin: 180, endMin: 360 },
    { kind: 'snow', startMin: 360, endMin: 420 },
    { kind: 'rain', startMin: 600, endMin: 660 },
  ])
})
