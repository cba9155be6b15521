/*
 * Puts export, restore from a file, the automatic backup settings, their history and the reset on
 * one page. State and actions come from the sync context; the page itself only remembers whether
 * the history may be shown. The same exportBackup serves the option at the top and the offer
 * inside the reset section, so both make the same export.
 */
import { Download } from 'lucide-react'
import { useState } from 'react'
import { useSyncContext } from '../core'
import { Button } from '../ui/Button'
import { useTranslation } from '../ui/useTranslation'
import { BackupHistory } from './BackupHistory'
import { BackupFileOption, BackupOption } from './BackupOption'
import { BackupSettingsSection } from './BackupSettingsSection'
import { ResetAllDataSection } from './ResetAllDataSection'

/** All that the phone's settings offer on backups. */
export function PhoneBackupsPage() {
  const { t } = useTranslation()
  const { exportBackup, autoBackupConfig, autoBackupHistory, loadAutoBackupHistory } = useSyncContext()
  const { local, remote } = autoBackupConfig
  // Read at mount only: with two local entries and no remote one already in the context, 2 + 0 > 0
  // shows the history at once. Otherwise it waits until a load has finished, and from then on it
  // shows even if that load found nothing.
  const [isLoaded, setLoaded] = useState(autoBackupHistory.local.length + autoBackupHistory.remote.length > 0)
  return (
    <div className="grid grid-cols-1 gap-8">
      <div className="grid grid-cols-1 gap-3">
        <BackupOption
          Icon={Download}
          label={t('settings.exportBackup')}
          hint={`${t('settings.exportBackupDesc')}${t('common.stop')}${t('backup.exportOpensCalendars')}`}
          onPress={exportBackup}
        />
        <BackupFileOption label={t('settings.restoreBackup')} hint={t('settings.restoreBackupDesc')} />
      </div>
      <section className="grid grid-cols-1 gap-4">
        <h2 className="flex items-center gap-2 text-lg font-semibold">
          {t('settings.autoBackup')}
          {(local.enabled || remote.enabled) && (
            <span className="rounded-full bg-green/15 px-2 text-xs/5 font-normal text-green">
              {t('backup.activeLabel')}
            </span>
          )}
        </h2>
        <BackupSettingsSection place="phone" />
      </section>
      <section className="grid grid-cols-1 gap-2">
        <Button onClick={() => loadAutoBackupHistory().then(() => setLoaded(true))}>
          {t('settings.loadBackupHistory')}
        </Button>
        {isLoaded && <BackupHistory isUnfolded />}
      </section>
      <ResetAllDataSection onExportBackup={exportBackup} />
    </div>
  )
}
