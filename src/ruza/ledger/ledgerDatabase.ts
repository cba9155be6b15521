import type { IDBPObjectStore } from 'idb'
import { kvStoreName, openKvDatabase } from '../../platform/kvDatabase'
import type { RuzaRecord } from '../records'
import { applyWrites, joinLists, type LedgerWrite, type WriteOutcome } from './writes'

// The ledger is one long stored value. This module runs in a worker, so that no picture waits while it is copied.

const databaseName = 'tolvane-ruza'
const listKey = 'records'
const ownerKey = 'owner'
const restoredKey = 'restored'

/** An account's id; null for somebody who has none. */
export type LedgerOwner = string | null

/** A list that a restore has laid aside, until the texts that belong to it are written. */
interface RestoredList {
  owner: LedgerOwner
  list: RuzaRecord[]
  mark: string
}

type KvStore = IDBPObjectStore<unknown, [typeof kvStoreName], typeof kvStoreName, 'readwrite'>

const keyOfOther = (owner: string) => `${listKey}:${owner}`

/** Where an owner's list stands: a window may still be open whose user has left in another. */
async function keyOf(store: KvStore, owner: LedgerOwner): Promise<string> {
  const present = (await store.get(ownerKey)) ?? null
  return owner === null || owner === present ? listKey : keyOfOther(owner)
}

/** Puts another account's list aside until that returns. What was done before signing in joins the account's own. */
async function handOver(store: KvStore, owner: LedgerOwner): Promise<void> {
  const previous = (await store.get(ownerKey)) ?? null
  if (previous === owner) return
  let list = await store.get(listKey)
  if (previous !== null) {
    await store.put(list ?? [], keyOfOther(previous))
    list = undefined
  }
  if (owner !== null) {
    const own = await store.get(keyOfOther(owner))
    if (own) list = joinLists(own, joinLists(list, []))
    await store.delete(keyOfOther(owner))
  }
  await store.put(list ?? [], listKey)
  await store.put(owner, ownerKey)
}

/** The list that was laid aside under this mark takes the place of all that stands. Any other one is thrown away. */
async function settleRestore(store: KvStore, mark: string | null): Promise<void> {
  const restored = (await store.get(restoredKey)) as RestoredList | undefined
  if (!restored) return
  if (restored.mark === mark) await store.put(restored.list, await keyOf(store, restored.owner))
  await store.delete(restoredKey)
}

/** One step that nothing else comes between. Either all of it is stored, or it fails and nothing is. */
async function inOneStep<T>(work: (store: KvStore) => Promise<T>): Promise<T> {
  const database = await openKvDatabase(databaseName)
  if (!database) throw new Error('noDatabase')
  const transaction = database.transaction(kvStoreName, 'readwrite')
  try {
    const result = await work(transaction.store as KvStore)
    await transaction.done
    return result
  } catch (error) {
    transaction.done.catch(() => {})
    try {
      transaction.abort()
    } catch {
      // The transaction has ended by itself.
    }
    throw error
  }
}

/** What was last read, until the window has fetched it. */
let lastRead: RuzaRecord[] = []

/** Short enough that no picture comes late while the window takes one in. */
const pieceLength = 200

export const ledgerDatabase = {
  opens: async () => (await openKvDatabase(databaseName)) !== null,

  /** Answers the number of pieces in which the list is to be fetched. */
  read: (owner: LedgerOwner): Promise<number> =>
    inOneStep(async store => {
      await handOver(store, owner)
      const stored = await store.get(listKey)
      lastRead = Array.isArray(stored) ? stored : []
      return Math.ceil(lastRead.length / pieceLength)
    }),

  async fetch(piece: number): Promise<RuzaRecord[]> {
    return lastRead.slice(piece * pieceLength, (piece + 1) * pieceLength)
  },

  /** All at once, for whoever works in this thread, too. `waiting` has yet to be written. */
  list: (owner: LedgerOwner, waiting: RuzaRecord[], restoreMark: string | null): Promise<RuzaRecord[]> =>
    inOneStep(async store => {
      if (restoreMark !== null) await settleRestore(store, restoreMark)
      return joinLists(await store.get(await keyOf(store, owner)), waiting)
    }),

  write: (owner: LedgerOwner, writes: LedgerWrite[]): Promise<WriteOutcome> =>
    inOneStep(async store => {
      const key = await keyOf(store, owner)
      const { list, copies, refused } = applyWrites(await store.get(key), writes)
      await store.put(list, key)
      return { copies, refused }
    }),

  layAside: (restored: RestoredList): Promise<void> =>
    inOneStep(async store => {
      await store.put(restored, restoredKey)
    }),

  settleRestore: (mark: string | null): Promise<void> => inOneStep(store => settleRestore(store, mark)),
}

export type LedgerDatabase = typeof ledgerDatabase
