/*
 * Turns the state of one backup place into up to two lines: the time of the last success and the
 * reason of the last failure. Both can stand together, since a failed run does not touch
 * lastBackup. With neither, the status element is empty and its `empty:hidden` class hides it.
 */
import { CircleAlert } from 'lucide-react'
import { useTranslation } from '../ui/useTranslation'
import type { BackupState } from './backupRuns'
import { useBackupTime } from './useBackupTime'

/** When a backup was last made, and what has kept the last attempt from it. */
export function LastBackup({ state: { lastBackup, error } }: { state: BackupState }) {
  const { t } = useTranslation()
  const formatTime = useBackupTime()
  return (
    <div role="status" className="grid gap-1 text-sm empty:hidden">
      {lastBackup && <p className="text-soft">{t('backup.lastBackup', { time: formatTime(lastBackup) })}</p>}
      {error && (
        <p className="flex gap-2 text-red wrap-anywhere">
          <CircleAlert size={16} className="mt-0.5 shrink-0" />
          {t('backup.lastFailed', { reason: error })}
        </p>
      )}
    </div>
  )
}
