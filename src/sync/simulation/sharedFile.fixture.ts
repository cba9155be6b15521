/*
 * Keeps one JSON text in memory that the connected planners read, merge and replace. The file and
 * the count of writes are common to all devices, while heldAt and bases belong to one. A round
 * takes the file's news into the planner first and writes only if more than order differs; sync
 * repeats rounds until one is not overtaken.
 */
import { basesOf, noBases, withSent } from '../merge/bases'
import { diffSyncData } from '../merge/diffSyncData'
import { mendSyncData } from '../merge/mendSyncData'
import { mergeSyncData } from '../merge/mergeSyncData'
import type { Transport } from './history.fixture'

/** The least that a way of syncing can be: one text, which is only replaced by whoever has seen it. */
export function sharedFile(): Transport {
  let file: { text: string } | null = null
  let writes = 0

  return {
    writes: () => writes,
    connect(planner) {
      let heldAt: string | null = null
      let bases = noBases

      /** False when somebody else was quicker. */
      async function tryRound(fate: string, meanwhile: () => Promise<void>): Promise<boolean> {
        const read = file
        const [now, local] = [planner.now(), planner.data()]
        let written = local
        if (read) {
          const remote = mendSyncData(JSON.parse(read.text)).data
          const result = mergeSyncData(local, remote, { now, boundary: heldAt, ...bases })
          if (result.localChanged) planner.take(result.data)
          bases = basesOf(remote, planner.data())
          const differences = result.remoteChanged ? diffSyncData(result.data, remote, result.deviceLocalKeys) : []
          // This holds for an empty list too, so a file that lacks nothing is not written again.
          if (differences.every(({ kind }) => kind === 'order')) {
            heldAt = new Date(now).toISOString()
            return true
          }
          written = result.data
        }
        await meanwhile()
        // Every write makes a new object, so identity shows that somebody wrote in between, even
        // the same text.
        if (file !== read) return false
        // Noted before a fate can throw, so it is kept whether the request or only the answer gets
        // lost.
        bases = withSent(bases, written)
        if (fate === 'request lost' || fate === 'half stored') throw new TypeError(fate)
        file = { text: JSON.stringify(written) }
        writes++
        if (fate === 'answer lost') throw new TypeError(fate)
        heldAt = new Date(now).toISOString()
        bases = basesOf(written, planner.data())
        return true
      }

      return {
        noticeEdit(before, after) {
          bases = basesOf(before, after, bases)
        },
        async sync(fate, meanwhile) {
          if (fate === 'unreachable') throw new TypeError(fate)
          if (!(await tryRound(fate, meanwhile))) while (!(await tryRound(fate, async () => {})));
        },
      }
    },
  }
}
