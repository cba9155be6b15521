import { useSyncContext } from '../core'
import { SyncUnlockDialog } from '../sync'
import { useTranslation } from '../ui/useTranslation'

/** Asks for the passphrase of a backup that is to be restored. */
export function BackupUnlock() {
  const { t } = useTranslation()
  const { unlockBackup, closeBackupUnlock } = useSyncContext()
  const unlock = async (passphrase: string) => ((await unlockBackup(passphrase)) ? null : t('sync.errors.KEY_MISMATCH'))
  return <SyncUnlockDialog unlock={unlock} onClose={closeBackupUnlock} />
}
