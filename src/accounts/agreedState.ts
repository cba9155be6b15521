import type { TextDatabase } from '../platform/textDatabase'
import type { TextStore } from '../platform/textStore'
import type { SnapshotRow, SnapshotRows } from './hostedClient'
import { type SyncedPayload, validateSyncedPayload } from './syncedKeys'
import { readOwner, stateOf } from './syncState'

// The last state on which this device and its account agreed: with it, changes made on both sides can be told apart and
// joined. The local store has no room for it beside the present one.

const versionKey = 'version'

export type AgreedState = ReturnType<typeof createAgreedState>

export function createAgreedState(bareRows: SnapshotRows, store: TextStore, database: TextDatabase) {
  /** The last row that was read or written. */
  let seen: SnapshotRow | null = null
  const versionOf = (userId: string) => `${userId} ${stateOf(store, userId).baseVersion}`

  /** To be called once the device has settled with a row: keeps what it holds. */
  async function keep(userId: string): Promise<void> {
    const row = seen
    if (row?.updated_at !== stateOf(store, userId).baseVersion) return
    seen = null
    try {
      const texts = { ...validateSyncedPayload(row.payload), [versionKey]: versionOf(userId) }
      await database.replace(texts, () => readOwner(store) === userId)
    } catch (error) {
      // Without it, the user is asked about the next changes that meet.
      console.warn('The state agreed with the account could not be kept:', error)
    }
  }

  /** The next row may follow at once, while the last one is what both have agreed on. */
  async function see(userId: string, row: SnapshotRow | null) {
    await keep(userId)
    seen = row
    return row
  }

  return {
    /** The account's rows; what passes here is known. */
    rows: {
      version: bareRows.version,
      read: async userId => see(userId, await bareRows.read(userId)),
      insert: async (userId, payload) => see(userId, await bareRows.insert(userId, payload)),
      async update(userId, payload, base) {
        const version = await bareRows.update(userId, payload, base)
        if (version !== null) seen = { payload, updated_at: version }
        return version
      },
    } satisfies SnapshotRows as SnapshotRows,
    keep,
    /** Null when it isn't known. */
    async find(userId: string): Promise<SyncedPayload | null> {
      try {
        const { [versionKey]: version, ...texts } = await database.read()
        return version === versionOf(userId) ? texts : null
      } catch {
        return null
      }
    },
    clear: () => database.replace({}),
  }
}
