/*
 * Lives through random histories on three devices and expects them to come to rest without faults.
 * Only the first device has both ways, so what the second does can reach the third just through
 * it.
 */
import 'fake-indexeddb/auto'
import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
import { sharedFolder } from '../snapshot/sharedFolder.fixture'
import { webdavFile } from '../webdav/webdavFile.fixture'
import { clocks, histories, type Transport, World } from './history.fixture'
import { severalWays } from './severalWays.fixture'

/** The first device syncs with a server and a folder; each of the others with one of both. */
function serverAndFolder(): Transport {
  const server = webdavFile()
  const folder = sharedFolder({ keepsCopies: true, isEncrypted: false, isClosedAfterwards: false })
  return severalWays([[server, folder], [folder], [server]])
}

const runs = randomRuns(200)

it(
  'brings three devices to the same plans, of which one syncs in two ways',
  async () => {
    for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
    const property = fc.asyncProperty(clocks, histories(), async (offsets, history) => {
      // Each run needs a transport of its own: severalWays gives out its places by counting
      // connects, so a fourth device on a used one would get no way at all.
      const world = new World(serverAndFolder(), offsets)
      await world.live(history)
      expect(await world.settle(20)).toBeLessThan(20)
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 600,
)
