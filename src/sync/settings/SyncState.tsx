/*
 * Draws the state of a synced file: when it last succeeded, and below that the failure, if there
 * is one, with a button to try again. The retry doesn't go straight to the caller. It passes
 * through a hook that also gets the failure and the time, so that the outcome can be spoken when
 * the page itself wouldn't announce it.
 */
import { CircleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { useLastSyncedText, useSpokenSync } from './useSpokenSync'

export const SyncFailure = ({ children }: { children: ReactNode }) => (
  <p role="alert" className="flex gap-2 text-red wrap-anywhere">
    <CircleAlert size={20} className="mt-0.5 shrink-0" />
    {children}
  </p>
)

export const LastSynced = ({ at }: { at: string }) => <p className="text-sm text-soft">{useLastSyncedText(at)}</p>

interface SyncStateProps {
  /** Stays until a sync succeeds. */
  failure: string | null
  lastSynced: string | null
  onRetry(): void
}

/** When a file was last synced that something outside the page carries, and what keeps it from being so now. */
export function SyncState({ failure, lastSynced, onRetry }: SyncStateProps) {
  const { t } = useTranslation()
  // The hook needs the same failure and time that are drawn here, since it compares the failure
  // before a try with the one after it.
  const retry = useSpokenSync(onRetry, failure, lastSynced)
  return (
    <div>
      {lastSynced ? (
        <LastSynced at={lastSynced} />
      ) : (
        <p className="text-sm text-soft">{t('directAccess.neverSynced')}</p>
      )}
      {failure && (
        <div className="mt-2">
          <SyncFailure>{failure}</SyncFailure>
          <Button look="text" className="ml-3" onClick={retry}>
            {t('common.syncNow')}
          </Button>
        </div>
      )}
    </div>
  )
}
