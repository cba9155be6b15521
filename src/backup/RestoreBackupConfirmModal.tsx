/*
 * Shows the name of the pending file, warns, and hands the file to restoreBackup once the user
 * agrees. The file and the flag that shows the dialog live in the sync context; only isRestoring
 * is kept here. It holds the dialog open during a restore, and a result of false closes it.
 */
import { useId, useState } from 'react'
import { useSyncContext } from '../core'
import { Button } from '../ui/Button'
import { Dialog } from '../ui/Dialog'
import { useHistoryBackClose } from '../ui/useHistoryBackClose'
import { useTranslation } from '../ui/useTranslation'

/** Asks before a chosen file replaces everything. It stays until the page reloads with that, or tells why not. */
export function RestoreBackupConfirmModal() {
  const { t } = useTranslation()
  const { pendingBackupFile, setPendingBackupFile, setShowRestoreConfirm, restoreBackup } = useSyncContext()
  const [isRestoring, setRestoring] = useState(false)

  // The file goes together with the flag, so that one the user has turned down does not stay
  // pending.
  function close() {
    setShowRestoreConfirm(false)
    setPendingBackupFile(null)
  }
  // The Cancel button, the dialog's own closing and the step back in history all come through
  // here, so this one check keeps each of them from dropping the file halfway through a restore.
  const cancel = () => (isRestoring ? undefined : close())
  useHistoryBackClose({ key: useId(), onClose: cancel, coveredBy: isRestoring ? 'body' : '' })

  async function restore() {
    if (!pendingBackupFile) return
    setRestoring(true)
    const isRestored = await restoreBackup(pendingBackupFile)
    setRestoring(false)
    if (!isRestored) close()
  }

  return (
    <Dialog title={t('backup.restoreBackup')} closeLabel={t('common.cancel')} onClose={cancel}>
      <p className="font-medium wrap-anywhere">
        {t('backup.restoreFilePrompt', { name: pendingBackupFile?.name ?? '' })}
      </p>
      <p className="mt-2">{t('backup.restoreWarning')}</p>
      <div className="mt-6 flex flex-wrap justify-end gap-3">
        <Button aria-disabled={isRestoring} onClick={cancel}>
          {t('common.cancel')}
        </Button>
        <Button look="danger" aria-disabled={isRestoring} onClick={restore}>
          {t('common.restore')}
        </Button>
      </div>
    </Dialog>
  )
}
