/*
 * Runs random and fixed histories of several devices against the in-memory server of rows, and
 * checks that the planners agree, lose nothing and bring back nothing that was taken back. The
 * scenarios and most expectations come from the shared simulation fixtures; this side supplies the
 * transport, alone or beside a file.
 */
import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
import { deedsApart, listsAfter, liveApart, subtasksApart } from '../../sync/simulation/apart.fixture'
import { clocks, type Fate, histories, World } from '../../sync/simulation/history.fixture'
import { lastEditsStand, writing } from '../../sync/simulation/onePerson.fixture'
import { severalWays } from '../../sync/simulation/severalWays.fixture'
import { webdavFile } from '../../sync/webdav/webdavFile.fixture'
import { sharedRows } from './sharedRows.fixture'

// One in some thousands of other histories may lose a tick: where a task was ticked here, and moved there in the same moment.

const runs = randomRuns(300)

// The time limit grows with the number of runs: 300 of them get 30,000 + 300 × 100 = 60,000 ms.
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

it.each(deedsApart)('keeps what only one device has changed: %s here, %s there', async (first, second, outcome) => {
  for (const planner of await liveApart(sharedRows(), first, second)) expect(planner).toMatchObject(outcome)
})

it.each(subtasksApart)('joins %s', async (_, steps, outcome) => {
  // Gets the function itself, not an opened server as above.
  expect(await listsAfter(sharedRows, steps)).toEqual([outcome])
})

/**
 * One way has both rows and file, the others one each. All share the same two stores, so news
 * passes between the last two only through the first.
 */
const rowsAndFile = () => {
  const [rows, file] = [sharedRows(), webdavFile()]
  return severalWays([[rows, file], [rows], [file]])
}
/** A line can return that was deleted before this device has heard whether its write had arrived. */
const answered = fc.constantFrom<Fate>('stored', 'stored', 'stored', 'unreachable', 'request lost')
it.each([
  ['alone', sharedRows, undefined],
  ['alone, also of what was typed', sharedRows, writing(answered)],
  ['beside a file', rowsAndFile, undefined],
])(
  'brings back nothing that somebody has taken back, with rows %s',
  async (_, openTransport, life) => {
    vi.spyOn(console, 'warn').mockReturnValue()
    await fc.assert(lastEditsStand(fc.constant(null), openTransport, life), runs)
  },
  30_000 + runs.numRuns * 100,
)
