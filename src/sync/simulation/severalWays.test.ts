import 'fake-indexeddb/auto'
import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { diffSyncData } from '../merge/diffSyncData'
import { memoryStore } from '../payload/slices.fixture'
import { sharedFolder } from '../snapshot/sharedFolder.fixture'
import { webdavFile } from '../webdav/webdavFile.fixture'
import { clocks, histories, type Transport, unseenKeys, World } from './history.fixture'

/** The first device syncs with a server and a folder; each of the others with one of both. */
function severalWays(): Transport {
  const server = webdavFile()
  const folder = sharedFolder({ keepsCopies: true, isEncrypted: false, isClosedAfterwards: false })
  const waysOf = [[server, folder], [folder], [server]]
  let devices = 0
  let news = 0
  return {
    // What has come in by one way has yet to go out by the other.
    writes: () => server.writes() + folder.writes() + news,
    connect(planner) {
      const store = memoryStore()
      const take: typeof planner.take = data => {
        if (diffSyncData(data, planner.data(), unseenKeys).length > 0) news++
        planner.take(data)
      }
      const ways = (waysOf[devices++] ?? []).map(way => way.connect({ ...planner, take }, store))
      return {
        noticeEdit(before, after) {
          for (const way of ways) way.noticeEdit(before, after)
        },
        async sync(fate, meanwhile) {
          const failures: unknown[] = []
          for (const way of ways) await way.sync(fate, meanwhile).catch(error => failures.push(error))
          if (failures.length > 0) throw failures[0]
        },
      }
    },
  }
}

const numRuns = Number(process.env.HISTORIES ?? 200)

it(
  'brings three devices to the same plans, of which one syncs in two ways',
  async () => {
    for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
    const property = fc.asyncProperty(clocks, histories(), async (offsets, history) => {
      const world = new World(severalWays(), offsets)
      await world.live(history)
      expect(await world.settle(20)).toBeLessThan(20)
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, { numRuns })
  },
  30_000 + numRuns * 600,
)
