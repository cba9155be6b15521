import type { SyncErrorCode } from '../syncError'

/** What screens show of the sync. */
export interface CloudSyncView {
  cloudSyncStatus: 'idle' | 'uploading' | 'downloading' | 'success' | 'error'
  /** Stays until a round succeeds. */
  failure: SyncErrorCode | null
  cloudSyncLastSynced: string | null
  /** The file holds other data than this device, and they have never met. The user says what becomes of them. */
  cloudSyncConflict: { remoteModified: string } | null
  /** Null until the first look at the keys. */
  syncKeyReady: boolean | null
  isUnlockOpen: boolean
}

const workMs = 2_000
const outcomeMs = { success: 3_000, error: 5_000, idle: 0 }

interface StatusParts {
  show(change: Partial<CloudSyncView>): void
  runAfter(action: () => void, ms: number): () => void
  now(): Date
}

/** Shows what a round does. What ends at once is seen for a moment all the same. */
export function createStatus({ show, runAfter, now }: StatusParts) {
  let cancel = () => {}
  return {
    work(cloudSyncStatus: 'downloading' | 'uploading'): void {
      cancel()
      show({ cloudSyncStatus })
    },
    end(cloudSyncStatus: keyof typeof outcomeMs, begunAt: number): void {
      cancel()
      cancel = runAfter(
        () => {
          show({ cloudSyncStatus })
          const ms = outcomeMs[cloudSyncStatus]
          if (ms) cancel = runAfter(() => show({ cloudSyncStatus: 'idle' }), ms)
        },
        Math.max(0, begunAt + workMs - now().getTime()),
      )
    },
  }
}
