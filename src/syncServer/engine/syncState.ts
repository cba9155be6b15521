import type { TextStore } from '../../platform/textStore'
import { hasOtherWay } from '../../sync/otherWays'
import { baselineVoidKey, credentialHaltKey, restoredKey } from '../connection'

// What a device remembers of its sync, beside the baseline. All windows read it anew in each round.

const prefix = 'tolvane-vault-db-sync-'
const cursorKey = `${prefix}hwm`
/** Stands while rows are taken in, also after a page that was closed then: where its round began. */
const pullMarkKey = `${prefix}pull-mark`
const dirtyKey = `${prefix}dirty`
/** The last number that the server gave to a row of this device. */
const pushAckKey = `${prefix}push-ack`
/** How often this device has sent anything. */
const sendingsKey = `${prefix}sendings`
const unsentCountKey = `${prefix}unsent-count`
/** "0" once the baseline knows of all rows that the planner has taken in. Earlier versions have left nothing here. */
const takingKey = `${prefix}taking`
const quarantineKey = `${prefix}quarantine`
const lastSyncedKey = `${prefix}last-synced`

/** A row that this device can't read. */
export interface UnreadableRow {
  entityId: string
  seq: number
}

interface CredentialHalt {
  message: string
  at: string
}

export type SyncState = ReturnType<typeof createSyncState>

export function createSyncState(store: TextStore) {
  function readJson<T>(key: string): T | null {
    try {
      return JSON.parse(store.read(key) ?? 'null')
    } catch {
      return null
    }
  }
  function readList<T>(key: string): T[] {
    const list = readJson<T[]>(key)
    return Array.isArray(list) ? list : []
  }
  function writeList(key: string, list: unknown[]): void {
    if (list.length > 0) store.write(key, JSON.stringify(list))
    else store.remove(key)
  }
  /** No round fails for such a note. */
  function tryToWrite(key: string, note: number | string): void {
    try {
      store.write(key, String(note))
    } catch {
      // A full store: the note stays as it was.
    }
  }
  let isTaking = false
  const numberAt = (key: string) => Number(store.read(key) ?? Number.NaN)
  /** The highest number of the server's sequence that this device has taken in. */
  function cursor(): number {
    const marks = [numberAt(cursorKey), numberAt(pullMarkKey)].filter(Number.isFinite)
    return store.read(cursorKey) && marks.length > 0 ? Math.max(0, Math.min(...marks)) : 0
  }

  return {
    cursor,
    /** Whether this device has ever read from the server. Other features ask for the same key. */
    hasRead: () => store.read(cursorKey) !== null,
    setCursor(seq: number): void {
      store.write(cursorKey, String(seq))
      store.remove(pullMarkKey)
    },
    /** Up to which number the local store has what others have written. The next page may ask for some of that once more. */
    stored: () => numberAt(cursorKey) || 0,
    setStored(seq: number): void {
      try {
        store.write(pullMarkKey, String(cursor()))
        store.write(cursorKey, String(seq))
      } catch {
        // A full store: the cursor stays where it was.
      }
    },
    /** Rows that have to be sent although nothing here tells so. */
    marked: () => readList<string>(dirtyKey),
    setMarked: (ids: string[]) => writeList(dirtyKey, ids),
    pushAck: () => numberAt(pushAckKey) || 0,
    setPushAck: (seq: number) => tryToWrite(pushAckKey, seq),
    sendings: () => numberAt(sendingsKey) || 0,
    setSendings: (count: number) => tryToWrite(sendingsKey, count),
    /** Only the check of all syncs reads this number. Undefined leaves it as it is. */
    setUnsentCount(count: number | undefined): void {
      if (count !== undefined) tryToWrite(unsentCountKey, count)
    },
    isTaking: () => isTaking || store.read(takingKey) !== '0',
    setTaking(isBegun: boolean): void {
      isTaking = isBegun
      try {
        store.write(takingKey, isBegun ? '1' : '0')
      } catch {
        // A full store: this page still knows.
      }
    },
    unreadable: () => readList<UnreadableRow>(quarantineKey),
    setUnreadable: (rows: UnreadableRow[]) => writeList(quarantineKey, rows),
    /** The server has refused this device: it is not asked again by itself. */
    halt: () => readJson<CredentialHalt>(credentialHaltKey),
    setHalt(halt: CredentialHalt | null): void {
      if (halt) tryToWrite(credentialHaltKey, JSON.stringify(halt))
      else store.remove(credentialHaltKey)
    },
    lastSynced: () => store.read(lastSyncedKey),
    setLastSynced: (now: Date) => store.write(lastSyncedKey, now.toISOString()),
    /** Whether a backup has come back that has yet to reach the server. */
    hasRestored: () => store.read(restoredKey) !== null,
    forgetRestore(): void {
      // One that came back during the round is yet to be sent.
      if (store.read(baselineVoidKey) === null) store.remove(restoredKey)
    },
    isBaselineVoid: () => store.read(baselineVoidKey) !== null,
    setBaselineVoid(isVoid: boolean): void {
      if (isVoid) store.write(baselineVoidKey, '1')
      else store.remove(baselineVoidKey)
    },
    /** Whether the plans also travel by a file. */
    hasOtherWay: () => hasOtherWay(store, 'server'),
    /** Forgets all but a halt, which ends with another connection. */
    forget(): void {
      for (const key of [
        cursorKey,
        pullMarkKey,
        dirtyKey,
        unsentCountKey,
        quarantineKey,
        lastSyncedKey,
        pushAckKey,
        sendingsKey,
        takingKey,
        `${prefix}snapshot`,
      ])
        store.remove(key)
    },
  }
}
