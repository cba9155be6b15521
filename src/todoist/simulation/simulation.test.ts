import fc from 'fast-check'
import { expect, it } from 'vitest'
import { clocks, histories, World } from './world.fixture'

// HISTORIES=10000 npx vitest run src/todoist/simulation    lives through more of them

const numRuns = Number(process.env.HISTORIES ?? 1000)

it(
  'loses no edit, closes nothing that nobody has ticked, and comes to rest',
  async () => {
    const property = fc.asyncProperty(clocks, histories, async (clockErrors, history) => {
      const world = new World(clockErrors)
      await world.live(history)
      expect(await world.settle()).toBeLessThan(9)
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, { numRuns })
  },
  30_000 + numRuns * 100,
)
