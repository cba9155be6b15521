import { useEffect } from 'react'
import { useCommands, useSharedState } from '../core'
import { observeOtherWindows, readText, removeText, writeText } from '../platform/localStore'
import { underLock } from '../platform/locks'
import { backupLock } from './backupConfig'
import { autoBackupStore } from './backupStore'
import { saveBeforeSync } from './buildInWorker'

/** Stands until the user has read of the last such backup: a phone may have made it in a pocket. */
export const beforeSyncKey = 'tolvane-backup-before-sync'

/** More of them, and a second wave of deletions would push the good one out. */
const mostKept = 5

/** Keeps the planner as it is before a sync deletes much of it. */
export function useBackupBeforeSync() {
  const [isBackupBeforeSyncNew, setNew] = useSharedState(() => readText(beforeSyncKey) !== null)
  useEffect(
    () => observeOtherWindows(({ key }) => key === beforeSyncKey && setNew(readText(beforeSyncKey) !== null)),
    [setNew],
  )
  const commands = useCommands({
    saveBackupBeforeSync: (taken: Record<string, string>, replacesLast: boolean) =>
      underLock(backupLock('local'), async () => {
        await saveBeforeSync(taken, replacesLast)
        setNew(true)
        try {
          writeText(beforeSyncKey, new Date().toISOString())
          await autoBackupStore.pruneBackups('sync', mostKept)
        } catch (error) {
          console.error('Error after a backup:', error)
        }
      }),
    closeBackupBeforeSync() {
      removeText(beforeSyncKey)
      setNew(false)
    },
  })
  return { isBackupBeforeSyncNew, ...commands }
}
