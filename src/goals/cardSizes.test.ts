/*
 * Checks the column count around the width where it changes, and the fallback for stored sizes.
 */
import { expect, test } from 'vitest'
import { cardColumnCount, normalizeCardSize } from './cardSizes'

// Three cards and two gaps take 3 × 300 + 2 × 16 = 932, so 931 holds two.
test.each([
  [0, 1, 1],
  [931, 1, 2],
  [932, 1, 3],
  [932, 1.3, 2],
])('a width of %d at scale %d holds %d columns', (width, scale, columns) => {
  expect(cardColumnCount(width, { min: 300, gap: 16, scale })).toBe(columns)
})

test('an unknown stored size is normal', () => {
  expect(normalizeCardSize('huge')).toBe('normal')
  expect(normalizeCardSize('larger')).toBe('larger')
})
