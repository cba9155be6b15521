import { openKvDatabase } from '../platform/kvDatabase'
import type { BackupFrequency } from './schedule'

// Automatic backups on this device. Each holds the whole planner, so lists are made from the keys alone: an id names
// frequency and time.

const databaseName = 'tolvane-auto-backups'
const storeName = 'backups'

/** `sync`: made before a sync deleted much of the planner. */
type Occasion = BackupFrequency | 'sync'

export interface LocalBackup {
  id: string
  timestamp: string
  frequency: string
}

async function open() {
  const database = await openKvDatabase(databaseName, database => {
    const store = database.createObjectStore(storeName, { keyPath: 'id' })
    for (const name of ['timestamp', 'frequency']) store.createIndex(name, name)
  })
  if (!database) throw new Error('This browser keeps no backups.')
  return database
}

function readId(id: unknown): LocalBackup[] {
  const [, frequency, timestamp] = /^auto-([a-z]+)-(\d{4}-\d\d-\d\dT[\d:.]+Z)$/.exec(String(id)) ?? []
  return frequency && timestamp ? [{ id: String(id), timestamp, frequency }] : []
}

const newestFirst = (ids: unknown[]): LocalBackup[] =>
  ids.flatMap(readId).sort((one, other) => Date.parse(other.timestamp) - Date.parse(one.timestamp))

export const autoBackupStore = {
  async saveBackup(frequency: Occasion, data: unknown, now: Date): Promise<void> {
    const timestamp = now.toISOString()
    await (await open()).put(storeName, { id: `auto-${frequency}-${timestamp}`, timestamp, frequency, data })
  },

  listBackups: async (): Promise<LocalBackup[]> => newestFirst(await (await open()).getAllKeys(storeName)),

  /** What was backed up; nothing when it is gone. */
  getBackup: async (id: string): Promise<unknown> => (await (await open()).get(storeName, id))?.data,

  deleteBackup: async (id: string): Promise<void> => (await open()).delete(storeName, id),

  deleteAllBackups: async (): Promise<void> => (await open()).clear(storeName),

  /** Keeps that many of one frequency. Answers how many are gone. */
  async pruneBackups(frequency: Occasion, keep: number): Promise<number> {
    const { store, done } = (await open()).transaction(storeName, 'readwrite')
    const own = newestFirst(await store.getAllKeys()).filter(backup => backup.frequency === frequency)
    const outdated = own.slice(keep)
    for (const { id } of outdated) store.delete(id)
    await done
    return outdated.length
  },
}
