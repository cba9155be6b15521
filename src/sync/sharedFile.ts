import type { TextStore } from '../platform/textStore'
import type { DailyNotes } from '../tasks'
import { type NoteBases, withFormerNotes } from './merge/notes'

// What this device knows of the file that it shares with others. Backups leave these keys out: on another device they
// would tell of files that it has never seen.

const stateKey = 'tolvane-shared-file'
export const lastSyncedKey = 'dar-adarave-cloud-sync-last-synced'

export interface SharedFile {
  /** When the file last held all that this device had; null before that. */
  heldAt: string | null
  /** The file of which this is true. */
  id?: string
  noteBases: NoteBases
  /** It stays encrypted, whoever writes it, also when it has gone missing. */
  isEncrypted?: boolean
  /** A text that was cut off in the middle of a write, and since when it stands there. */
  cutOff?: { mark: string; since: string }
}

const unknownFile: SharedFile = { heldAt: null, noteBases: {} }

/** What a full store has refused. This window still knows it: what was typed there has yet to reach the file. */
let refused: SharedFile | null = null

export function readSharedFile(store: TextStore): SharedFile {
  if (refused) return refused
  try {
    return { ...unknownFile, ...JSON.parse(store.read(stateKey) ?? '{}') }
  } catch {
    return unknownFile
  }
}

export function writeSharedFile(store: TextStore, file: SharedFile): void {
  try {
    store.write(stateKey, JSON.stringify(file))
    refused = null
  } catch (error) {
    console.error('Error saving data:', stateKey, error)
    refused = file
  }
}

export const readLastSynced = (store: TextStore) => store.read(lastSyncedKey)
export const writeLastSynced = (store: TextStore, now: Date) => store.write(lastSyncedKey, now.toISOString())

/** Both are to be removed when the device turns to another file: its data are not merged without a question. */
export const sharedFileKeys = [stateKey, lastSyncedKey]

export function forgetSharedFile(store: TextStore): void {
  refused = null
  for (const key of sharedFileKeys) store.remove(key)
}

/** For the user's own edits of notes: two devices may change one at once. */
export function noteEdits(store: TextStore, before: DailyNotes, after: DailyNotes): void {
  const file = readSharedFile(store)
  if (file.heldAt === null) return
  const noteBases = withFormerNotes(file.noteBases, before, after)
  if (Object.keys(noteBases).length > Object.keys(file.noteBases).length) writeSharedFile(store, { ...file, noteBases })
}
