/*
 * Checks the lines of `describeValueDiff`: one for each differing path, none for equal values such
 * as `title`.
 */
import { expect, it } from 'vitest'
import { describeValueDiff } from './pushLog'

it('tells in short lines what differs between two values', () => {
  const before = { title: 'Tea', plan: { date: '2026-03-10' }, tags: ['a', 'b'], notes: 'x'.repeat(150) }
  const after = { title: 'Tea', plan: { date: '2026-03-11', days: 2 }, tags: ['a'], notes: '' }
  // Of the 150 characters in `notes`, 100 are shown.
  expect(describeValueDiff(before, after)).toEqual([
    'plan.date: 2026-03-10 -> 2026-03-11',
    'plan.days: undefined -> 2',
    'tags.1: b -> undefined',
    `notes: ${'x'.repeat(100)}… -> `,
  ])
  expect(describeValueDiff(null, 1)).toEqual(['(root): null -> 1'])
  // Twenty entries differ, but the list stops at 15 lines.
  expect(describeValueDiff(Array(20).fill(0), [])).toHaveLength(15)
})
