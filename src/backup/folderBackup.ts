import type { Folder } from '../platform/folders'
import type { TextStore } from '../platform/textStore'
import type { FolderAnswer, FolderWish } from './folderWrite'
import { type BackupFrequency, backupRetention, isDue } from './schedule'

// Keeps a copy of the planner in a folder that the user has chosen. Whether that copy may be written over is looked up
// in the folder itself at every write: another window, another device or the user may have changed it.

const writeDelayMs = 2500

/** When this folder last held all that this device has. Missing as long as its copy may hold more. */
export const liveWriteKey = 'dar-adarave-folder-backup-live-last'
const snapshotKey = 'dar-adarave-folder-backup-snapshot-last'
export const folderStampKeys = [liveWriteKey, snapshotKey]

export interface FolderBackupView {
  folderName: string | null
  permission: PermissionState | null
  /** "guarded": the folder's copy holds what this device may lack, and waits for the user's word. */
  status: 'idle' | 'writing' | 'guarded' | 'error' | 'disconnected'
  lastWritten: string | null
}

export interface FolderParts {
  store: TextStore
  /** Where the folder waits for the next start. */
  kept: { read(): Promise<Folder | undefined>; write(folder: Folder): Promise<void>; remove(): Promise<void> }
  pick(): Promise<Folder>
  queryPermission(folder: Folder): Promise<PermissionState>
  requestPermission(folder: Folder): Promise<PermissionState>
  /** Writes the planner as it is stored at this moment. */
  writeFolder(folder: Folder, wish: FolderWish): Promise<FolderAnswer>
  readFolder(folder: Folder): Promise<unknown>
  mayWrite(): boolean
  snapshotFrequency(): BackupFrequency
  /** Runs the work while no other window runs any. */
  underLock<T>(work: () => Promise<T>): Promise<T>
  runAfter(action: () => void, ms: number): () => void
  now(): Date
  show(change: Partial<FolderBackupView>): void
  /** The backup rests until the user does something. */
  onNeedsReconnect(): void
}

type ConnectResult =
  /** `existing`: a copy was there already, and nothing is written before the user has chosen. */
  { ok: true; existing: { savedAt: string | null } | null } | { ok: false }

