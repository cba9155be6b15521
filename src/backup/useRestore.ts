import type { TFunction } from 'i18next'
import { useEffect } from 'react'
import { useAccount } from '../accounts'
import { pageParameters, type SyncNotification, useCommands, useSharedState } from '../core'
import { toDateKey } from '../lib/civilDate'
import { FileRefusal, saveTextFile } from '../platform/saveJsonFile'
import { isEncryptedEnvelope, isFileEncryptionOn, openCopy } from '../sync'
import { isVaultSyncEnabled } from '../syncServer'
import { afterStepsBack } from '../ui/sheetHistory'
import { buildInWorker } from './buildInWorker'
import { exportDocument } from './exportBackup'
import { reasonOf } from './reasonOf'
import type { Ledger } from './restoreBackup'
import type { BackupSource } from './restoredTexts'
import { readStoredTexts } from './storedTexts'

const failureKeys = {
  file: 'backup.restoreFailed',
  local: 'backup.restoreFailed',
  remote: 'backup.remoteRestoreFailed',
  folder: 'backup.folderRestoreFailed',
} as const satisfies Record<BackupSource, string>

/** What a phone's shell or a folder has to say is no part of another sentence. */
class WholeText extends Error {}

/** An encrypted backup that waits for its passphrase. */
interface LockedBackup {
  unlock(passphrase: string): Promise<boolean>
  close(): void
}

/** A backup with records that no screen could show. */
interface PartialBackup {
  leftOutCount: number
  answer(restores: boolean): void
}

export interface RestoreInput extends Ledger {
  t: TFunction
  setSyncNotification(notification: SyncNotification): void
}

/** Saves the planner as a file, and brings back any backup. Tells what goes wrong. */
export function useRestore(input: RestoreInput) {
  const { t, setSyncNotification } = input
  const { notice, reloadLocal } = useAccount()
  const [lockedBackup, setLockedBackup] = useSharedState<LockedBackup | null>(null)
  const [partialBackup, setPartialBackup] = useSharedState<PartialBackup | null>(null)

  // The calm layout has a place of its own for the account's notices.
  const isTold = notice !== '' && pageParameters.layout === 'classic'
  useEffect(() => {
    if (isTold) setSyncNotification({ type: 'error', title: t('errorBoundary.title'), message: notice })
  }, [isTold, notice, t, setSyncNotification])

  /** Fails with an abort when the user closes the question. */
  async function open(envelope: Parameters<typeof openCopy>[0]): Promise<unknown> {
    const copy = await openCopy(envelope)
    if (copy) return copy.value
    return new Promise((resolve, reject) => {
      setLockedBackup({
        async unlock(passphrase) {
          // Where a sync is encrypted, its other devices know nothing of this passphrase.
          const opened = await openCopy(envelope, passphrase, !isFileEncryptionOn() && !isVaultSyncEnabled())
          if (!opened) return false
          setLockedBackup(null)
          resolve(opened.value)
          return true
        },
        close() {
          setLockedBackup(null)
          reject(new DOMException('No passphrase', 'AbortError'))
        },
      })
    })
  }

  const mayLeaveOut = (leftOutCount: number) =>
    new Promise<boolean>(resolve => {
      setPartialBackup({
        leftOutCount,
        answer(restores) {
          setPartialBackup(null)
          resolve(restores)
        },
      })
    })

  /** The server may be gone, and with it the worker's file: that is when somebody needs a backup. */
  function buildHere(): string {
    const document = exportDocument({ texts: readStoredTexts(), ruza: input.readRuzaWorkingSet(), now: new Date() })
    return JSON.stringify(document, null, 2)
  }

  const commands = useCommands({
    /** Answers whether the page begins anew with what the backup holds. */
    async restoreFrom(source: BackupSource, fetchDocument: () => Promise<unknown>): Promise<boolean> {
      const failureText = (error: unknown) =>
        error instanceof WholeText ? error.message : t(failureKeys[source], { error: reasonOf(error, t) })
      try {
        const found = await fetchDocument()
        if (source === 'folder' && !found) {
          throw new WholeText(t('backup.folderBackupNotFound', { filename: 'tolvane-data.json' }))
        }
        const document = isEncryptedEnvelope(found) ? await open(found) : found
        const emptyText = t('backup.wouldEmpty')
        const { restoreBackup } = await import('./restoreBackup')
        const parts = { ...input, reloadLocal, emptyText, failureText, mayLeaveOut }
        if (!(await restoreBackup(document, source, parts))) return false
        // The question that was asked has just gone.
        afterStepsBack(() => location.reload())
        return true
      } catch (error) {
        if ((error as Error).name === 'AbortError') return false
        console.error('Error restoring a backup:', error)
        setSyncNotification({ type: 'error', title: t('backup.restoreBackup'), message: failureText(error) })
        return false
      }
    },
    restoreBackup: (file: Blob) =>
      commands.restoreFrom('file', async () => {
        const text = await file.text().catch(() => {
          throw new WholeText(t('backup.readFailedAndroid'))
        })
        try {
          return JSON.parse(text)
        } catch {
          return null
        }
      }),
    async exportBackup() {
      try {
        const text = await buildInWorker('export').catch(buildHere)
        saveTextFile(`tolvane-backup-${toDateKey(new Date())}.json`, text)
      } catch (error) {
        // Most shells of phones say nothing when all is well.
        if (error instanceof FileRefusal && error.answer?.success !== false) return
        const reason = error instanceof FileRefusal ? error.answer?.error : (error as Error).message
        const message = t('backup.exportFailed', { error: reason || t('backup.unknownError') })
        setSyncNotification({ type: 'error', title: t('backup.exportFailedTitle'), message })
      }
    },
    unlockBackup: async (passphrase: string) => (await lockedBackup?.unlock(passphrase)) ?? false,
    closeBackupUnlock: () => lockedBackup?.close(),
  })
  return { isBackupLocked: lockedBackup !== null, partialBackup, ...commands }
}
