/*
 * Connects the folder backup to the page: it is built once, started and stopped with the setting,
 * and told when something it holds has changed. Changes come from the store of this window, from
 * other windows and from the ledger, and each leads to `scheduleWrite`. What the backup reports
 * through `show` is merged into a watchable state, which is returned together with the commands
 * for the folder.
 */
import { useEffect, useMemo, useState } from 'react'
import { useCommands, useWatchableState } from '../core'
import { isDesktopShell } from '../platform/bridges'
import { canPickFolder, pickFolder, queryFolderPermission, requestFolderPermission } from '../platform/folders'
import { mayWrite, observedStore, observeOtherWindows, observeStore, readText } from '../platform/localStore'
import { underLock } from '../platform/locks'
import { runAfter } from '../platform/pageTime'
import { isTrayWindow } from '../platform/trayWindow'
import type { RuzaRecord } from '../ruza'
import { isInBackup } from './backupMembers'
import { readFolderInWorker, writeFolderInWorker } from './buildInWorker'
import { createFolderBackup, type FolderBackupView, liveWriteKey } from './folderBackup'
import { keptFolder } from './keptFolder'
import type { BackupFrequency } from './schedule'

interface FolderBackupInput {
  enabled: boolean
  snapshotFrequency: BackupFrequency
  dataLoaded: boolean
  ruzaRecords: RuzaRecord[] | undefined
  onNeedsReconnect(): void
}

export function useFolderBackup(input: FolderBackupInput) {
  const [state, show] = useWatchableState(
    (): FolderBackupView => ({
      folderName: null,
      permission: null,
      status: 'idle',
      lastWritten: readText(liveWriteKey),
    }),
  )
  // The backup below is built once, so it asks for the frequency through a function. A plain value
  // would stay that of the first render.
  const { snapshotFrequency, onNeedsReconnect } = useCommands({
    snapshotFrequency: () => input.snapshotFrequency,
    onNeedsReconnect: input.onNeedsReconnect,
  })
  // The same backup serves through every switch off and on: the effect below stops and starts it,
  // but does not build another.
  const [backup] = useState(() =>
    createFolderBackup({
      store: observedStore,
      kept: keptFolder,
      pick: pickFolder,
      queryPermission: queryFolderPermission,
      requestPermission: requestFolderPermission,
      writeFolder: writeFolderInWorker,
      readFolder: readFolderInWorker,
      mayWrite,
      snapshotFrequency,
      underLock: work => underLock('tolvane-folder-backup', work),
      runAfter,
      now: () => new Date(),
      show: change => show(known => ({ ...known, ...change })),
      onNeedsReconnect,
    }),
  )

  // Needs a browser that can pick folders, and is not offered in the desktop shell.
  const supported = canPickFolder() && !isDesktopShell()
  const isOn = supported && input.enabled && input.dataLoaded && !isTrayWindow()

  useEffect(() => {
    if (!isOn) return
    backup.start()
    // A page that is hidden or left may not run again, so a write that still waits is flushed at
    // both events.
    const whenHidden = () => document.hidden && backup.flush()
    document.addEventListener('visibilitychange', whenHidden)
    window.addEventListener('pagehide', backup.flush)
    const follow = ({ key }: { key: string }) => isInBackup(key) && backup.scheduleWrite()
    const endObserving = observeStore(follow)
    // What an account brings is told like this, too. A window that has just closed may not have come to writing.
    const endObservingOthers = observeOtherWindows(follow)
    // Takes back what was set up above, with the same function objects: `removeEventListener`
    // finds a listener by identity.
    return () => {
      backup.stop()
      document.removeEventListener('visibilitychange', whenHidden)
      window.removeEventListener('pagehide', backup.flush)
      endObserving()
      endObservingOthers()
    }
  }, [isOn, backup])

  // The ledger stands in no stored text, but goes into the folder, too.
  useEffect(() => {
    // Effects run in their order, so when `isOn` turns true the backup has been started before
    // this asks for a write.
    if (isOn) backup.scheduleWrite()
  }, [isOn, backup, input.ruzaRecords])

  // Keeps the returned object the same until support or state changes. `start`, `stop`, `flush`
  // and `scheduleWrite` stay in here, as the effects above call them.
  return useMemo(() => {
    const { connect, reconnect, disconnect, armOverwrite, openForRestore } = backup
    return { supported, state, connect, reconnect, disconnect, armOverwrite, openForRestore }
  }, [supported, state, backup])
}
