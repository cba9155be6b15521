/*
 * Picks one toast for the state of the vault sync, taking the first case that fits: a notice, a
 * running sync, a success, and otherwise the error. All of its state comes from the sync context,
 * and dismissing writes back to it.
 */
import { Check, Info, RefreshCw, TriangleAlert } from 'lucide-react'
import { useSyncContext, useWatched } from '../core'
import { Toast, ToastButton } from '../ui/Toast'
import { useTranslation } from '../ui/useTranslation'

/** How a sync that was asked for goes, and whatever didn't get into the vault. */
export function ObsidianSyncToast() {
  const { t } = useTranslation()
  const { obsidianSyncError, obsidianSyncNotice, setObsidianSyncStatus, setObsidianSyncError } = useSyncContext()
  const obsidianSyncStatus = useWatched(useSyncContext().obsidianSyncStatus)
  // The notes wait until the notes app runs somewhere.
  const isHolding = useSyncContext().bridgeHeartbeat?.vaultPosture === 'holding'
  // A notice takes the place of the plain success message, but waits while a sync runs or after
  // one has failed.
  if (obsidianSyncNotice && (obsidianSyncStatus === 'idle' || obsidianSyncStatus === 'success')) {
    return (
      <Toast>
        <Info size={16} className="mr-2 inline" />
        {obsidianSyncNotice}
      </Toast>
    )
  }
  if (obsidianSyncStatus === 'syncing') {
    return (
      <Toast>
        <RefreshCw size={16} className="mr-2 inline motion-safe:animate-spin" />
        {t(isHolding ? 'sync.obsidianToast.syncingBridge' : 'sync.obsidianToast.syncing')}
      </Toast>
    )
  }
  if (obsidianSyncStatus === 'success') {
    return (
      <Toast>
        <Check size={16} className="mr-2 inline" />
        {t(isHolding ? 'sync.obsidianToast.syncedBridge' : 'sync.obsidianToast.synced')}
      </Toast>
    )
  }
  // Clears both values, as the status alone would leave the old message for the next failure.
  function dismiss() {
    setObsidianSyncError(null)
    setObsidianSyncStatus('idle')
  }
  // Has no status check of its own, so whatever gets past the cases above lands here. An empty or
  // missing error falls back to the general text.
  return (
    <Toast
      actions={
        <ToastButton title={t('sync.obsidianToast.dismissError')} onClick={dismiss}>
          {t('common.dismiss')}
        </ToastButton>
      }
    >
      <TriangleAlert size={16} className="mr-2 inline" />
      {obsidianSyncError || t('sync.obsidianToast.failed')}
    </Toast>
  )
}
