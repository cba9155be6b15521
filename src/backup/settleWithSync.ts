import { observedStore } from '../platform/localStore'
import { forgetSharedFile, noteEdits } from '../sync'
import type { DailyNotes } from '../tasks'
import type { StoredTexts } from './backupMembers'
import { parseMap } from './parseStored'
import { isSamePlace } from './restoredSenders'

const cloudSyncKey = 'dar-adarave-cloud-sync-config'
const dailyNotesKey = 'dar-adarave-daily-notes'

/** What the device knows of the file that it shares with others has to fit what it holds from now on. */
export function settleWithSync(before: StoredTexts, after: StoredTexts): void {
  if (!isSamePlace(parseMap(before[cloudSyncKey]), parseMap(after[cloudSyncKey]))) forgetSharedFile(observedStore)
  const [notes, restoredNotes] = [before, after].map(texts => parseMap(texts[dailyNotesKey]) as DailyNotes)
  noteEdits(observedStore, notes ?? {}, restoredNotes ?? {})
}
