import { useSyncContext } from '../core'
import { SyncUnlockDialog } from '../sync'

/** Asks for the passphrase of a backup that is to be restored. */
export function BackupUnlock() {
  const { unlockBackup, closeBackupUnlock } = useSyncContext()
  return <SyncUnlockDialog unlock={unlockBackup} onClose={closeBackupUnlock} />
}
