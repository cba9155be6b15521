import type { Folder } from '../platform/folders'
import { keyDatabase } from '../platform/keyDatabase'
import { folderStampKeys } from './folderBackup'

const folders = keyDatabase('tolvane-folder-backup')

/** The folder that the backup goes into waits here for the next start. */
export const keptFolder = {
  read: () => folders.read('folder') as Promise<Folder | undefined>,
  write: (folder: Folder) => folders.write('folder', folder),
  remove: () => folders.remove('folder'),
}

/** It belongs to whoever had the planner. */
export const folderBackupEnding = { keys: folderStampKeys, end: keptFolder.remove }
