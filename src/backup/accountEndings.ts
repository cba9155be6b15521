import type { AccountEnding } from '../accounts'
import { underLock } from '../platform/locks'
import { autoBackupConfigKey, backupLock, lastBackupKeys } from './backupConfig'
import { autoBackupStore } from './backupStore'
import { folderStampKeys } from './folderBackup'
import { keptFolder } from './keptFolder'
import { beforeSyncKey } from './useBackupBeforeSync'
import { switchedOffKey } from './useSwitchedOff'

/** An account's backups must not wait on the device for the next one to restore them. */
export const automaticBackupsEnding: AccountEnding = {
  keys: [autoBackupConfigKey, beforeSyncKey, switchedOffKey, ...Object.values(lastBackupKeys)],
  // One that is just being made goes, too.
  end: () => underLock(backupLock('local'), autoBackupStore.deleteAllBackups),
}

/** The folder belongs to whoever had the planner. */
export const folderBackupEnding: AccountEnding = { keys: folderStampKeys, end: keptFolder.remove }
