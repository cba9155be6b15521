/*
 * Random histories, with series among them, are lived by three planners that have no single place
 * in common to sync with, and afterwards no fault may be left.
 */
import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
// biome-ignore lint/style/noRestrictedImports: the planners meet as those of the sync's own simulation do.
import { severalWays } from '../../sync/simulation/severalWays.fixture'
// biome-ignore lint/style/noRestrictedImports: as above.
import { webdavFile } from '../../sync/webdav/webdavFile.fixture'
// biome-ignore lint/style/noRestrictedImports: as above.
import { sharedRows } from '../../syncServer/rows/sharedRows.fixture'
import { clocks, historiesWithSeries, World } from './world.fixture'

const runs = randomRuns(100)

it(
  'loses no word of a vault whose laptop syncs with a file and a server of rows at once',
  async () => {
    for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
    const property = fc.asyncProperty(clocks, historiesWithSeries, async (errors, history) => {
      // Both stores are made anew for each history, so that none finds the data of another.
      const [file, rows] = [webdavFile(), sharedRows()]
      // In the order of the devices: the second has the file alone and the phone the rows alone,
      // so what they tell each other has to pass through the first laptop.
      const world = new World(errors, undefined, severalWays([[file, rows], [file], [rows]]))
      await world.live(history)
      expect(await world.settle(20)).toBeLessThan(20)
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 600,
)
