import type { AccountEnding } from '../accounts'
import { underLock } from '../platform/locks'
import { autoBackupConfigKey, backupLock, lastBackupKeys } from './backupConfig'
import { autoBackupStore } from './backupStore'

/** An account's backups must not wait on the device for the next one to restore them. */
export const automaticBackupsEnding: AccountEnding = {
  keys: [autoBackupConfigKey, ...Object.values(lastBackupKeys)],
  // One that is just being made goes, too.
  end: () => underLock(backupLock('local'), autoBackupStore.deleteAllBackups),
}
