/*
 * Lists local and remote backups in two folding groups, from which each can be restored or
 * deleted. A row's restore button doesn't restore: it puts the backup into the sync context as
 * autoBackupRestoreConfirm. RestoreQuestion shows its dialog while that value is set, and starts
 * the matching restore once the user agrees. It reports the name through onWork, by which the list
 * marks the row at work and all rows as disabled until the restore is through.
 */
import { ArchiveRestore, ChevronDown, LoaderCircle, Trash2 } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'
import { useSyncContext } from '../core'
import { ConfirmDialog } from '../ui/ConfirmDialog'
import { IconButton } from '../ui/IconButton'
import { useKeptFocus } from '../ui/useKeptFocus'
import { useTranslation } from '../ui/useTranslation'
import { backupFrequencies } from './schedule'
import { useBackupTime } from './useBackupTime'

/** The automatic backups, each to be brought back or deleted. */
export function BackupHistory({ isUnfolded = false }: { isUnfolded?: boolean }) {
  const { t } = useTranslation()
  const { autoBackupConfig, autoBackupHistory } = useSyncContext()
  const { deleteLocalAutoBackup, deleteRemoteAutoBackup, setAutoBackupRestoreConfirm } = useSyncContext()
  const formatTime = useBackupTime()
  /** What is being fetched: on a slow line, it takes its time. */
  const [restored, setRestored] = useState<string | null>(null)
  const { local, remote, remoteError } = autoBackupHistory

  // 'sync' has a label of its own, outside the list of schedule frequencies. For the others the
  // entry that was found makes the translation key, so a frequency that isn't listed appears as it
  // stands and not as a missing translation.
  function labelOf(frequency: string): string {
    if (frequency === 'sync') return t('backup.beforeSync')
    const known = backupFrequencies.find(other => other === frequency)
    return known ? t(`backup.${known}`) : frequency
  }

  // Local rows are known by id and remote ones by filename, and "restored" holds either. For a
  // remote backup without a date the filename moves up to be the title and the second line goes. A
  // remote error takes the place of the "no backups" line, so that a failed fetch doesn't look
  // like an empty store; rows that are there still show below it.
  return (
    <div className="grid grid-cols-1 gap-3" {...useKeptFocus('button')}>
      <BackupGroup title={t('backup.localBackups')} count={local.length} isUnfolded={isUnfolded}>
        {local.length === 0 && <li className="py-2 text-soft">{t('backup.noLocalBackups')}</li>}
        {local.map(({ id, timestamp, frequency }) => (
          <BackupRow
            key={id}
            title={formatTime(timestamp)}
            detail={labelOf(frequency)}
            isRestored={restored === id}
            isDisabled={restored !== null}
            onRestore={() => setAutoBackupRestoreConfirm({ type: 'local', id, timestamp })}
            onDelete={() => deleteLocalAutoBackup(id)}
          />
        ))}
      </BackupGroup>
      {autoBackupConfig.remote.enabled && (
        <BackupGroup title={t('backup.remoteBackups')} count={remote.length} isUnfolded={isUnfolded}>
          {remoteError && <li className="py-2 text-red wrap-anywhere">{remoteError}</li>}
          {remote.length === 0 && !remoteError && <li className="py-2 text-soft">{t('backup.noRemoteBackups')}</li>}
          {remote.map(({ filename, lastModified }) => (
            <BackupRow
              key={filename}
              title={lastModified ? formatTime(lastModified) : filename}
              detail={lastModified && filename}
              isRestored={restored === filename}
              isDisabled={restored !== null}
              onRestore={() => setAutoBackupRestoreConfirm({ type: 'remote', filename, timestamp: lastModified })}
              onDelete={() => deleteRemoteAutoBackup(filename)}
            />
          ))}
        </BackupGroup>
      )}
      <RestoreQuestion onWork={setRestored} />
    </div>
  )
}

