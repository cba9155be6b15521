import type { Folder } from '../platform/folders'
import { keyDatabase } from '../platform/keyDatabase'

const folders = keyDatabase('tolvane-folder-backup')

/** The folder that the backup goes into waits here for the next start. */
export const keptFolder = {
  read: () => folders.read('folder') as Promise<Folder | undefined>,
  write: (folder: Folder) => folders.write('folder', folder),
  remove: () => folders.remove('folder'),
}
