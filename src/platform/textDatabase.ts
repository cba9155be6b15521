import type { IDBPDatabase } from 'idb'
import type { DatabaseName } from './databases'
import { isResetInProgress } from './resetFlag'

// Texts for which the local store has no room, key by key, in an indexed database.

export interface TextDatabase {
  read(): Promise<Record<string, string>>
  /** Holds these texts and no others afterwards, unless `isWanted` says no when it comes to it. */
  replace(texts: Record<string, string>, isWanted?: () => boolean): Promise<void>
}

const storeName = 'texts'

export function textDatabase(name: DatabaseName): TextDatabase {
  let opened: Promise<IDBPDatabase> | undefined
  async function open() {
    // The package is fetched when it is first needed: no start waits for it.
    const { openDB } = await import('idb')
    if (isResetInProgress()) throw new Error('reset')
    const forget = () => {
      opened = undefined
    }
    return openDB(name, 1, {
      upgrade: database => void database.createObjectStore(storeName),
      // Somebody deletes the database, and would have to wait until this window is gone.
      blocking(_version, _nextVersion, event) {
        forget()
        ;(event.target as IDBDatabase).close()
      },
      terminated: forget,
    })
  }
  const database = () => {
    opened ??= open().catch(error => {
      opened = undefined
      throw error
    })
    return opened
  }

  return {
    async read() {
      const { store } = (await database()).transaction(storeName)
      const [keys, texts] = await Promise.all([store.getAllKeys(), store.getAll()])
      return Object.fromEntries(keys.map((key, index) => [key, texts[index]]))
    },
    async replace(texts, isWanted = () => true) {
      const opened = await database()
      if (!isWanted()) return
      const { store, done } = opened.transaction(storeName, 'readwrite')
      const keys = await store.getAllKeys()
      for (const key of keys) if (!Object.hasOwn(texts, String(key))) store.delete(key)
      // Most are long and the same as before: reading them costs less than writing.
      for (const [key, text] of Object.entries(texts)) {
        if ((await store.get(key)) !== text) store.put(text, key)
      }
      await done
    },
  }
}
