import type { Contexts } from '../../core'

type Sync = Contexts['sync']

export const isBusy = (status: Sync['cloudSyncStatus']) => status === 'uploading' || status === 'downloading'

/** The sign of the file sync in menus and headers. Red stays until a round succeeds; amber waits for an answer. */
export function cloudSyncMark(sync: Sync) {
  if (!sync.cloudSyncConfig?.enabled || sync.isCloudSyncResting) return null
  if (isBusy(sync.cloudSyncStatus)) return { color: 'blue', isBusy: true } as const
  if (sync.cloudSyncError) return { color: 'red' } as const
  return { color: sync.cloudSyncConflict ? 'amber' : 'green' } as const
}
