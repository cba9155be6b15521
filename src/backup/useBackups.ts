/*
 * Joins the hooks for restoring, erasing, automatic, folder and pre-sync backups into one object,
 * and adds the state of the dialogs around them. `useRestore` comes first, because its
 * `restoreFrom` also serves the history and the backup folder. The results are spread into one
 * object, so where two hooks use the same name, the later one wins.
 */
import type { ChangeEvent } from 'react'
import { type UndoToast, useCommands, useSharedState } from '../core'
import { type AutomaticBackupsInput, useAutomaticBackups } from './useAutomaticBackups'
import { useBackupBeforeSync } from './useBackupBeforeSync'
import { type BackupHistoryInput, useBackupHistory } from './useBackupHistory'
import { useErase } from './useErase'
import { useFolderBackup } from './useFolderBackup'
import { type RestoreInput, useRestore } from './useRestore'
import { useSwitchedOff } from './useSwitchedOff'

/**
 * Taken from the hook's parameter, as the interface itself is not exported.
 */
type FolderInput = Parameters<typeof useFolderBackup>[0]

interface BackupsInput
  extends AutomaticBackupsInput,
    Omit<BackupHistoryInput, 'restoreFrom'>,
    RestoreInput,
    Pick<FolderInput, 'ruzaRecords'> {
  setUndoToast(toast: UndoToast): void
}

/** Every way to keep a copy of the planner, and to bring one back. */
export function useBackups(input: BackupsInput) {
  const { t, dataLoaded, autoBackupConfig, ruzaRecords, setUndoToast, setSyncNotification } = input
  const [pendingBackupFile, setPendingBackupFile] = useSharedState<File | null>(null)
  const [showBackupMenu, setShowBackupMenu] = useSharedState(false)
  const [showRestoreConfirm, setShowRestoreConfirm] = useSharedState(false)
  const [showAutoBackupManager, setShowAutoBackupManager] = useSharedState(false)
  const [autoBackupManagerTab, setAutoBackupManagerTab] = useSharedState<'settings' | 'history'>('settings')

  /** Whoever is led to the backups sees them at once. */
  const [isHistoryUnfolded, setHistoryUnfolded] = useSharedState(false)

  // `restoreFrom` is taken out of what is returned: callers get the ready commands for a file, a
  // stored backup or the folder instead.
  const { restoreFrom, ...restore } = useRestore(input)
  const erase = useErase()
  const automatic = useAutomaticBackups(input)
  const history = useBackupHistory({ t, autoBackupConfig, setSyncNotification, restoreFrom })
  const folderBackup = useFolderBackup({
    ...autoBackupConfig.folder,
    dataLoaded,
    ruzaRecords,
    onNeedsReconnect: () => setUndoToast({ message: t('backup.folderPaused'), actionable: false }),
  })

  const beforeSync = useBackupBeforeSync()
  const switchedOff = useSwitchedOff()
  const commands = useCommands({
    // The manager opens without waiting for the lists and shows what is known until they arrive.
    // Loading catches its own errors, so the promise can be left alone.
    openBackupHistory() {
      setHistoryUnfolded(true)
      setAutoBackupManagerTab('history')
      setShowAutoBackupManager(true)
      history.loadAutoBackupHistory()
    },
    // Choosing a file restores nothing yet. It is kept as pending while the confirmation is shown,
    // and a chooser closed without a file changes nothing.
    handleBackupFileSelect({ target }: ChangeEvent<HTMLInputElement>) {
      const file = target.files?.[0]
      if (!file) return
      setPendingBackupFile(file)
      setShowBackupMenu(false)
      setShowRestoreConfirm(true)
      // So that the same file can be chosen again.
      target.value = ''
    },
    restoreFromBackupFolder: () => restoreFrom('folder', folderBackup.openForRestore),
  })

  return {
    pendingBackupFile,
    setPendingBackupFile,
    showBackupMenu,
    setShowBackupMenu,
    showRestoreConfirm,
    setShowRestoreConfirm,
    showAutoBackupManager,
    setShowAutoBackupManager,
    autoBackupManagerTab,
    setAutoBackupManagerTab,
    isHistoryUnfolded,
    folderBackup,
    ...erase,
    ...restore,
    ...automatic,
    ...history,
    ...beforeSync,
    ...switchedOff,
    ...commands,
  }
}
