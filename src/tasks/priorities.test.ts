/*
 * Checks that stepping past 3 returns to 0, and that 4 reads as 3.
 */
import { expect, it } from 'vitest'
import { nextPriority, priorityAt } from './priorities'

it('goes from none to the most urgent, and round', () => {
  expect([0, 1, 2, 3].map(nextPriority)).toEqual([1, 2, 3, 0])
  expect([0, 2, 3, 4].map(value => priorityAt(value).value)).toEqual([0, 2, 3, 3])
})
