/*
 * Lets somebody bring back earlier data, either from a chosen JSON backup file or, where the
 * window is not mobile and folder backups are supported, from the backup folder. Both ways hand
 * their restore as a callback to one shared question, so the click itself restores nothing.
 */
import { useRef } from 'react'
import { useRestoreQuestion } from '../../backup'
import { useAppContext, useSyncContext } from '../../core'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'

/** For somebody who has planned here before, or on another device. */
export function RestoreChoices() {
  const { t } = useTranslation()
  const { isMobile } = useAppContext()
  const { restoreBackup, restoreFromBackupFolder, folderBackup } = useSyncContext()
  // The file input is hidden, so the visible button opens the file dialog by clicking it through
  // this ref.
  const chooser = useRef<HTMLInputElement>(null)
  const { askToRestore, question } = useRestoreQuestion(60)

  return (
    <div className="flex flex-wrap justify-center text-sm each:font-normal each:underline each:underline-offset-4">
      <Button look="text" onClick={() => chooser.current?.click()}>
        {t(isMobile ? 'onboarding.restoreFromBackup' : 'onboarding.restoreFromFile')}
      </Button>
      <input
        ref={chooser}
        type="file"
        accept=".json"
        hidden
        onChange={({ target }) => {
          // Held before the input is emptied below, so the callback still has the file when the
          // question is answered.
          const file = target.files?.[0]
          if (file) askToRestore(t('backup.restoreFilePrompt', { name: file.name }), () => restoreBackup(file))
          // So that the same file can be chosen again.
          target.value = ''
        }}
      />
      {!isMobile && folderBackup.supported && (
        <Button look="text" onClick={() => askToRestore(t('onboarding.restoreFromFolder'), restoreFromBackupFolder)}>
          {t('onboarding.restoreFromFolder')}
        </Button>
      )}
      {question}
    </div>
  )
}
