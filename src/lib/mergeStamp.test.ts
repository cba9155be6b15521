/*
 * Checks the stamp that must follow an earlier one, with the clock held at `now`.
 */
import { expect, it } from 'vitest'
import { stampAfter } from './mergeStamp'

const now = new Date('2025-06-02T10:00:00.000Z')

// The last row is the greatest date JavaScript has: one ms more would be invalid, so the result
// stays there.
it.each([
  ['2025-06-02T09:00:00.000Z', 1000, '2025-06-02T10:00:00.000Z'],
  ['2025-06-02T09:59:59.500Z', 1000, '2025-06-02T10:00:00.500Z'],
  ['2025-06-02T10:00:10.000Z', 1, '2025-06-02T10:00:10.001Z'],
  [undefined, 1, '2025-06-02T10:00:00.000Z'],
  ['yesterday', 1, '2025-06-02T10:00:00.000Z'],
  ['+275760-09-13T00:00:00.000Z', 1, '+275760-09-13T00:00:00.000Z'],
])('comes after %s by %i ms at least', (earlier, gap, expected) => {
  expect(stampAfter(now, earlier, gap)).toBe(expected)
})
