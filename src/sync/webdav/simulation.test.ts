/*
 * Plays random histories on simulated devices that share one WebDAV file and checks that they
 * settle within a few rounds and without faults. The second test has two devices act apart. Each
 * run builds its own server, so no state passes between runs.
 */
import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
import { deedsApart, liveApart } from '../simulation/apart.fixture'
import { clocks, histories, World } from '../simulation/history.fixture'
import { webdavFile } from './webdavFile.fixture'

const runs = randomRuns(200)

it(
  'brings three devices to the same plans, whatever is lost on the way',
  async () => {
    vi.spyOn(console, 'warn').mockReturnValue()
    // The repeated value gives sound tags about half of the draws.
    const tags = fc.constantFrom('sound', 'sound', 'none', 'changing')
    // With [3, 2] the file is copied before the third sync and put back before the fifth.
    const oldCopy = fc.tuple(fc.integer({ min: 1, max: 8 }), fc.integer({ min: 1, max: 10 }))
    // The earlier version takes an old copy for the newest.
    const circumstances = fc.oneof(fc.record({ tags, oldCopy }), fc.record({ tags, hasEarlierVersion: fc.boolean() }))
    const property = fc.asyncProperty(circumstances, clocks, histories(), async (circumstances, offsets, history) => {
      const world = new World(webdavFile(circumstances), offsets)
      await world.live(history)
      expect(await world.settle()).toBeLessThan(6)
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 200,
)

it.each(deedsApart)('keeps what only one device has changed: %s here, %s there', async (first, second, outcome) => {
  for (const planner of await liveApart(webdavFile(), first, second)) expect(planner).toMatchObject(outcome)
})
