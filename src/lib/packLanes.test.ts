/*
 * Checks how packLanes shares out lanes, with spans in minutes and each result written as
 * lane/laneCount.
 */
import { expect, test } from 'vitest'
import { packLanes } from './packLanes'

// In the second row [30, 60] frees lane 1 at 60, so [60, 90] takes it while [0, 120] still holds
// lane 0.
test.each([
  [
    'items that touch stand alone',
    [
      [0, 60],
      [60, 120],
    ],
    ['0/1', '0/1'],
  ],
  [
    'a freed lane is used again, and all three share the width',
    [
      [0, 120],
      [30, 60],
      [60, 90],
    ],
    ['0/2', '1/2', '1/2'],
  ],
  [
    'what has no length stands alone and joins nothing',
    [
      [0, 60],
      [30, 30],
      [45, 90],
    ],
    ['0/2', '0/1', '1/2'],
  ],
])('%s', (_, spans, lanes) => {
  const packed = packLanes(spans.map(([startMin = 0, endMin = 0]) => ({ startMin, endMin })))
  expect(packed.map(({ lane, laneCount }) => `${lane}/${laneCount}`)).toEqual(lanes)
})
