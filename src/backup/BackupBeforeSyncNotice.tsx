import { useSyncContext } from '../core'
import { Toast, ToastButton } from '../ui/Toast'
import { useTranslation } from '../ui/useTranslation'

/** Leads to the backup that was made before a sync deleted much of the planner. */
export function BackupBeforeSyncNotice() {
  const { t } = useTranslation()
  const { openBackupHistory, closeBackupBeforeSync } = useSyncContext()
  function show() {
    closeBackupBeforeSync()
    openBackupHistory()
  }
  return (
    <Toast
      actions={
        <>
          <ToastButton onClick={show}>{t('backup.showBackups')}</ToastButton>
          <ToastButton onClick={closeBackupBeforeSync}>{t('common.ok')}</ToastButton>
        </>
      }
    >
      {t('backup.beforeSyncNotice')}
    </Toast>
  )
}
