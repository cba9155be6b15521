// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
import { histories, World } from './world.fixture'

// HISTORIES=3000 npx vitest run src/intents/simulation    lives through others, and more of them

const runs = randomRuns(300)

it(
  'loses no event, and lets none act twice',
  async () => {
    vi.spyOn(console, 'warn').mockReturnValue()
    vi.stubGlobal('navigator', {})
    // Each history gets a world of its own. The order counts: settle lets everything arrive and
    // all devices catch up, and repeat, which settles once more, needs the events that were
    // delivered before. Only then are faults meaningful.
    const property = fc.asyncProperty(histories, async history => {
      const world = new World()
      await world.live(history)
      await world.settle()
      await world.repeat()
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 300,
)
