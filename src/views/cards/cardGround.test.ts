/*
 * Checks the grounds that cards get under white text. The palette goes through `quietGround` in
 * both themes, then through `seen` for each kind of eye, where the closest pair decides. The other
 * tests compare single hex values, for colours outside the palette and those of calendars.
 */
import { expect, it } from 'vitest'
import { contrast } from '../../lib/contrast'
import { taskColorPalette } from '../../lib/taskColors'
import { cardGround, quietGround } from './cardGround'

/** What of linear red, green and blue each kind of eye gets: a usual one, and one without green, red or blue cones. */
const eyes = {
  usual: [1, 0, 0, 0, 1, 0, 0, 0, 1],
  deutan: [0.367322, 0.860646, -0.227968, 0.280085, 0.672501, 0.047413, -0.01182, 0.04294, 0.968881],
  protan: [0.152286, 1.052583, -0.204868, 0.114503, 0.786281, 0.099216, -0.003882, -0.048116, 1.051998],
  tritan: [1.255528, -0.076749, -0.178779, -0.078411, 0.930809, 0.147602, 0.004733, 0.691367, 0.3039],
}
const mixed = (weights: number[], values: number[]) =>
  [0, 3, 6].map(row => values.reduce((sum, value, at) => sum + value * (weights[row + at] ?? 0), 0))

/** Lightness and hue, in which equal distances look alike (CIELAB). */
function seen(hex: string, eye: number[]): number[] {
  const linear = [1, 3, 5].map(at => (Number.parseInt(hex.slice(at, at + 2), 16) / 255) ** 2.2)
  // Negative weights can take a channel below zero.
  const light = mixed(eye, linear).map(value => Math.max(0, value))
  // Each row adds up to about 1, so white gives three values near 1 and greys get hardly any hue.
  const [x = 0, y = 0, z = 0] = mixed([0.433, 0.376, 0.19, 0.213, 0.715, 0.072, 0.018, 0.109, 0.873], light).map(
    Math.cbrt,
  )
  // The usual 16 taken off lightness is left out, as it cancels in distances.
  return [116 * y, 500 * (x - y), 200 * (y - z)]
}

it.each([false, true])('tells all colours of cards apart, for every eye (dark: %s)', darkMode => {
  const grounds = taskColorPalette.map(color => quietGround(color.class, darkMode))
  expect(Math.min(...grounds.map(ground => contrast('#ffffff', ground)))).toBeGreaterThanOrEqual(4.5)
  for (const eye of Object.values(eyes)) {
    const colors = grounds.map(ground => seen(ground, eye))
    // Each pair once, and no colour with itself, whose distance of 0 would be the smallest.
    const distances = colors.flatMap((one, at) =>
      colors.slice(at + 1).map(other => Math.hypot(...one.map((value, axis) => value - (other[axis] ?? 0)))),
    )
    expect(Math.min(...distances)).toBeGreaterThan(4)
  }
})

it('quiets colours that no palette has, such as that of tasks in notes', () => {
  expect(quietGround('bg-purple-600', false)).not.toBe('#9333ea')
})

it('leaves the colours that a calendar brings', () => {
  const event = { id: 'a', title: 'Concert', _native: true, nativeCalendarColor: '#b91c1c' }
  expect(cardGround(event, false).backgroundColor).toBe('#b91c1c')
  // A colour of the task's own goes before `nativeCalendarColor`.
  expect(cardGround({ ...event, color: 'bg-red-500' }, false).backgroundColor).not.toBe('#b91c1c')
  // Grey gets no slate, and this one is deep enough for white text as it is.
  expect(quietGround('bg-gray-600', false)).toBe('#4b5563')
})
