import { useSyncContext } from '../../core'
import { SyncUnlockDialog } from './SyncUnlockDialog'
import { useTypingPause } from './useTypingPause'

/** Opens by itself when a round has met a file that no key of this device opens. */
export function CloudSyncUnlock() {
  const { unlockSync, closeUnlock } = useSyncContext()
  return useTypingPause() && <SyncUnlockDialog unlock={unlockSync} onClose={closeUnlock} />
}
