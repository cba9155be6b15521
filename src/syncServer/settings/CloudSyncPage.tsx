/*
 * Shows one of three things at the top: an open question about the account, a notice that this
 * sync is resting, or the settings form. The question goes before the notice, and the form is
 * mounted only when neither applies. The iCloud switch and the direct access card below depend on
 * what the platform supports, not on that choice, and the diagnostics card is always there.
 */
import { useAppContext, useSyncContext } from '../../core'
import { isDirectAccessIntentsEnabled } from '../../intents'
import { isIcloudAvailable } from '../../platform/icloudFiles'
import { SyncDiagnosticsCard } from '../../sync/diagnostics/SyncDiagnosticsCard'
import { DirectAccessCard } from '../../sync/settings/DirectAccessCard'
import { IcloudSyncSwitch } from '../../sync/settings/IcloudSyncSwitch'
import { directAccessTransport } from '../../sync/snapshot/directAccess/transport'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { CloudSyncSettingsForm } from './CloudSyncSettingsForm'

/** What keeps the user's devices in step without an account: a section of the dialog, and a page on the phone. */
export function CloudSyncPage({ place }: { place: 'dialog' | 'phone' }) {
  const { t } = useTranslation()
  // Both setters are needed, since closing the form means hiding the settings in the dialog, but
  // going back to the main view on the phone.
  const { setShowSettings, setMobileSettingsView } = useAppContext()
  const { cloudSyncConfig, vaultEnabled, isCloudSyncResting, accountQuestion, setAccountQuestion } = useSyncContext()
  return (
    <div className="grid grid-cols-1 gap-4">
      <p className="text-sm text-soft">{t('settings.cloudSyncDesc')}</p>
      {accountQuestion ? (
        <div className="grid justify-items-start gap-3 rounded-md bg-well p-4">
          <p>{t('sync.accountConflict.question')}</p>
          <Button onClick={() => setAccountQuestion('open')}>{t('sync.accountConflict.choose')}</Button>
        </div>
      ) : isCloudSyncResting ? (
        <div className="grid gap-2 rounded-md bg-well p-4">
          <p>{t('sync.form.resting')}</p>
          {(cloudSyncConfig?.enabled || vaultEnabled) && (
            <p className="text-sm text-soft">{t('sync.form.restingEnds')}</p>
          )}
          <p className="text-sm text-soft">{t('sync.form.restingLacks')}</p>
        </div>
      ) : (
        <CloudSyncSettingsForm
          onClose={() => (place === 'dialog' ? setShowSettings(false) : setMobileSettingsView('main'))}
        />
      )}
      {isIcloudAvailable() && <IcloudSyncSwitch />}
      <SyncDiagnosticsCard />
      {directAccessTransport.isSupported() && <DirectAccessCard hasEvents={isDirectAccessIntentsEnabled()} />}
    </div>
  )
}
