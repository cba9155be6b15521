/*
 * Random histories are lived by two laptops and a phone with clocks that may be wrong, once
 * without and once with series, and each must come to rest without faults.
 */
import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
import { clocks, histories, historiesWithSeries, World } from './world.fixture'

// HISTORIES=10000 npx vitest run src/obsidian/simulation    lives through others, and more of them

const runs = randomRuns(1000)

it.each([
  ['loses no word between planners, vaults and editors, and comes to rest', histories()],
  ['does so, too, when tasks are made series', historiesWithSeries],
])(
  '%s',
  async (_, histories) => {
    vi.spyOn(console, 'warn').mockReturnValue()
    const property = fc.asyncProperty(clocks, histories, async (errors, history) => {
      const world = new World(errors)
      await world.live(history)
      expect(await world.settle()).toBeLessThan(12)
      // This has to follow settle(), since faults() compares the devices with each other, and they
      // may differ until all have met.
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 300,
)