export function createFolderBackup(parts: FolderParts) {
  const { store } = parts
  let folder: Folder | null = null
  let permission: PermissionState | null = null
  let cancelWrite: (() => void) | null = null
  let isWriteWaiting = false
  let isOn = false
  let lastTurn: Promise<unknown> = Promise.resolve()
  let hasToldOfRest = false

  function setPermission(next: PermissionState | null): void {
    permission = next
    parts.show({ permission })
  }

  function tellOfRest(): void {
    if (!hasToldOfRest) parts.onNeedsReconnect()
    hasToldOfRest = true
  }

  function calledOff(): boolean {
    const wasWaiting = cancelWrite !== null
    cancelWrite?.()
    cancelWrite = null
    return wasWaiting
  }

  async function writeInto(target: Folder, replaces: boolean): Promise<FolderAnswer> {
    const now = parts.now()
    const wished = parts.snapshotFrequency()
    // Of a later version, it may be one that nobody knows here.
    const frequency = wished in backupRetention ? wished : 'daily'
    const isSnapshotDue = isDue(store.read(snapshotKey), frequency, now)
    const written = await parts.writeFolder(target, {
      mayReplace: store.read(liveWriteKey) !== null,
      replaces,
      snapshots: isSnapshotDue ? backupRetention[frequency] : 0,
    })
    if (written.isWritten) {
      const lastWritten = now.toISOString()
      store.write(liveWriteKey, lastWritten)
      if (isSnapshotDue) store.write(snapshotKey, lastWritten)
      parts.show({ status: 'idle', lastWritten })
    } else {
      // A few new plans in an emptied planner are no reason to write over all that was there.
      store.remove(liveWriteKey)
      parts.show({ status: 'guarded' })
    }
    return written
  }

  /** Null when nothing could be written, or nothing is to be. */
  function write({ replaces = false } = {}): Promise<FolderAnswer | null> {
    calledOff()
    const turn = lastTurn.then(async () => {
      isWriteWaiting = false
      const target = folder
      if (!target || permission !== 'granted' || !parts.mayWrite()) return null
      parts.show({ status: 'writing' })
      try {
        return await parts.underLock(() => writeInto(target, replaces))
      } catch (error) {
        console.error('Folder backup write failed:', error)
        parts.show({ status: 'error' })
        setPermission(await parts.queryPermission(target).catch(() => permission))
        return null
      }
    })
    lastTurn = turn
    return turn
  }

  /** What is stored before a waiting write begins is in it. */
  async function writeOnce(): Promise<void> {
    if (isWriteWaiting) return
    isWriteWaiting = true
    const written = await write()
    if (written?.isWritten === false) tellOfRest()
  }

  function hold(next: Folder): void {
    folder = next
    parts.show({ folderName: next.name })
  }

  async function pickAnother(): Promise<Folder> {
    const next = await parts.pick()
    // The stamps tell of another folder, into which a window may just be writing.
    await parts.underLock(async () => {
      for (const key of folderStampKeys) store.remove(key)
    })
    hold(next)
    parts.show({ lastWritten: null })
    setPermission('granted')
    await parts.kept.write(next).catch(error => console.warn('Folder backup: could not persist folder handle:', error))
    return next
  }

  const findKept = () => parts.kept.read().catch(() => undefined)

  async function disconnect(): Promise<void> {
    calledOff()
    folder = null
    setPermission(null)
    parts.show({ folderName: null, status: 'idle' })
    await parts.kept.remove().catch(() => {})
  }

  return {
    async connect(): Promise<ConnectResult> {
      try {
        await pickAnother()
      } catch (error) {
        const isCalledOff = error instanceof DOMException && error.name === 'AbortError'
        if (!isCalledOff) console.error('Folder backup connect failed:', error)
        return { ok: false }
      }
      const written = await write()
      if (written) return { ok: true, existing: written.isWritten ? null : { savedAt: written.savedAt } }
      await disconnect()
      parts.show({ status: 'error' })
      return { ok: false }
    },

    /** The user has given up what the folder held. */
    armOverwrite: () => write({ replaces: true }),

    /** After a press, as the browser may ask. */
    async reconnect(): Promise<void> {
      const target = folder ?? (await findKept())
      if (!target) return
      try {
        setPermission(await parts.requestPermission(target))
      } catch (error) {
        return console.error('Folder backup reconnect failed:', error)
      }
      hold(target)
      await write()
    },

    disconnect,

    /** The folder's copy, from the folder at hand or one that the user picks now; null when there is none. */
    async openForRestore(): Promise<unknown> {
      const known = folder ?? (await findKept())
      const isOpen = known !== undefined && (await parts.requestPermission(known)) === 'granted'
      // The one at hand may be gone by now, or have been picked by mistake.
      return (isOpen && (await parts.readFolder(known))) || parts.readFolder(await pickAnother())
    },

    /** Takes up the folder of the last start. */
    async start(): Promise<void> {
      isOn = true
      const found = await findKept()
      const held = found && (await parts.queryPermission(found).catch(() => 'prompt' as const))
      // The user was quicker, or the planner is gone.
      if (folder || !isOn) return
      if (!found || !held) return parts.show({ status: 'disconnected' })
      hold(found)
      setPermission(held)
      const written = await write()
      // A folder that is gone stays gone, and nobody looks at the settings of what works by itself.
      if (!written?.isWritten) tellOfRest()
    },

    scheduleWrite(): void {
      if (!folder) return
      calledOff()
      cancelWrite = parts.runAfter(writeOnce, writeDelayMs)
    },

    /** The page may go at any moment. */
    flush(): void {
      if (calledOff()) writeOnce()
    },

    stop(): void {
      isOn = false
      calledOff()
      folder = null
    },
  }
}
