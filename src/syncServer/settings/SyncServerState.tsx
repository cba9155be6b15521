/*
 * Shows how the last sync went and offers a button to start one. Both components read the sync
 * context, and watch the time of the last sync separately because it is a watchable value.
 */
import { useSyncContext, useWatched } from '../../core'
import { isBusy, LastSynced, SyncFailure, useSpokenSync } from '../../sync'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'

/** How the planner stands with the server. */
export function SyncServerState() {
  const { t } = useTranslation()
  const { vaultError, vaultLastSynced, vaultSkipped } = useSyncContext()
  const lastSynced = useWatched(vaultLastSynced)
  // An error takes the place of the time; the count of skipped records can stand beside either.
  return (
    <>
      {vaultError ? <SyncFailure>{vaultError}</SyncFailure> : lastSynced && <LastSynced at={lastSynced} />}
      {vaultSkipped > 0 && <p className="text-sm text-soft">{t('sync.form.vaultSkipped', { count: vaultSkipped })}</p>}
    </>
  )
}

export function ServerSyncButton() {
  const { t } = useTranslation()
  const { vaultStatus, vaultSyncNow, vaultError, vaultLastSynced } = useSyncContext()
  // `useSpokenSync` gets the error and the time along with the command, so it can follow the
  // outcome.
  const syncNow = useSpokenSync(vaultSyncNow, vaultError, useWatched(vaultLastSynced))
  const isSyncing = isBusy(vaultStatus)
  return (
    <Button className="justify-self-start" aria-disabled={isSyncing} onClick={syncNow}>
      {t(isSyncing ? 'common.syncing' : 'common.syncNow')}
    </Button>
  )
}
