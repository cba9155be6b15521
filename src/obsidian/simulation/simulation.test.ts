import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { clocks, histories, World } from './world.fixture'

// HISTORIES=10000 npx vitest run src/obsidian/simulation    lives through others, and more of them

const numRuns = Number(process.env.HISTORIES ?? 1000)
const seed = process.env.HISTORIES ? {} : { seed: 1 }

it.each([
  ['planners, vaults and editors', false],
  ['planners, a vault with its plugin, and editors', true],
])(
  'loses no word between %s, and comes to rest',
  async (_, isPaired) => {
    vi.spyOn(console, 'warn').mockReturnValue()
    const property = fc.asyncProperty(clocks, histories(), async (errors, history) => {
      const world = new World(errors, isPaired)
      await world.live(history)
      expect(await world.settle()).toBeLessThan(12)
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, { numRuns, ...seed })
  },
  30_000 + numRuns * 300,
)
