import { isLaterStamp } from '../lib/mergeStamp'
import type { TextStore } from '../platform/textStore'
import { type Bases, basesOf, noBases } from './merge/bases'
import type { SyncData } from './merge/syncData'

// What this device knows of the files that it shares with others. Backups leave these keys out: on another device they
// would tell of files that it has never seen. A place where a file stands goes by the key that says when it was last synced.

export const lastSyncedKey = 'dar-adarave-cloud-sync-last-synced'
export const icloudPlace = 'tolvane-icloud-last-synced'
export const directAccessPlace = 'tolvane-direct-access-last-synced'

/** What other devices have deleted here of late (`deletionGuard.ts`). It holds plans. */
export const takenTodayKey = 'tolvane-taken-by-sync'

const stateKeyOf = (place: string) => (place === lastSyncedKey ? 'tolvane-shared-file' : `${place}:file`)
export const writersKeyOf = (place: string) => `${place}:writers`

export interface SharedFile extends Bases {
  /** When the file last held all that this device had; null before that. */
  heldAt: string | null
  /** The file of which this is true. */
  id?: string
  /** The file stays encrypted, whoever writes it, also when it has gone missing. */
  isEncrypted?: boolean
  /** No key of this device has opened the file since it was encrypted. */
  isLocked?: boolean
  /** The last file was encrypted, and this device could open it: one that it begins here is encrypted, too. */
  beginsEncrypted?: boolean
  /** By this word, a device knows who may end the encryption (`crypto/watchwords.ts`). Empty where a new one is due. */
  watchword?: string
  /** A text that was cut off in the middle of a write, and since when it stands there. */
  cutOff?: { mark: string; since: string }
  /** How many writes of each device this one has taken in, and who wrote the text that it saw last. */
  writes?: Record<string, number>
  writer?: string
  /** On a server: which write of this device was sent last, whether or not it was answered. */
  lastSent?: number
  /** In a folder, on what this device's own writes rest since it last met a text of another one; none before it has met any. */
  restedOn?: Bases
  /** How many writes of this device had gone into that text. */
  restedSince?: number
  /** What the file lacks of other devices' plans, and since when. Whoever is first in turn writes it. */
  pendingWrite?: PendingWrite
}

export interface PendingWrite {
  fingerprint: string
  /** In ms. */
  at: number
}

const unknownFile: SharedFile = { heldAt: null, ...noBases }

/** Whether what this device writes there is encrypted, whatever its own switch says. */
export const staysEncrypted = ({ isEncrypted, beginsEncrypted = false }: SharedFile) => isEncrypted ?? beginsEncrypted

/** What a full store has refused, by place. This window still knows it: what was typed there has yet to reach the file. */
const refused = new Map<string, SharedFile>()

export function readSharedFile(store: TextStore, place = lastSyncedKey): SharedFile {
  const unsaved = refused.get(place)
  if (unsaved) return unsaved
  try {
    return { ...unknownFile, ...JSON.parse(store.read(stateKeyOf(place)) ?? '{}') }
  } catch {
    return unknownFile
  }
}

export function writeSharedFile(store: TextStore, file: SharedFile, place = lastSyncedKey): void {
  try {
    store.write(stateKeyOf(place), JSON.stringify(file))
    refused.delete(place)
  } catch (error) {
    console.error('Error saving data:', stateKeyOf(place), error)
    refused.set(place, file)
  }
}

export const readLastSynced = (store: TextStore, place = lastSyncedKey) => store.read(place)
export const writeLastSynced = (store: TextStore, now: Date, place = lastSyncedKey) =>
  store.write(place, now.toISOString())

/** To be removed when the device turns to another file: its data are not merged without a question. */
export const sharedFileKeysOf = (place: string) => [stateKeyOf(place), place, writersKeyOf(place), `${place}:conflicts`]

export function forgetSharedFile(store: TextStore, place = lastSyncedKey): void {
  refused.delete(place)
  for (const key of sharedFileKeysOf(place)) store.remove(key)
}

/** For a device that turns to another file. Until it has synced there, the address may be a mistyped one. */
export function leaveSharedFile(store: TextStore, place = lastSyncedKey): void {
  const { isEncrypted, isLocked, beginsEncrypted } = readSharedFile(store, place)
  const wasOpened = readLastSynced(store, place) === null ? beginsEncrypted : isEncrypted && !isLocked
  forgetSharedFile(store, place)
  if (wasOpened) writeSharedFile(store, { ...unknownFile, beginsEncrypted: true }, place)
}

/** For a device whose own encryption is switched off: from then on, a file that it begins is plain. */
export function beginPlain(store: TextStore, place = lastSyncedKey): void {
  const { beginsEncrypted, ...file } = readSharedFile(store, place)
  if (beginsEncrypted) writeSharedFile(store, file, place)
}

const places = [lastSyncedKey, icloudPlace, directAccessPlace]

/**
 * For a planner that has got tasks back, the oldest of which was last changed at `since`: a file that lacks them has not
 * deleted them, however long ago it had them. What is older still, and stands here alone, was deleted there.
 */
export function forgetHeld(store: TextStore, since: string): void {
  for (const place of places) {
    const file = readSharedFile(store, place)
    if (isLaterStamp(file.heldAt, since)) writeSharedFile(store, { ...file, heldAt: since }, place)
  }
}

/** Notes the words on which the user's edits rest: two devices may change a note or a record at once. */
export function noteEdits(store: TextStore, before: SyncData, after: SyncData): void {
  for (const place of places) {
    const file = readSharedFile(store, place)
    if (file.heldAt === null) continue
    const changed = basesOf(before, after, file)
    if (changed !== file) writeSharedFile(store, { ...file, ...changed }, place)
  }
}
