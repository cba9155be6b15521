/*
 * Lists the device's own backups and restores one after a question. Opening the dialog makes the
 * sync context load the history, and the list is drawn from that context. Pressing a row only
 * remembers the backup; the restore starts from the confirm dialog.
 */
import { Archive, ArchiveRestore } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useSyncContext } from '../../core'
import { formatDateForLocale } from '../../lib/localeText'
import { Button } from '../../ui/Button'
import { ConfirmDialog } from '../controls/ConfirmDialog'
import { EmptyState } from '../controls/EmptyState'
import { CalmModal } from '../frame/CalmModal'

/**
 * The list and the question share this, so a backup is named the same in both.
 */
const timeOf = (timestamp: string) =>
  formatDateForLocale(new Date(timestamp), { dateStyle: 'long', timeStyle: 'short' }, 'zh-CN')

/** The backups that this device has made by itself, each to be brought back. */
export function BackupsDialog() {
  const { autoBackupHistory, loadAutoBackupHistory, restoreFromAutoBackup } = useSyncContext()
  const { local } = autoBackupHistory
  // Doubles as the open flag of the confirm dialog: null means closed.
  const [asked, setAsked] = useState<(typeof local)[number] | null>(null)
  // `void` drops what the load returns, since React takes an effect's return value for its cleanup
  // function.
  useEffect(() => void loadAutoBackupHistory(), [loadAutoBackupHistory])
  return (
    <CalmModal title="本机备份">
      {local.length === 0 && <EmptyState icon={Archive}>这台设备上还没有备份。</EmptyState>}
      <ul className="grid grid-cols-1 ruled">
        {local.map(backup => (
          <li key={backup.id} className="flex items-center gap-3 py-1.5">
            <span className="min-w-0 grow">
              <span className="block">{timeOf(backup.timestamp)}</span>
              {backup.frequency === 'sync' && <span className="block text-sm text-soft">同步删除计划之前</span>}
            </span>
            <Button look="text" className="-mr-3 shrink-0 px-3!" onClick={() => setAsked(backup)}>
              <ArchiveRestore size={18} aria-hidden />
              恢复
            </Button>
          </li>
        ))}
      </ul>
      {asked && (
        <ConfirmDialog
          title="恢复这份备份"
          question={`现在的全部内容会换成 ${timeOf(asked.timestamp)} 的备份，页面会重新打开。`}
          onConfirm={() => restoreFromAutoBackup(asked.id)}
          onClose={() => setAsked(null)}
        />
      )}
    </CalmModal>
  )
}
