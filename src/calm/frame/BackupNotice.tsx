import { useSyncContext } from '../../core'
import { JoinedToast, ToastButton } from '../../ui/Toast'
import { useCalm } from '../useCalm'

/** Leads to the backup that was made before a sync deleted much of the planner. */
export function BackupNotice() {
  const { openDialog } = useCalm()
  const { isBackupBeforeSyncNew, closeBackupBeforeSync } = useSyncContext()
  if (!isBackupBeforeSyncNew) return null
  function show() {
    closeBackupBeforeSync()
    openDialog({ type: 'backups' })
  }
  return (
    <JoinedToast
      actions={
        <>
          <ToastButton onClick={show}>查看备份</ToastButton>
          <ToastButton onClick={closeBackupBeforeSync}>知道了</ToastButton>
        </>
      }
    >
      同步删除了这台设备上的很多计划，删除前的内容已经备份。
    </JoinedToast>
  )
}
