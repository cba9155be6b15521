import { memoryStore } from '../payload/slices.fixture'
import { noteEdits } from '../sharedFile'
import { plannerSideOf, type Transport } from '../simulation/history.fixture'
import { SyncError } from '../syncError'
import { config, Server } from './devices.fixture'
import { createFileRounds } from './fileRounds'
import type { SyncFileProvider } from './providers'

interface Circumstances {
  tags?: Server['tags']
  /** After how many syncs the file is copied, and after how many more the copy takes its place. */
  oldCopy?: [made: number, putBack: number]
  /** The first device has a version that neither counts writes nor names files: it finds nothing of both, and leaves none. */
  hasEarlierVersion?: boolean
}

function withoutMarks(text: string): string {
  const { writes, writtenBy, id, ...file } = JSON.parse(text)
  return JSON.stringify(file)
}

const earlier = ({ read, write, ...provider }: SyncFileProvider): SyncFileProvider => ({
  ...provider,
  async read(...request) {
    const answer = await read(...request)
    return answer && answer !== 'unchanged' ? { ...answer, text: withoutMarks(answer.text) } : answer
  },
  write: (config, text, condition) => write(config, withoutMarks(text), condition),
})

/** The real rounds, with a server that may lose a request or its answer, or get an old copy of the file back. */
export function webdavFile({ tags = 'sound', oldCopy, hasEarlierVersion = false }: Circumstances = {}): Transport {
  const server = new Server()
  server.tags = tags
  let devices = 0
  let syncs = 0
  let copy: string | null = null
  function keepOldCopy(): void {
    syncs++
    const [made, putBack] = oldCopy ?? []
    if (syncs === made) copy = server.text
    if (!made || !putBack || syncs !== made + putBack || !copy) return
    server.put(copy)
    server.requests.push('old copy')
  }
  return {
    isUnsure: () => tags !== 'sound' || oldCopy !== undefined || hasEarlierVersion,
    writes: () => server.requests.filter(request => request !== 'read').length,
    connect(planner, store = memoryStore()) {
      const deviceId = `device ${++devices}`
      const own = server.provider(SyncError) as SyncFileProvider
      const provider = hasEarlierVersion && devices === 1 ? earlier(own) : own
      const fileRounds = createFileRounds({
        store,
        planner: plannerSideOf(planner, store),
        provider: () => provider,
        deviceId: () => deviceId,
        retentionDays: () => 30,
        now: () => new Date(planner.now()),
        keepOdd: () => {},
        pause: async () => {},
        giveWay: async () => {},
        onWrite: () => {},
      })
      return {
        noticeEdit: (before, after) => noteEdits(store, before, after),
        async sync(fate, meanwhile) {
          keepOldCopy()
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
