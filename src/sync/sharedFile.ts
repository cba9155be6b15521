import type { TextStore } from '../platform/textStore'
import { type DailyNotes, dailyNoteText } from '../tasks'
import type { NoteBases } from './merge/notes'

// What this device knows of the files that it shares with others. Backups leave these keys out: on another device they
// would tell of files that it has never seen. A place where a file stands goes by the key that says when it was last synced.

export const lastSyncedKey = 'dar-adarave-cloud-sync-last-synced'
export const icloudPlace = 'tolvane-icloud-last-synced'
export const directAccessPlace = 'tolvane-direct-access-last-synced'

/** What other devices have deleted here of late (`deletionGuard.ts`). It holds plans. */
export const takenTodayKey = 'tolvane-taken-by-sync'

const stateKeyOf = (place: string) => (place === lastSyncedKey ? 'tolvane-shared-file' : `${place}:file`)
export const writersKeyOf = (place: string) => `${place}:writers`

export interface SharedFile {
  /** When the file last held all that this device had; null before that. */
  heldAt: string | null
  /** The file of which this is true. */
  id?: string
  noteBases: NoteBases
  /** The file stays encrypted, whoever writes it, also when it has gone missing. */
  isEncrypted?: boolean
  /** A text that was cut off in the middle of a write, and since when it stands there. */
  cutOff?: { mark: string; since: string }
  /** How many writes of each device this one has taken in, and who wrote the text that it saw last. */
  writes?: Record<string, number>
  writer?: string
  /** What the file lacks of other devices' plans, and since when. Whoever is first in turn writes it. */
  pendingWrite?: PendingWrite
}

export interface PendingWrite {
  fingerprint: string
  /** In ms. */
  at: number
}

const unknownFile: SharedFile = { heldAt: null, noteBases: {} }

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

/** When the user has changed notes: where there is no base yet, the former text is one. */
export function withFormerNotes(bases: NoteBases, before: DailyNotes, after: DailyNotes): NoteBases {
  const changed = Object.keys(after).filter(date => after[date] !== before[date] && !bases[date])
  return { ...bases, ...Object.fromEntries(changed.map(date => [date, [dailyNoteText(before[date])]])) }
}

/** Notes the texts on which the user's edits of notes rest: two devices may change one at once. */
export function noteEdits(store: TextStore, before: DailyNotes, after: DailyNotes): void {
  for (const place of [lastSyncedKey, icloudPlace, directAccessPlace]) {
    const file = readSharedFile(store, place)
    if (file.heldAt === null) continue
    const noteBases = withFormerNotes(file.noteBases, before, after)
    if (Object.keys(noteBases).length > Object.keys(file.noteBases).length)
      writeSharedFile(store, { ...file, noteBases }, place)
  }
}
