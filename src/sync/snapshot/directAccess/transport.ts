/*
 * Joins the connection state, the pickers and the side files into one object that also serves as a
 * snapshot transport. Reads and writes go straight to the bridge, and a read that fails feeds back
 * into the connection, so that the next availability check probes the shell. Work that leaves or
 * forgets the shared file runs under the lock that is passed in.
 */
import type { DirectAccessBridge } from '../../../platform/bridges'
import { observedStore } from '../../../platform/localStore'
import { askShell, isDone, messageOf, readFrom } from '../../../platform/shellAnswers'
import type { TextStore } from '../../../platform/textStore'
import { beginPlain, directAccessPlace, forgetSharedFile, leaveSharedFile } from '../../sharedFile'
import { underSharedFileLock } from '../../sharedFileLock'
import type { SnapshotTransport } from '../transport'
import { getDirectAccessBridge } from './bridge'
import { createConnection } from './connection'
import { createPickers } from './pickers'
import { createSideFiles } from './sideFiles'

export type DirectAccessTransport = ReturnType<typeof createDirectAccessTransport>

interface TransportParts {
  /**
   * Called on each use instead of being kept, so a bridge that appears later is found.
   */
  bridge(): DirectAccessBridge | null
  store: TextStore
  /** Runs the work while no round reads or writes the file. */
  underLock<T>(work: () => Promise<T>): Promise<T>
}

/** The file in a folder that another app keeps in step, or the file that the user has chosen there. */
export function createDirectAccessTransport({ bridge, store, underLock }: TransportParts) {
  const connection = createConnection(bridge, store)
  const { getSnapshot, subscribe, isAvailable, isEnabled, setEnabled, encryptsWrites, onChanged } = connection
  // The pickers await this before they apply the new place, so what is stored about the old file
  // is dealt with first.
  const pickBy = createPickers(bridge, connection, () =>
    underLock(async () => leaveSharedFile(store, directAccessPlace)),
  )

  // Stands in for the connection's own setter: switching off has to call beginPlain for this place
  // before the switch is stored. Disconnecting comes through here too.
  function setEncryptsWrites(on: boolean): void {
    if (!on) beginPlain(store, directAccessPlace)
    connection.setEncryptsWrites(on)
  }

  const snapshot: SnapshotTransport = {
    id: 'direct-access',
    pollMs: 15_000,
    writeThrottleMs: 15_000,
    lastSyncedKey: directAccessPlace,
    stripsHealthLogs: false,
    isSupported: () => bridge() !== null,
    isAvailable,
    async read() {
      // Noted inside the callback because readFrom hands back only text. It stays false when the
      // call throws or goes unanswered.
      let isReached = false
      const text = await readFrom(async () => {
        const answer = await (bridge()?.read() ?? null)
        // An absent or still downloading file counts as reached: the folder answered, even if
        // there is no text yet.
        isReached = ['absent', 'downloading', 'text'].includes(answer?.kind ?? '')
        return answer
      }, 'folder unavailable')
      // Only a connected place can be lost this way; "unknown" and "disconnected" stay as they
      // are.
      if (!isReached && getSnapshot().status === 'connected') connection.update({ status: 'unreachable' })
      return text
    },
    write: text => isDone(() => bridge()?.write(text)),
    onChanged,
    kicksOnVisibility: () => true,
    isEnabled,
    setEnabled,
    firstRunDecided: () => true,
    encryptsWrites,
  }

  const forgetSideFile = async (kind: 'users' | 'events', member: 'roster' | 'events') => {
    const file = bridge()?.[kind]
    await askShell(() => file?.forget()).catch(() => {})
    // A file that can be chosen here is shown as not configured, whatever the shell answered; null
    // means that this bridge has no such file.
    connection.update({ [member]: file ? { configured: false } : null })
  }

  return {
    ...snapshot,
    ...createSideFiles(bridge),
    subscribe,
    getSnapshot,
    setEncryptsWrites,
    // True also while the place is out of reach, unlike isAvailable.
    isConnected: () => getSnapshot().connected,
    pickFolder: () => pickBy('pick'),
    pickFile: () => pickBy('pickFile'),
    createFile: () => pickBy('createFile'),
    pickUsersFile: () => pickBy('pickFile', 'users'),
    createUsersFile: () => pickBy('createFile', 'users'),
    forgetUsersFile: () => forgetSideFile('users', 'roster'),
    pickEventsFile: () => pickBy('pickFile', 'events'),
    createEventsFile: () => pickBy('createFile', 'events'),
    forgetEventsFile: () => forgetSideFile('events', 'events'),
    async disconnect(): Promise<void> {
      // A failing shell must not keep the place alive here, so its error is dropped and the steps
      // below still run.
      await askShell(() => bridge()?.disconnect()).catch(() => {})
      connection.apply(null)
      setEncryptsWrites(false)
      // Waits for the lock, so a round under way ends before the stored traces of the file are
      // cleared.
      await underLock(async () => forgetSharedFile(store, directAccessPlace))
    },
    /** What the shell says, changing nothing here. */
    probeStatus: () => askShell(() => bridge()?.status() ?? null).catch(error => ({ error: messageOf(error) })),
    deleteSnapshot: () => isDone(() => bridge()?.deleteFile()),
  }
}

/**
 * The instance that the program shares, and with it one connection state and one restore.
 */
export const directAccessTransport = createDirectAccessTransport({
  bridge: getDirectAccessBridge,
  store: observedStore,
  underLock: underSharedFileLock,
})