/**
 * The count is passed on its own because the children also hold error and "none" lines, which
 * aren't backups.
 */
interface BackupGroupProps {
  title: string
  count: number
  isUnfolded: boolean
  children: ReactNode
}

function BackupGroup({ title, count, isUnfolded, children }: BackupGroupProps) {
  const headerId = useId()
  // The prop gives only the first state: when it changes later, a group that is already mounted
  // stays as the user left it.
  const [isOpen, setOpen] = useState(isUnfolded)
  return (
    <section>
      <h3>
        <button
          id={headerId}
          type="button"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
          className="flex min-h-touch w-full items-center gap-2 rounded-md text-left font-semibold hover:bg-well"
        >
          <span className="grow">
            {title} <span className="font-normal text-soft">({count})</span>
          </span>
          <ChevronDown size={18} className={`shrink-0 text-soft transition-transform ${isOpen ? 'rotate-180' : ''}`} />
        </button>
      </h3>
      {isOpen && (
        <ul aria-labelledby={headerId} className="ruled">
          {children}
        </ul>
      )}
    </section>
  )
}

interface BackupRowProps {
  title: string
  /**
   * Null or an empty string leaves the second line out.
   */
  detail: string | null
  /**
   * Marks the one row whose backup is being restored, while isDisabled is true for every row
   * during that time.
   */
  isRestored: boolean
  isDisabled: boolean
  onRestore(): void
  onDelete(): void
}

function BackupRow({ title, detail, isRestored, isDisabled, onRestore, onDelete }: BackupRowProps) {
  const { t } = useTranslation()
  // The buttons have the same label in every row; pointing to the title tells a screen reader
  // which backup they belong to.
  const titleId = useId()
  return (
    <li data-row className="flex items-center py-1">
      <div className="min-w-0 grow wrap-anywhere">
        <p id={titleId}>{title}</p>
        {detail && <p className="text-sm text-soft">{detail}</p>}
      </div>
      <IconButton
        label={t('common.restore')}
        aria-describedby={titleId}
        aria-busy={isRestored}
        aria-disabled={isDisabled}
        onClick={onRestore}
      >
        {isRestored ? <LoaderCircle size={18} className="animate-spin" /> : <ArchiveRestore size={18} />}
      </IconButton>
      <IconButton label={t('common.delete')} aria-describedby={titleId} aria-disabled={isDisabled} onClick={onDelete}>
        <Trash2 size={18} />
      </IconButton>
    </li>
  )
}

/** Asked before a backup replaces everything. */
function RestoreQuestion({ onWork }: { onWork(name: string | null): void }) {
  const { t } = useTranslation()
  const { autoBackupRestoreConfirm: asked, setAutoBackupRestoreConfirm } = useSyncContext()
  const { restoreFromAutoBackup, restoreFromRemoteBackup } = useSyncContext()
  const formatTime = useBackupTime()
  // Has to stay below the hooks, which React needs in the same order at each render, whether
  // something is asked or not.
  if (!asked) return null
  // The same string that the rows compare with "restored", so the spinner appears in the right
  // one.
  const name = asked.type === 'local' ? asked.id : asked.filename

  // Works with the values of the render in which the user agreed: when closing the dialog sets the
  // context value to null, "asked" and "name" here keep theirs. The "?." is there for the type
  // checker, which doesn't carry the null check above into a function declaration.
  async function restore() {
    onWork(name)
    await (asked?.type === 'local' ? restoreFromAutoBackup(name) : restoreFromRemoteBackup(name))
    onWork(null)
  }
  return (
    <ConfirmDialog
      title={asked.timestamp ? formatTime(asked.timestamp) : name}
      question={t('backup.autoRestoreWarning')}
      confirmLabel={t('common.restore')}
      cancelLabel={t('common.cancel')}
      onConfirm={restore}
      onClose={() => setAutoBackupRestoreConfirm(null)}
    />
  )
}
