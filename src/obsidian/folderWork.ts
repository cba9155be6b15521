import { listVaultNotes } from './access/noteFiles'
import type { VaultFolder } from './access/vaultFolder'
import { readNotes } from './pass/readNotes'

/** What goes through whole folders of the vault. */
export const folderWork = {
  listVaultNotes,
  readNotes,
  /** A folder on a drive that is gone fails here. */
  async touch(folder: VaultFolder): Promise<void> {
    for await (const _ of folder.values()) break
  },
}
