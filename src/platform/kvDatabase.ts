import type { IDBPDatabase } from 'idb'
import type { DatabaseName } from './databases'
import { followResets, isResetInProgress } from './resetFlag'

// Databases that hold structured values under plain keys, all in one object store.

export const kvStoreName = 'kv'

const opened = new Map<string, Promise<IDBPDatabase | null>>()

type Upgrade = (database: IDBPDatabase) => void
const makeKvStore: Upgrade = database => void database.createObjectStore(kvStoreName)

function open(name: DatabaseName, upgrade: Upgrade): Promise<IDBPDatabase | null> {
  return new Promise(resolve => {
    const giveUp = () => resolve(null)
    // A window follows resets from its start. A worker does so from here on.
    if (typeof window === 'undefined') followResets()
    import('idb')
      .then(({ openDB }) => {
        if (isResetInProgress()) return null
        return openDB(name, 1, {
          upgrade,
          blocked: giveUp,
          // Another window deletes the database, and would have to wait until this one is gone.
          blocking(_version, _nextVersion, event) {
            opened.delete(name)
            ;(event.target as IDBDatabase).close()
          },
          // The browser has closed the database, as when the user clears its data: the next call opens it anew.
          terminated: () => opened.delete(name),
        })
      })
      .then(resolve, giveUp)
  })
}

/**
 * Null where the database can't be opened. That answer stands until the next start, so that no list is kept in two
 * places.
 */
export function openKvDatabase(name: DatabaseName, upgrade = makeKvStore): Promise<IDBPDatabase | null> {
  const known = opened.get(name) ?? open(name, upgrade)
  opened.set(name, known)
  return known
}
