/*
 * Gathers the settings for local, folder and remote copies under a heading each. The local ones
 * are changed here, directly in the configuration of the sync context, while the other two groups
 * leave that to components of their own. The folder group shows only in the dialog, and only where
 * folder backups are supported.
 */
import type { ReactNode } from 'react'
import { useSyncContext } from '../core'
import { Switch } from '../ui/Switch'
import { useTranslation } from '../ui/useTranslation'
import { FolderBackupSettings } from './FolderBackupSettings'
import { FrequencyField } from './FrequencyField'
import { LastBackup } from './LastBackup'
import { RemoteBackupSettings } from './RemoteBackupSettings'

/** Where copies are made by themselves, and how often. Every change counts at once. */
export function BackupSettingsSection({ place }: { place: 'dialog' | 'phone' }) {
  const { t } = useTranslation()
  const { autoBackupConfig, setAutoBackupConfig, autoBackupStatus, folderBackup } = useSyncContext()
  const { local } = autoBackupConfig
  // Merges on two levels: { enabled: true } keeps the local frequency as well as the folder and
  // remote parts. The updater form starts from the newest configuration, so two changes in quick
  // succession don't undo each other.
  const change = (changes: Partial<typeof local>) =>
    setAutoBackupConfig(config => ({ ...config, local: { ...config.local, ...changes } }))
  // Switching local copies off merely hides the frequency; it stays in the configuration and is
  // there again when they are switched on.
  return (
    <div className="grid grid-cols-1 ruled each:py-5 each:first:pt-0 each:last:pb-0">
      <Group title={t('backup.localBackups')}>
        <Switch
          label={t('backup.enableLocalBackups')}
          checked={local.enabled}
          onChange={enabled => change({ enabled })}
        />
        {local.enabled && (
          <>
            <FrequencyField
              label={t('backup.frequency')}
              value={local.frequency}
              onChange={frequency => change({ frequency })}
            />
            <LastBackup state={autoBackupStatus.local} />
          </>
        )}
      </Group>
      {place === 'dialog' && folderBackup.supported && (
        <Group title={t('backup.folderBackup')}>
          <FolderBackupSettings />
        </Group>
      )}
      <Group title={t('backup.remoteBackups')}>
        <RemoteBackupSettings />
      </Group>
    </div>
  )
}

const Group = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid grid-cols-1 gap-3">
    <h3 className="font-semibold">{title}</h3>
    {children}
  </section>
)
