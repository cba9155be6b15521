/*
 * Checks with given times which numbers count as own writes, at the limits of age and count.
 */
import { expect, it } from 'vitest'
import { isOwnSeq, rememberOwnSeq } from './ownWrites'

it('knows its own writes of the last ten minutes, and no more than it can hold', () => {
  for (const seq of [undefined, 0, -1, '5', Number.NaN]) rememberOwnSeq(seq, 0)
  rememberOwnSeq(7, 0)
  expect([isOwnSeq(0, 0), isOwnSeq(7, 600_000), isOwnSeq(8, 0), isOwnSeq(7, 600_001)]).toEqual([
    false,
    true,
    false,
    false,
  ])
  // One more than the 4096 kept, so 1, the oldest, goes.
  for (let seq = 1; seq <= 4097; seq++) rememberOwnSeq(seq, 700_000)
  expect([isOwnSeq(1, 700_000), isOwnSeq(2, 700_000)]).toEqual([false, true])
})
