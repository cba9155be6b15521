import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { notesOf } from '../merge/notes'
import { memoryStore } from '../payload/slices.fixture'
import { noteEdits } from '../sharedFile'
import { clocks, histories, plannerSideOf, type Transport, World } from '../simulation/history.fixture'
import { SyncError } from '../syncError'
import { config, Server } from './devices.fixture'
import { createFileRounds } from './fileRounds'
import type { SyncFileProvider } from './providers'

/** The real rounds, with a server that may lose a request or its answer. */
function webdavFile(tags: Server['tags']): Transport {
  const server = new Server()
  server.tags = tags
  return {
    writes: () => server.requests.filter(request => request !== 'read').length,
    connect(planner) {
      const store = memoryStore()
      const fileRounds = createFileRounds({
        store,
        planner: plannerSideOf(planner),
        provider: () => server.provider(SyncError) as SyncFileProvider,
        retentionDays: () => 30,
        now: () => new Date(planner.now()),
        keepOdd: () => {},
        pause: async () => {},
        giveWay: async () => {},
        onWrite: () => {},
      })
      return {
        noticeEdit: (before, after) => noteEdits(store, notesOf(before), notesOf(after)),
        async sync(fate, meanwhile) {
          let reads = 0
          let between = meanwhile
          const fault: Server['fault'] = async (step, isDone) => {
            if (fate === 'unreachable') return 'NETWORK_ERROR'
            if (isDone) return fate === 'answer lost' ? 'NETWORK_ERROR' : undefined
            // Without tags, nothing guards the moment between the last look and the write.
            if (step === (tags === 'none' ? 'read' : 'write') && (step === 'write' || ++reads === 2)) {
              const happens = between
              between = async () => {}
              await happens()
              // Another device may have had its own faults meanwhile.
              server.fault = fault
            }
            return step === 'write' && fate === 'request lost' ? 'NETWORK_ERROR' : undefined
          }
          server.fault = fault
          await fileRounds.run(config, { firstSync: 'merge' })
        },
      }
    },
  }
}

const numRuns = Number(process.env.HISTORIES ?? 200)

it(
  'brings three devices to the same plans, whatever is lost on the way',
  async () => {
    vi.spyOn(console, 'warn').mockReturnValue()
    const tags = fc.constantFrom('sound', 'sound', 'none', 'changing')
    const property = fc.asyncProperty(tags, clocks, histories(), async (tags, offsets, history) => {
      const world = new World(webdavFile(tags), offsets)
      await world.live(history)
      expect(await world.settle()).toBeLessThan(6)
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, { numRuns })
  },
  30_000 + numRuns * 200,
)
