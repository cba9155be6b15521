import type { IDBPDatabase } from 'idb'
import type { DatabaseName } from './databases'
import { isResetInProgress } from './resetFlag'

// Keys that the browser keeps for the planner. It can hold them so that they are used, but never handed out.

/** Opens the database for each call, as these are few: so nobody who deletes it has to wait. */
async function inDatabase<Value>(
  name: DatabaseName,
  storeName: string,
  work: (database: IDBPDatabase) => Promise<Value>,
  mayCreate = true,
): Promise<Value> {
  const { openDB } = await import('idb')
  if (isResetInProgress()) throw new Error('reset')
  const database = await openDB(name, 1, {
    upgrade(database, _from, _to, transaction) {
      if (mayCreate) return void database.createObjectStore(storeName)
      // A database that was only made for a question goes again.
      transaction.done.catch(() => {})
      transaction.abort()
    },
  })
  try {
    return await work(database)
  } finally {
    database.close()
  }
}

export const keyDatabase = (name: DatabaseName, storeName = 'keys') => ({
  /** Nothing when there is no such key, nor a database: none is made for the question. */
  async read(key: string): Promise<unknown> {
    try {
      return await inDatabase(name, storeName, database => database.get(storeName, key), false)
    } catch {
      return undefined
    }
  },
  write: (key: string, value: unknown): Promise<void> =>
    inDatabase(name, storeName, async database => void (await database.put(storeName, value, key))),
  /** Answers what the database then holds: the value of the first window that asked. */
  writeFirst: <Value>(key: string, value: Value): Promise<Value> =>
    inDatabase(name, storeName, async database => {
      const { store, done } = database.transaction(storeName, 'readwrite')
      const held = await store.get(key)
      if (held === undefined) store.put(value, key)
      await done
      return held ?? value
    }),
  async remove(key: string): Promise<void> {
    try {
      await inDatabase(name, storeName, database => database.delete(storeName, key), false)
    } catch {
      // There was no database.
    }
  },
})
