import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
import { clocks, histories, World } from '../../sync/simulation/history.fixture'
import { sharedRows } from './sharedRows.fixture'

const runs = randomRuns(300)

it(
  'ends with equal planners, nothing lost, and a server that comes to rest',
  async () => {
    vi.spyOn(console, 'warn').mockReturnValue()
    const property = fc.asyncProperty(clocks, histories(), async (offsets, history) => {
      const world = new World(sharedRows(), offsets)
      await world.live(history)
      expect(await world.settle()).toBeLessThan(6)
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 100,
)
