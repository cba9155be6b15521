/*
 * Runs random histories of devices over the shared folder, under each mix of copies, encryption
 * and closed planners that comes up, and expects them to settle without faults.
 */
import 'fake-indexeddb/auto'
import fc from 'fast-check'
import { beforeAll, expect, it, vi } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
import { setupEncryptionKey } from '../crypto/fileKey'
import { clocks, histories, World } from '../simulation/history.fixture'
import { sharedFolder } from './sharedFolder.fixture'

/**
 * The timeout grows with this number: 200 runs would get 30 s + 200 × 0.4 s = 110 s.
 */
const runs = randomRuns(200)

beforeAll(() => setupEncryptionKey('a passphrase'))

it(
  'brings three devices to the same plans through a folder that somebody else carries about',
  async () => {
    // Failed writes belong to the histories, and each would be logged.
    for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
    const circumstances = fc.record({
      keepsCopies: fc.boolean(),
      isEncrypted: fc.boolean(),
      isClosedAfterwards: fc.boolean(),
    })
    const property = fc.asyncProperty(circumstances, clocks, histories(), async (circumstances, offsets, history) => {
      const world = new World(sharedFolder(circumstances), offsets)
      await world.live(history)
      expect(await world.settle(20)).toBeLessThan(20)
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 400,
)
