/*
 * Lists the automatic backups on this device and on the server, deletes single ones and hands a
 * chosen one to `restoreFrom`. The lists live in one shared state, and updates are made from its
 * latest value, so a slow answer from the server does not undo a change to the local list. Failed
 * deletions are told to the user, while a failed listing of the server is kept beside the lists as
 * `remoteError`.
 */
import type { TFunction } from 'i18next'
import { type SyncNotification, useCommands, useSharedState } from '../core'
import { type AutoBackupConfig, isServerNamed } from './backupConfig'
import { autoBackupStore, type LocalBackup } from './backupStore'
import { reasonOf } from './reasonOf'
import type { RemoteBackup } from './remoteBackups'

interface BackupHistoryState {
  local: LocalBackup[]
  remote: RemoteBackup[]
  /** Why the server's backups could not be listed. */
  remoteError: string | null
}

/** The backup that the user is asked about before it replaces everything. */
type BackupToRestore =
  { type: 'local'; id: string; timestamp: string } | { type: 'remote'; filename: string; timestamp: string | null }

export interface BackupHistoryInput {
  t: TFunction
  autoBackupConfig: AutoBackupConfig
  setSyncNotification(notification: SyncNotification): void
  /** Tells by itself what goes wrong. */
  restoreFrom(source: 'local' | 'remote', fetchDocument: () => Promise<unknown>): Promise<boolean>
}

/** The automatic backups that there are. */
export function useBackupHistory(input: BackupHistoryInput) {
  const { t, autoBackupConfig, setSyncNotification, restoreFrom } = input
  const [autoBackupHistory, setAutoBackupHistory] = useSharedState<BackupHistoryState>({
    local: [],
    remote: [],
    remoteError: null,
  })
  const [autoBackupRestoreConfirm, setAutoBackupRestoreConfirm] = useSharedState<BackupToRestore | null>(null)

  // Imported on demand and opened anew for each call, with the server settings of the render it
  // belongs to.
  async function openServer() {
    const { openBackupServer } = await import('./remoteBackups')
    return openBackupServer(autoBackupConfig.remote)
  }

  async function listRemote(): Promise<Pick<BackupHistoryState, 'remote' | 'remoteError'>> {
    const { remote } = autoBackupConfig
    // A server that is switched off or not named is no error: the list is emptied and an older
    // error goes with it, without a request.
    if (!remote.enabled || !isServerNamed(remote)) return { remote: [], remoteError: null }
    try {
      return { remote: await (await openServer()).listBackups(), remoteError: null }
    } catch (error) {
      console.error('Failed to list remote backups:', error)
      // The failure becomes a value and is not thrown on. The remote list is emptied here, so that
      // no backup is offered that may be out of reach.
      return { remote: [], remoteError: reasonOf(error, t) }
    }
  }

  /** The list loses what is gone, and nothing else. */
  async function remove(step: () => Promise<void>, without: (history: BackupHistoryState) => BackupHistoryState) {
    // The list changes after the deletion has gone through. If `step` fails, the entry stays and
    // can be tried again.
    try {
      await step()
      setAutoBackupHistory(without)
    } catch (error) {
      console.error('Failed to delete backup:', error)
      setSyncNotification({ type: 'error', title: t('backup.deleteFailed'), message: reasonOf(error, t) })
    }
  }

  const commands = useCommands({
    async loadAutoBackupHistory() {
      try {
        const local = await autoBackupStore.listBackups()
        // The local list is shown before the server is asked. The old remote list stays in place
        // until its answer is there.
        setAutoBackupHistory(history => ({ ...history, local }))
        // The server may take its time, or be gone.
        const remote = await listRemote()
        setAutoBackupHistory(history => ({ ...history, ...remote }))
      } catch (error) {
        console.error('Failed to load backup history:', error)
      }
    },
    deleteLocalAutoBackup: (id: string) =>
      remove(
        () => autoBackupStore.deleteBackup(id),
        history => ({ ...history, local: history.local.filter(backup => backup.id !== id) }),
      ),
    deleteRemoteAutoBackup: (filename: string) =>
      remove(
        async () => (await openServer()).deleteBackup(filename),
        history => ({ ...history, remote: history.remote.filter(backup => backup.filename !== filename) }),
      ),
    // `restoreFrom` gets a function and not the document, so that a failure while fetching is told
    // in the same way as one while restoring.
    restoreFromAutoBackup: (id: string) => restoreFrom('local', () => autoBackupStore.getBackup(id)),
    restoreFromRemoteBackup: (filename: string) =>
      restoreFrom('remote', async () => (await openServer()).downloadBackup(filename)),
  })
  return { autoBackupHistory, autoBackupRestoreConfirm, setAutoBackupRestoreConfirm, ...commands }
}
