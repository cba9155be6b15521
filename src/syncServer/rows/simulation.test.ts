import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { clocks, histories, World } from '../../sync/simulation/history.fixture'
import { sharedRows } from './sharedRows.fixture'

const numRuns = Number(process.env.HISTORIES ?? 300)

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
    await fc.assert(property, { numRuns })
  },
  30_000 + numRuns * 100,
)
