import { quietStore, readOwner } from '../accounts'
import type { Folder } from '../platform/folders'
import { inPieces, inThread } from '../platform/thread'
import { readRestoreMark, waitingDos } from '../ruza'
import type { StoredTexts } from './backupMembers'
import type { BackupWork } from './backupWork'
import type { FolderWish } from './folderWrite'
import type { BackupFrequency } from './schedule'
import type { PageFacts } from './storedPlanner'
import { readStoredTexts } from './storedTexts'

const worker = inThread<BackupWork>(
  () => new Worker(new URL('./backupWorker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./backupWork')).backupWork,
)

/** The planner as it is stored at this moment. */
function handOver(): [texts: MessagePort, facts: PageFacts] {
  const ledgerOwner = readOwner(quietStore)
  const facts = { ledgerOwner, waitingDos: waitingDos(ledgerOwner), restoreMark: readRestoreMark(), now: new Date() }
  return [inPieces(readStoredTexts()), facts]
}

/** The text of a file for the user, or for a server. */
export const buildInWorker = (kind: 'export' | 'remote'): Promise<string> => worker[`${kind}Text`](...handOver())

/** Adds an automatic backup to those on this device. */
export const saveInWorker = (frequency: BackupFrequency): Promise<void> => worker.saveLocal(...handOver(), frequency)

export const saveBeforeSync = (taken: StoredTexts, replacesLast: boolean): Promise<void> =>
  worker.saveBeforeSync(...handOver(), taken, replacesLast)

export const writeFolderInWorker = (folder: Folder, wish: FolderWish) => worker.writeFolder(...handOver(), folder, wish)

export const readFolderInWorker = (folder: Folder): Promise<unknown> => worker.readFolder(folder)
