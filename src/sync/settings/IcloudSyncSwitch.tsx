/*
 * Switches iCloud sync on this device and, while it is on, shows its last sync or failure with a
 * way to retry. The stored setting is read once on mount, and local state then drives the display.
 */
import { useState } from 'react'
import { useSyncContext, useWatched } from '../../core'
import { useTranslation } from '../../ui/useTranslation'
import { isIcloudSyncEnabled, setIcloudSyncEnabled } from '../snapshot/icloud'
import { SyncState } from './SyncState'
import { TransportCard } from './TransportCard'

/** Whether this device syncs through iCloud. The others go on as they do. */
export function IcloudSyncSwitch() {
  const { t } = useTranslation()
  const { icloudFailure, icloudLastSynced, runIcloudSync } = useSyncContext()
  const lastSynced = useWatched(icloudLastSynced)
  const [isOn, setOn] = useState(isIcloudSyncEnabled)

  function change(on: boolean) {
    // The setting is written before the state changes and before a sync starts. Turning on syncs
    // at once; turning off only records the choice.
    setIcloudSyncEnabled(on)
    setOn(on)
    if (on) runIcloudSync()
  }
  return (
    <TransportCard title={t('icloudSync.title')} isOn={isOn} onSwitch={change}>
      <p className="text-sm text-soft">{t(isOn ? 'icloudSync.onHint' : 'icloudSync.offHint')}</p>
      {isOn && <SyncState failure={icloudFailure} lastSynced={lastSynced} onRetry={runIcloudSync} />}
    </TransportCard>
  )
}
