import fc from 'fast-check'
import { expect, it } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
import { clocks, histories, World } from './world.fixture'

// HISTORIES=10000 npx vitest run src/todoist/simulation    lives through others, and more of them

const runs = randomRuns(1000)

/** The tick has arrived, but its answer was lost, and the item is open again. */
const reopenedAfterLostAnswer: Parameters<World['live']>[0] = [
  { device: 1, ask: 'answered' },
  { device: 1, item: 'milk', deed: 'tick' },
  { device: 1, share: true },
  { device: 0, writeback: true },
  { device: 0, share: true },
  { device: 0, ask: 'answer lost' },
  { item: 'milk', remote: 'reopen' },
]

it(
  'loses no edit, closes nothing that nobody has ticked, and comes to rest',
  async () => {
    const property = fc.asyncProperty(clocks, histories, async (clockErrors, history) => {
      const world = new World(clockErrors)
      await world.live(history)
      expect(await world.settle()).toBeLessThan(9)
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, { ...runs, examples: [[[0, 0], reopenedAfterLostAnswer]] })
  },
  30_000 + runs.numRuns * 100,
)
