/*
 * Lives through histories on devices that share a single file, and expects them to settle without
 * faults. Random histories look for unforeseen orders of events; the two tests after them fix a
 * lost clock and pairs of edits made apart.
 */
import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
import { deedsApart, liveApart } from './apart.fixture'
import { clocks, histories, World } from './history.fixture'
import { sharedFile } from './sharedFile.fixture'

// HISTORIES=10000 npx vitest run src/sync/simulation    lives through others, and more of them

const runs = randomRuns(300)

it(
  'ends with equal planners, nothing lost, and a file that comes to rest',
  async () => {
    vi.spyOn(console, 'warn').mockReturnValue()
    const property = fc.asyncProperty(clocks, histories(), async (offsets, history) => {
      const world = new World(sharedFile(), offsets)
      await world.live(history)
      expect(await world.settle()).toBeLessThan(6)
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 100,
)

it('keeps what was planned while a clock had lost its time, however late it is shared', async () => {
  const world = new World(sharedFile(), [0, 0, 0])
  const sync = { device: 0, fate: 'stored', typed: null, quicker: null } as const
  const threeMonths = { wait: 90 * 86_400_000 }
  const setClock = (error: number) => ({ device: 0, setClock: error })
  // The clock is off by the whole span from 1970 to 10 March 2026 (month 2 is March) while the
  // task is planned. The only sync of device 0 in this list comes before that, so the task is
  // still unshared when 90 days have passed.
  await world.live([
    sync,
    setClock(-Date.UTC(2026, 2, 10)),
    { device: 0, deed: 'planTask', choice: 0 },
    setClock(0),
    threeMonths,
    { ...sync, device: 1 },
  ])
  await world.settle()
  expect(world.faults()).toEqual([])
})

it.each(deedsApart)('keeps what only one device has changed: %s here, %s there', async (first, second, outcome) => {
  for (const planner of await liveApart(sharedFile(), first, second)) expect(planner).toMatchObject(outcome)
})
