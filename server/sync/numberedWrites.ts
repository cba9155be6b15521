import type { Store } from './store'

/**
 * Writes all items or none, each under a number of its own, and answers the highest number that was used. All apps and
 * intents of an account share one sequence: a device keeps a single cursor over its events. It follows the clock, so that
 * a restored backup gives out no number again.
 */
export function createNumberedWrites(store: Store) {
  const next = store.prepare(
    'update accounts set last_seq = max(last_seq + 1, ?) where id = ? returning last_seq as seq',
  )

  return <Item>(account: string, items: Item[], write: (item: Item, seq: number) => { changes: number | bigint }) =>
    store
      .transaction(() => {
        let maxSeq: number | undefined
        for (const item of items) {
          const { seq } = next.get(Date.now(), account) as { seq: number }
          if (write(item, seq).changes) maxSeq = seq
        }
        return maxSeq
      })
      .immediate()
}
