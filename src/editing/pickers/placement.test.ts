/*
 * Checks the placement arithmetic in a window of 1000 by 800, at the values where the outcome tips
 * over. No DOM is needed, since the functions take plain numbers.
 */
import { expect, it } from 'vitest'
import { isTooLow, menuPosition, monthPosition } from './placement'

const size = { width: 1000, height: 800 }

it.each([
  [
    { x: 500, y: 400 },
    { left: 370, top: 250 },
  ],
  [
    { x: 990, y: 790 },
    { left: 732, top: 452 },
  ],
  [
    { x: 0, y: 0 },
    { left: 8, top: 8 },
  ],
])('keeps the month around %o inside the window', (point, position) => {
  expect(monthPosition(point, size)).toEqual(position)
})

it('turns the menu upwards near the foot of the window', () => {
  expect(menuPosition({ top: 530, bottom: 560, right: 600 }, size)).toEqual({ right: 400, top: 564, maxHeight: 228 })
  // One pixel lower leaves 800 - 561 = 239 below, under the 240 needed, so the menu hangs from the
  // bottom at 800 - 531 + 4 = 273.
  expect(menuPosition({ top: 531, bottom: 561, right: 998 }, size)).toEqual({ right: 8, bottom: 273 })
  expect(menuPosition({ top: 130, bottom: 160, right: 300 }, { width: 320, height: 225 })).toMatchObject({
    top: 8,
    maxHeight: 209,
  })
  expect(isTooLow({ bottom: 720 }, size)).toBe(false)
  expect(isTooLow({ bottom: 721 }, size)).toBe(true)
})
