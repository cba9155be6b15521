import { diffSyncData } from '../merge/diffSyncData'
import { memoryStore } from '../payload/slices.fixture'
import { noteEdits } from '../sharedFile'
import { type Transport, unseenKeys } from './history.fixture'

/** Each device in turn syncs in the ways that stand in its place. */
export function severalWays(waysOf: Transport[][]): Transport {
  const all = new Set(waysOf.flat())
  let devices = 0
  let news = 0
  return {
    isUnsure: () => true,
    // What has come in by one way has yet to go out by the other.
    writes: () => [...all].reduce((sum, way) => sum + way.writes(), news),
    connect(planner) {
      const store = memoryStore()
      const take: typeof planner.take = data => {
        const before = planner.data()
        if (diffSyncData(data, before, unseenKeys).length > 0) news++
        noteEdits(store, before, data)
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
