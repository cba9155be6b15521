import { toInstant } from '../lib/mergeStamp'
import { observedStore } from '../platform/localStore'
import { forgetHeld, leaveSharedFile, noteEdits, typedKeys, wordsOf } from '../sync'
import { deletedTaskIdsKey } from '../tasks'
import type { StoredTexts } from './backupMembers'
import { parseMap, parseStored } from './parseStored'
import { isSamePlace } from './restoredSenders'
import { copiesById } from './restoredStamps'

const cloudSyncKey = 'dar-adarave-cloud-sync-config'

/** Of records, the words alone: a backup brings all others as they were. */
function typedIn(texts: StoredTexts) {
  const typed = Object.entries(typedKeys).map(([key, stored]) => {
    const value = parseStored(texts[stored])
    return [key, Array.isArray(value) ? value.map(record => ({ id: record?.id, ...wordsOf(record ?? {}) })) : value]
  })
  return Object.fromEntries(typed)
}

/** The last change of the oldest task that has come back, or become an earlier one. */
function oldestBack(before: StoredTexts, after: StoredTexts): string | undefined {
  const own = copiesById(before, deletedTaskIdsKey)
  const dates = [...copiesById(after, deletedTaskIdsKey)].flatMap(([id, copies]) => {
    const known = own.get(id)?.map(({ lastModified }) => lastModified) ?? []
    return copies.flatMap(({ lastModified: at }) => (at && !known.includes(at) ? [String(at)] : []))
  })
  return dates.sort((one, other) => toInstant(one) - toInstant(other))[0]
}

/** What the device knows of the file that it shares with others has to fit what it holds from now on. */
export function settleWithSync(before: StoredTexts, after: StoredTexts): void {
  if (!isSamePlace(parseMap(before[cloudSyncKey]), parseMap(after[cloudSyncKey]))) leaveSharedFile(observedStore)
  noteEdits(observedStore, typedIn(before), typedIn(after))
  const since = oldestBack(before, after)
  if (since) forgetHeld(observedStore, since)
}
