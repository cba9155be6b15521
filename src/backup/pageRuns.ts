/*
 * Ties the backup runs to this page's storage, lock, timer and clock. The local place saves
 * through a worker, the remote one uploads what a worker has built. Either save resolves to a
 * function that clears out old backups, which leaves it to the runs when to call it.
 */
import { readText, writeText } from '../platform/localStore'
import { underLock } from '../platform/locks'
import { runAfter } from '../platform/pageTime'
import { type AutoBackupConfig, type BackupPlace, isServerNamed, lastBackupKeys } from './backupConfig'
import { type BackupState, createBackupRuns } from './backupRuns'
import { autoBackupStore } from './backupStore'
import { buildInWorker, saveInWorker } from './buildInWorker'
import { openBackupServer, outdatedFiles } from './remoteBackups'
import { backupRetention } from './schedule'

interface PageParts {
  config(): AutoBackupConfig
  reasonOf(error: unknown): string
  show(place: BackupPlace, change: Partial<BackupState>): void
}

/** The runs of this page. Only a device with automatic backups fetches them. */
export function openBackupRuns({ show, ...parts }: PageParts) {
  const sideOf = (place: BackupPlace) => ({
    readLast: () => readText(lastBackupKeys[place]),
    writeLast: (time: string) => void writeText(lastBackupKeys[place], time),
    show: (change: Partial<BackupState>) => show(place, change),
  })
  return createBackupRuns({
    ...parts,
    local: {
      ...sideOf('local'),
      isSetUp: () => true,
      async save(frequency) {
        await saveInWorker(frequency)
        // Handed back only once the save has succeeded: if it fails, there is no clearing to call,
        // and the older backups stay.
        return () => autoBackupStore.pruneBackups(frequency, backupRetention[frequency])
      },
    },
    remote: {
      ...sideOf('remote'),
      isSetUp: () => isServerNamed(parts.config().remote),
      async save(frequency) {
        // The config is asked for at each save, not once when the runs are opened.
        const server = await openBackupServer(parts.config().remote)
        const uploaded = await server.uploadBackup(await buildInWorker('remote'), new Date())
        return async () => {
          // The list is fetched when the clearing runs, so it comes after the upload. Files go one
          // by one, and a deletion that fails leaves the rest standing.
          const outdated = outdatedFiles(await server.listBackups(), backupRetention[frequency], uploaded)
          for (const filename of outdated) await server.deleteBackup(filename)
        }
      },
    },
    underLock,
    runAfter,
    now: () => new Date(),
  })
}
