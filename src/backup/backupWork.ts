import type { Folder } from '../platform/folders'
import { fromPieces } from '../platform/thread'
import type { StoredTexts } from './backupMembers'
import { autoBackupStore } from './backupStore'
import { automaticDocument, exportDocument } from './exportBackup'
import { readFolderLiveFile } from './folderFiles'
import { type FolderWish, writeFolder } from './folderWrite'
import { joinedTexts, textsInBackup } from './joinedTexts'
import type { BackupFrequency } from './schedule'
import { type PageFacts, readLedger } from './storedPlanner'

// What the worker does for the page: years of plans are parsed, written as one text and stored here.

const open = async (texts: MessagePort, facts: PageFacts) => ({ ...facts, texts: await fromPieces(texts) })

async function openAll(texts: MessagePort, facts: PageFacts) {
  const { waitingDos } = facts
  // A backup without the Dos is better than none, and one with an empty list would delete them when it is restored.
  const ruza = await readLedger(facts).catch(() => (waitingDos.length > 0 ? waitingDos : undefined))
  return { ...(await open(texts, facts)), ruza }
}

export const backupWork = {
  exportText: async (texts: MessagePort, facts: PageFacts): Promise<string> =>
    JSON.stringify(exportDocument(await openAll(texts, facts)), null, 2),

  remoteText: async (texts: MessagePort, facts: PageFacts): Promise<string> =>
    JSON.stringify(automaticDocument({ ...(await openAll(texts, facts)), place: 'remote' })),

  async saveLocal(texts: MessagePort, facts: PageFacts, frequency: BackupFrequency): Promise<void> {
    const document = automaticDocument({ ...(await openAll(texts, facts)), place: 'local' })
    await autoBackupStore.saveBackup(frequency, document, facts.now)
  },

  /**
   * Made before a sync deletes much. `taken`: what it has deleted of late. `replacesLast`: the last one is of the same day,
   * and all that it holds goes on in this one.
   */
  async saveBeforeSync(texts: MessagePort, facts: PageFacts, taken: StoredTexts, replacesLast: boolean): Promise<void> {
    const planner = await openAll(texts, facts)
    const made = (await autoBackupStore.listBackups()).filter(({ frequency }) => frequency === 'sync')
    const last = replacesLast ? made[0] : undefined
    const former = last ? textsInBackup(await autoBackupStore.getBackup(last.id)) : {}
    const whole = joinedTexts(joinedTexts(planner.texts, taken), former)
    await autoBackupStore.saveBackup('sync', automaticDocument({ ...planner, texts: whole, place: 'local' }), facts.now)
    if (last) await autoBackupStore.deleteBackup(last.id)
  },

  writeFolder: async (texts: MessagePort, facts: PageFacts, folder: Folder, wish: FolderWish) =>
    writeFolder(folder, await open(texts, facts), wish),

  readFolder: (folder: Folder): Promise<unknown> => readFolderLiveFile(folder),
}

export type BackupWork = typeof backupWork
