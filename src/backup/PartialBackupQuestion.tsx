import { useSyncContext } from '../core'
import { ConfirmDialog } from '../ui/ConfirmDialog'
import { useTranslation } from '../ui/useTranslation'

/** Asks before a backup comes back without the records in it that no screen could show. */
export function PartialBackupQuestion() {
  const { t } = useTranslation()
  const { partialBackup } = useSyncContext()
  if (!partialBackup) return null
  const { leftOutCount, answer } = partialBackup
  return (
    <ConfirmDialog
      title={t('backup.restoreBackup')}
      question={t('backup.leftOut', { count: leftOutCount })}
      confirmLabel={t('common.restore')}
      cancelLabel={t('common.cancel')}
      onConfirm={() => answer(true)}
      // A yes closes it, too, and comes right after.
      onClose={() => setTimeout(() => answer(false))}
    />
  )
}
