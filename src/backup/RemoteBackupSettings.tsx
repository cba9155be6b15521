/*
 * Shows the switch for backups on a server and, once it is on, the form for that server, a
 * connection check and a button for a backup right away. Edits go through `change` into
 * autoBackupConfig as they are made, with no step for saving; the password takes its own way
 * through useSealedText. What is still missing follows from the chosen provider's fields: it tells
 * the check that it is not ready, disables the button and is named below them.
 */
import { useSealedText, useSyncContext } from '../core'
import { ConnectionCheck, emptyConfig, ServerFields, syncFileProviders } from '../sync'
import { Button } from '../ui/Button'
import { SelectField } from '../ui/SelectField'
import { Switch } from '../ui/Switch'
import { useTranslation } from '../ui/useTranslation'
import type { AutoBackupConfig } from './backupConfig'
import { FrequencyField } from './FrequencyField'
import { LastBackup } from './LastBackup'
import { reasonOf } from './reasonOf'
import { openBackupServer, withServer } from './remoteBackups'

type RemoteConfig = AutoBackupConfig['remote']

const providers = ['nextcloud', 'webdav'] as const
const testTexts = {
  test: 'backup.testConnection',
  testing: 'backup.testing',
  success: 'backup.connected',
} as const

/** Backups on a server of the user's own. */
export function RemoteBackupSettings() {
  const { t } = useTranslation()
  const { autoBackupConfig, setAutoBackupConfig, autoBackupStatus, performRemoteBackup } = useSyncContext()
  const { remote } = autoBackupConfig
  // Builds on the config that the setter hands in, not on the one of this render, so that two
  // changes in quick succession do not undo each other.
  const change = (changes: Partial<RemoteConfig>) =>
    setAutoBackupConfig(config => ({ ...config, remote: withServer(config.remote, changes) }))
  // The form shows and edits `password`, while the config holds the text that the hook passes on.
  // That is why ServerFields gets appPassword replaced, and why its changes to that one field go
  // to changePassword instead of `change`.
  const [password, changePassword] = useSealedText(remote.appPassword ?? '', appPassword => change({ appPassword }))

  // A stored provider that is not in the list would have neither an option nor known fields here.
  // The form falls back to Nextcloud for display, without writing that into the config.
  const provider = providers.find(known => known === remote.provider) ?? 'nextcloud'
  const { configFields } = syncFileProviders[provider]
  const fields = configFields.map(field => ({ ...field, label: `backup.fields.${field.key}` as const }))
  // An empty string counts as missing, just like a field that was never set.
  const missing = fields.filter(({ key }) => !remote[key]).map(({ label }) => t(label))
  const isWorking = autoBackupStatus.remote.status === 'backing-up'

  async function test() {
    try {
      // Opening the server can fail as well as the check itself. The outer await keeps a rejected
      // check inside this try, so that it becomes a result with a reason in words; without it, the
      // rejection would go past the catch to the caller.
      return await (await openBackupServer(remote)).testConnection()
    } catch (error) {
      return { success: false, error: reasonOf(error, t) } as const
    }
  }

  return (
    <>
      <Switch
        label={t('backup.enableRemoteBackups')}
        hint={t('backup.remoteDeviceHint')}
        checked={remote.enabled}
        onChange={enabled => change({ enabled })}
      />
      {remote.enabled && (
        <>
          <SelectField
            label={t('backup.provider')}
            choices={providers.map(value => ({ value, label: t(`backup.providerNames.${value}`) }))}
            value={provider}
            onChange={({ target }) => change({ provider: target.value as RemoteConfig['provider'] })}
          />
          <ServerFields
            isLive
            fields={fields}
            values={{ ...remote, appPassword: password }}
            onChange={({ appPassword, ...changes }) =>
              appPassword === undefined ? change(changes) : changePassword(appPassword)
            }
          />
          <FrequencyField
            label={t('backup.frequency')}
            value={remote.frequency}
            onChange={frequency => change({ frequency })}
          />
          <ConnectionCheck
            config={{ ...emptyConfig, ...remote }}
            provider={{ configFields, test }}
            changes={remote}
            isReady={missing.length === 0}
            texts={testTexts}
          >
            <Button
              disabled={missing.length > 0}
              aria-disabled={isWorking}
              onClick={() => performRemoteBackup(remote.frequency)}
            >
              {t(isWorking ? 'backup.backingUp' : 'backup.backupNow')}
            </Button>
          </ConnectionCheck>
          {missing.length > 0 && (
            <p className="text-sm text-soft">
              {t('sync.form.stillNeeded', { fields: missing.join(t('common.comma')) })}
            </p>
          )}
          <LastBackup state={autoBackupStatus.remote} />
        </>
      )}
    </>
  )
}
