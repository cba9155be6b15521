import { observedStore } from '../platform/localStore'
import { forgetHeld, leaveSharedFile, noteEdits, typedKeys, wordsOf } from '../sync'
import type { StoredTexts } from './backupMembers'
import { parseMap, parseStored } from './parseStored'
import { isSamePlace } from './restoredSenders'

const cloudSyncKey = 'dar-adarave-cloud-sync-config'

/** Of records, the words alone: a backup brings all others as they were. */
function typedIn(texts: StoredTexts) {
  const typed = Object.entries(typedKeys).map(([key, stored]) => {
    const value = parseStored(texts[stored])
    return [key, Array.isArray(value) ? value.map(record => ({ id: record?.id, ...wordsOf(record ?? {}) })) : value]
  })
  return Object.fromEntries(typed)
}

/** What the device knows of the file that it shares with others has to fit what it holds from now on. */
export function settleWithSync(before: StoredTexts, after: StoredTexts): void {
  if (!isSamePlace(parseMap(before[cloudSyncKey]), parseMap(after[cloudSyncKey]))) leaveSharedFile(observedStore)
  noteEdits(observedStore, typedIn(before), typedIn(after))
  forgetHeld(observedStore)
}
