import { useSyncContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'
import { LastSynced, SyncFailure } from './SyncState'

/** When the plans were last brought together with the file, or what keeps them apart until it is mended. */
export function LastRound() {
  const { t } = useTranslation()
  const { cloudSyncError, cloudSyncConflict, cloudSyncLastSynced } = useSyncContext()
  if (cloudSyncError) return <SyncFailure>{cloudSyncError}</SyncFailure>
  if (cloudSyncConflict) return <p role="status">{t('app.existingDataFound')}</p>
  return cloudSyncLastSynced && <LastSynced at={cloudSyncLastSynced} />
}
