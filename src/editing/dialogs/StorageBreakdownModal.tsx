/*
 * Shows how full the browser's local store is, as a total with a bar and as a list by key. The
 * local store is measured while the first state is made, so its figures are there at once; the
 * databases are measured after mounting, and their line appears when the promise resolves. Known
 * keys are shown by a translated name, others as they are.
 */
import type { ParseKeys } from 'i18next'
import { TriangleAlert } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useAppContext } from '../../core'
import { formatByteSize } from '../../lib/byteSize'
import {
  isNearlyFull,
  measureDatabases,
  measureLocalStorage,
  type StorageEntry,
  storeQuota,
} from '../../platform/storageSize'
import { Dialog } from '../../ui/Dialog'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { useBackOnPhone } from '../useBackOnPhone'

/**
 * Translation keys by storage key. `Partial` makes a lookup possibly undefined for the type
 * checker, so a key without a name has to be handled. Several keys may share one name, as the
 * tasks key and its ':user' form do, and then appear as separate rows with the same label.
 */
const names: Partial<Record<string, ParseKeys>> = {
  'tl-todoist-state-v1': 'storage.todoistReceipts',
  'dar-adarave-tasks': 'reminders.scheduledTasks',
  'dar-adarave-tasks:user': 'reminders.scheduledTasks',
  'dar-adarave-tasks:imported': 'storage.importedCalendarEvents',
  'dar-adarave-unscheduled': 'settings.inbox',
  'dar-adarave-recycle-bin': 'app.recycleBin',
  'dar-adarave-recurring-tasks': 'reminders.recurringTasks',
  'dar-adarave-daily-notes': 'common.dailyNote',
  'dar-adarave-routine-definitions': 'settings.routines',
  'dar-adarave-today-routines': 'routines.todaysRoutine',
  'dar-adarave-cloud-sync-config': 'settings.cloudSync',
  'dar-adarave-deleted-task-ids': 'storage.deletionTombstones',
  'dar-adarave-auto-backup-config': 'settings.backups',
  'dar-adarave-habits': 'settings.habitTracking',
  'dar-adarave-habit-logs': 'storage.habitLogs',
  'dar-adarave-habits-enabled': 'settings.enableHabitTracking',
}

/**
 * In bytes and exclusive: an entry of 100 is left out, one of 101 is listed. This thins out the
 * rows only, the total stays as measured.
 */
const smallestShown = 100

/** What fills the browser's local store. Measured as it opens. */
export function StorageBreakdownModal() {
  const { t } = useTranslation()
  const { setShowStorageBreakdown } = useAppContext()
  // The function is passed, not called, so React runs it for the initial state and not again on
  // later renders. The figures do not follow what is written while the dialog is open.
  const [{ totalBytes, entries }] = useState(measureLocalStorage)
  // Null means not measured yet and hides the line. A result of 0 is shown.
  const [databases, setDatabases] = useState<number | null>(null)
  useEffect(() => {
    void measureDatabases().then(setDatabases)
  }, [])

  const close = () => setShowStorageBreakdown(false)
  useBackOnPhone('tlStorage', close)

  // Can go beyond 100: a total a quarter above the quota reads 125 in the text, while the bar
  // stops at its full width.
  const percent = Math.round((totalBytes / storeQuota) * 100)
  // Judged by the bytes, not by the rounded percent, and used for the icon, the text and the bar
  // alike.
  const isWarning = isNearlyFull(totalBytes)
  return (
    <Dialog level={60} letsKeysPass title={t('storage.title')} closeLabel={t('common.close')} onClose={close}>
      <p className={`flex items-center gap-2 ${isWarning ? 'text-gold' : ''}`}>
        {isWarning && <TriangleAlert size={18} />}
        {t('storage.total', { used: formatByteSize(totalBytes), percent })}
      </p>
      <div className="my-2 h-2 overflow-hidden rounded-full bg-well">
        <div
          className={`h-full ${isWarning ? 'bg-gold' : 'bg-accent'}`}
          style={{ width: `${Math.min(100, percent)}%` }}
        />
      </div>
      {databases !== null && (
        <p className="text-sm text-soft">{t('storage.database', { used: formatByteSize(databases) })}</p>
      )}
      <ul className="mt-4">
        {entries
          .filter(({ bytes }) => bytes > smallestShown)
          .map(entry => (
            <li key={entry.key} className="flex justify-between gap-4 border-t py-1.5">
              <span className="wrap-anywhere">
                <EntryName entry={entry} />
              </span>
              <span className="shrink-0 text-soft tabular-nums">{formatByteSize(entry.bytes)}</span>
            </li>
          ))}
      </ul>
    </Dialog>
  )
}

function EntryName({ entry: { key, count } }: { entry: StorageEntry }) {
  const { t } = useTranslation()
  const language = useLanguage()
  // One for each account has its id behind a colon.
  const name = names[key] ?? (key.startsWith('tl-todoist-state-v1:') ? 'storage.todoistReceipts' : null)
  // A count of 0 or a missing one adds nothing; 1200 in English adds " (1,200)".
  return `${name ? t(name) : key}${count ? ` (${count.toLocaleString(language)})` : ''}`
}
