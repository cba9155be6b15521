/*
 * Each palette colour must come back dark enough for white text, yet barely darker. The ceiling of
 * 4.8 also fails a palette colour that is needlessly dark itself.
 */
import { expect, it } from 'vitest'
import { contrast, groundOfWhiteText } from './contrast'
import { taskColorHex, taskColorPalette } from './taskColors'

it('takes from a colour only what white text needs', () => {
  const ratios = taskColorPalette.map(color => contrast('#ffffff', groundOfWhiteText(taskColorHex(color.class), 4.5)))
  expect(ratios.filter(ratio => ratio < 4.5 || ratio > 4.8)).toEqual([])
  expect(groundOfWhiteText('#2563eb', 4.5)).toBe('#2563eb')
  // Its channels parse to NaN, and NaN < 4.5 is false, so nothing is darkened.
  expect(groundOfWhiteText('tomato', 4.5)).toBe('tomato')
  expect(groundOfWhiteText('#fff', 4.5)).toBe('#fff')
})
