/*
 * Shows backup settings and backup history as two tabs of one dialog. The chosen tab lives in the
 * sync context, so whoever opens the dialog can decide which one it begins with.
 */
import { useSyncContext } from '../core'
import { ChoiceBar } from '../ui/ChoiceBar'
import { Dialog } from '../ui/Dialog'
import { useTranslation } from '../ui/useTranslation'
import { BackupHistory } from './BackupHistory'
import { BackupSettingsSection } from './BackupSettingsSection'

/** When copies are made by themselves, and the way back to each of them. */
export function AutoBackupManagerModal() {
  const { t } = useTranslation()
  const sync = useSyncContext()
  const { autoBackupManagerTab: tab } = sync

  function openTab(next: typeof tab) {
    sync.setAutoBackupManagerTab(next)
    // Loading happens on the switch to this tab, not on mounting: code that opens the dialog with
    // the history already chosen has to see to the loading itself.
    if (next === 'history') sync.loadAutoBackupHistory()
  }
  function close() {
    sync.setShowAutoBackupManager(false)
    // A restore question left open is dropped too, or it would be asked again when the history is
    // next shown.
    sync.setAutoBackupRestoreConfirm(null)
  }
  return (
    <Dialog hangsFromTop title={t('backup.autoBackup')} closeLabel={t('common.close')} onClose={close}>
      <ChoiceBar
        look="tabs"
        label={t('backup.autoBackup')}
        choices={[
          { value: 'settings', label: t('common.settings') },
          { value: 'history', label: t('backup.history') },
        ]}
        value={tab}
        onChange={openTab}
      />
      <div className="pt-5">
        {tab === 'settings' ? (
          <BackupSettingsSection place="dialog" />
        ) : (
          <BackupHistory isUnfolded={sync.isHistoryUnfolded} />
        )}
      </div>
    </Dialog>
  )
}
