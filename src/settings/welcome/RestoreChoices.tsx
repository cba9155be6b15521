import { useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { holdsPlans } from '../../backup'
import { useAppContext, useSyncContext } from '../../core'
import { Button } from '../../ui/Button'
import { ConfirmDialog } from '../../ui/ConfirmDialog'

interface Restore {
  title: string
  restore(): void
}

/** For somebody who has planned here before, or on another device. */
export function RestoreChoices() {
  const { t } = useTranslation()
  const { isMobile } = useAppContext()
  const { restoreBackup, restoreFromBackupFolder, folderBackup } = useSyncContext()
  const chooser = useRef<HTMLInputElement>(null)
  const [asked, setAsked] = useState<Restore | null>(null)

  /** A planner without tasks may hold a year of habits and notes: they go only after a question. */
  const ask = (choice: Restore) => (holdsPlans() ? setAsked(choice) : choice.restore())

  return (
    <div className="flex flex-wrap justify-center gap-3">
      <Button onClick={() => chooser.current?.click()}>
        {t(isMobile ? 'onboarding.restoreFromBackup' : 'onboarding.restoreFromFile')}
      </Button>
      <input
        ref={chooser}
        type="file"
        accept=".json"
        hidden
        onChange={({ target }) => {
          const file = target.files?.[0]
          if (file)
            ask({ title: t('backup.restoreFilePrompt', { name: file.name }), restore: () => restoreBackup(file) })
          // So that the same file can be chosen again.
          target.value = ''
        }}
      />
      {!isMobile && folderBackup.supported && (
        <Button onClick={() => ask({ title: t('onboarding.restoreFromFolder'), restore: restoreFromBackupFolder })}>
          {t('onboarding.restoreFromFolder')}
        </Button>
      )}
      {asked && (
        <ConfirmDialog
          level={60}
          title={asked.title}
          question={t('backup.restoreWarning')}
          confirmLabel={t('common.restore')}
          cancelLabel={t('common.cancel')}
          onConfirm={asked.restore}
          onClose={() => setAsked(null)}
        />
      )}
    </div>
  )
}
