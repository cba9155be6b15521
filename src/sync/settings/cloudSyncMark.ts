import type { Contexts } from '../../core'

type Sync = Contexts['sync']

export const isBusy = (status: Sync['cloudSyncStatus']) => status === 'uploading' || status === 'downloading'

const dayMs = 86_400_000

/** Whether a sync has failed for a day: that is to be seen without a look into the settings. */
export function isSyncOverdue(sync: Sync, vaultLastSynced: string | null, now: Date): boolean {
  const failed = [sync.cloudSyncError && sync.cloudSyncLastSynced, sync.vaultError && vaultLastSynced]
  return !sync.isCloudSyncResting && failed.some(last => last && now.getTime() - Date.parse(last) >= dayMs)
}

/** The sign of file and server in menus and headers. Red stays until a sync succeeds; amber waits for an answer. */
export function cloudSyncMark(sync: Sync) {
  if ((!sync.cloudSyncConfig?.enabled && !sync.vaultEnabled) || sync.isCloudSyncResting) return null
  if (isBusy(sync.cloudSyncStatus) || isBusy(sync.vaultStatus)) return { color: 'blue', isBusy: true } as const
  if (sync.cloudSyncError || sync.vaultError) return { color: 'red' } as const
  return { color: sync.cloudSyncConflict ? 'amber' : 'green' } as const
}
