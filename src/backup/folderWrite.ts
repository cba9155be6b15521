import type { Folder } from '../platform/folders'
import { automaticDocument } from './exportBackup'
import { keepUnreadableLiveFile, readFolderLiveFile, writeFolderLiveFile, writeFolderSnapshot } from './folderFiles'
import { payloadHasData } from './readBackup'
import { readLedger, type StoredPlanner } from './storedPlanner'

export interface FolderWish {
  /** This device has had all that the folder's copy holds. */
  mayReplace: boolean
  /** The user gives up what the copy holds. */
  replaces: boolean
  /** Adds a dated snapshot, and keeps that many; 0 for none. */
  snapshots: number
}

export type FolderAnswer =
  | { isWritten: true }
  /** The copy may hold more than this device; `savedAt` says from when it is. */
  | { isWritten: false; savedAt: string | null }

function savedAt(document: unknown): string | null {
  const { timestamp, exportedAt } = document as { timestamp?: unknown; exportedAt?: unknown }
  const isTime = (time: unknown): time is string => typeof time === 'string' && !Number.isNaN(Date.parse(time))
  return [timestamp, exportedAt].find(isTime) ?? null
}

/** Renews the folder's copy, unless that would lose something. An empty planner never replaces one that holds data. */
export async function writeFolder(
  folder: Folder,
  planner: StoredPlanner,
  { mayReplace, replaces, snapshots }: FolderWish,
): Promise<FolderAnswer> {
  const standing = await readFolderLiveFile(folder)
  // Not to be left out: the copy may be the only other place of the Dos.
  const document = automaticDocument({ ...planner, ruza: await readLedger(planner), place: 'folder' })
  if (!replaces && payloadHasData(standing) && !(mayReplace && payloadHasData(document))) {
    return { isWritten: false, savedAt: savedAt(standing) }
  }
  if (standing === null) await keepUnreadableLiveFile(folder, planner.now)
  const text = JSON.stringify(document, null, 2)
  await writeFolderLiveFile(folder, text)
  if (snapshots > 0) await writeFolderSnapshot(folder, text, snapshots, planner.now)
  return { isWritten: true }
}
