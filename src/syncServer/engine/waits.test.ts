/*
 * Checks the rests that `createWaits` hands out: how they grow with repeated failures, where they
 * stop growing, and which ones end when the network returns. The clock stands still at 0, so no
 * rest runs out between two failures and the strikes alone decide its length.
 */
import { expect, it } from 'vitest'
import { VaultError } from '../client/vaultError'
import { createWaits } from './waits'

/**
 * `of` answers null where nothing is waited for, so its missing `retryInMs` counts as 0 seconds.
 */
const seconds = (ms = 0) => ms / 1000
const refused = (status: number) => new VaultError('VAULT_ERROR', 'refused', { status })

// The sixth push failure would give 30 * 2^5 = 960 s and is cut to 900; the fifth pull failure,
// 480 s, is cut to 300.
it.each([
  ['a server that fails', refused(500), [30, 60, 120, 240, 480, 900, 900], [30, 60, 120, 240, 300, 300, 300]],
  ['a broken line', new TypeError('Failed to fetch'), [30, 60], [30, 60]],
  ['a proxy that takes the token away', refused(401), [3600, 3600], [3600, 3600]],
  ['a passphrase that is missing', new VaultError('PASSPHRASE_REQUIRED', 'missing'), [0, 0], [0, 0]],
  ['a full device', new DOMException('full', 'QuotaExceededError'), [0, 0], [0, 0]],
])('waits longer each time after %s', (_, error, pushes, pulls) => {
  const waits = createWaits(() => new Date(0))
  // Both directions use the same `waits`, so pulls starting again at 30 s show that strikes are
  // counted per direction.
  const waitsOf = (direction: 'push' | 'pull', count: number) =>
    Array.from({ length: count }, () => {
      waits.fail(direction, error)
      return seconds(waits.of(direction)?.retryInMs)
    })
  expect(waitsOf('push', pushes.length)).toEqual(pushes)
  expect(waitsOf('pull', pulls.length)).toEqual(pulls)
})

it('waits no longer for a line once that is back, but for a server that has refused', () => {
  const waits = createWaits(() => new Date(0))
  waits.fail('pull', new TypeError('Failed to fetch'))
  waits.fail('push', new VaultError('QUOTA_EXCEEDED', 'full', { status: 413 }))
  waits.cutShort()
  expect([waits.of('pull'), waits.of('push')?.reason]).toEqual([null, 'quota'])
})
