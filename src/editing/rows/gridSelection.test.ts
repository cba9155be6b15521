/*
 * Drives one grid through `nextGridSelection`, case by case, edges and an unknown id included.
 */
import { expect, it } from 'vitest'
import { nextGridSelection } from './gridSelection'

/**
 * Empty lists stand first and in between, so a sideways step must skip them.
 */
const columns = [{ ids: [] }, { ids: ['a', 'b', 'c'] }, { ids: [] }, { ids: ['d'] }]

it.each([
  ['c', 'ArrowRight', 'd'],
  ['d', 'ArrowLeft', 'a'],
  ['d', 'ArrowRight', 'd'],
  ['b', 'ArrowLeft', 'b'],
  ['a', 'ArrowDown', 'b'],
  ['c', 'ArrowDown', 'c'],
  ['a', 'ArrowUp', 'a'],
  ['gone', 'ArrowUp', 'a'],
  ['b', 'Enter', 'b'],
])('from %s, %s leads to %s', (from, key, to) => {
  expect(nextGridSelection(columns, from, key)).toBe(to)
})
