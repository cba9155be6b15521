/*
 * Offers export, restoring from a file, automatic backups and a full reset in one dialog. The
 * actions and the flags that open and close the dialogs belong to the sync context, so going on to
 * the automatic backups means setting flags there, not rendering anything here.
 */
import { Download, History } from 'lucide-react'
import { useSyncContext } from '../core'
import { Button } from '../ui/Button'
import { Dialog } from '../ui/Dialog'
import { useTranslation } from '../ui/useTranslation'
import { BackupFileOption, BackupOption } from './BackupOption'
import { ResetAllDataSection } from './ResetAllDataSection'

/** The ways to keep a copy, to bring one back, and to begin anew. */
export function BackupMenuModal() {
  const { t } = useTranslation()
  const sync = useSyncContext()
  const { local, remote } = sync.autoBackupConfig
  const close = () => sync.setShowBackupMenu(false)
  return (
    <Dialog letsKeysPass title={t('backup.title')} closeLabel={t('common.close')} onClose={close}>
      <p className="text-soft">{t('backup.description')}</p>
      <div className="mt-5 grid grid-cols-1 gap-3">
        <BackupOption
          Icon={Download}
          label={t('backup.exportBackup')}
          hint={`${t('backup.exportHint')}${t('common.stop')}${t('backup.exportOpensCalendars')}`}
          onPress={() => {
            // Nothing waits for the export: the menu closes right after it is started.
            sync.exportBackup()
            close()
          }}
        />
        <BackupFileOption label={t('backup.restoreBackup')} hint={t('backup.restoreHint')} />
        <BackupOption
          Icon={History}
          label={t('backup.autoBackup')}
          hint={t('backup.autoBackupHint')}
          mark={(local.enabled || remote.enabled) && t('backup.activeLabel')}
          onPress={() => {
            // The menu goes as the manager comes, so the two don't lie on top of each other. The
            // tab is set because the context keeps the last one: a manager closed on its history
            // would otherwise open there again.
            close()
            sync.setAutoBackupManagerTab('settings')
            sync.setShowAutoBackupManager(true)
          }}
        />
        <ResetAllDataSection onExportBackup={sync.exportBackup} />
      </div>
      <div className="mt-6 flex justify-end">
        <Button onClick={close}>{t('common.cancel')}</Button>
      </div>
    </Dialog>
  )
}
