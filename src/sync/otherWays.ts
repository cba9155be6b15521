import { isMap } from '../lib/isMap'
import type { TextStore } from '../platform/textStore'
import {
  directAccessPlace,
  icloudPlace,
  lastSyncedKey,
  readLastSynced,
  readSharedFile,
  takenTodayKey,
} from './sharedFile'
import { directAccessSwitch, icloudSwitch } from './snapshot/switches'
import { cloudSyncConfigKey } from './webdav/storedConfig'

// What a device has sent by one way may come back by another, and have been taken back meanwhile. So a merge has to know
// whether there is another one.

/** Of features that stand on this one. */
const serverKey = 'tolvane-vault-config'
/** How far this device has read there. */
const serverReachKey = 'tolvane-vault-db-sync-hwm'
const accountKey = 'hush-planner-account-owner'
const accountStateKey = 'hush-planner-sync-state'

/** By place of a file, what says whether it is in use. */
const switches = {
  [lastSyncedKey]: cloudSyncConfigKey,
  [icloudPlace]: icloudSwitch,
  [directAccessPlace]: directAccessSwitch,
}

function isOn(store: TextStore, key: string): boolean {
  try {
    const setting: unknown = JSON.parse(store.read(key) ?? 'true')
    return (isMap(setting) ? setting.enabled : setting) !== false
  } catch {
    return true
  }
}

/** Whether plans have gone into a file or come out of it. While the user is asked what becomes of both, it was only read. */
function hasMet(store: TextStore, place: string): boolean {
  const { heldAt, writes, lastSent } = readSharedFile(store, place)
  // Earlier versions have noted no more of a file on a server.
  const isKnown = place === lastSyncedKey && readLastSynced(store) !== null
  return isKnown || heldAt !== null || writes !== undefined || lastSent !== undefined
}

/**
 * Merges count a server from the first round on. Whoever restores a backup or goes back while that runs, or after it broke
 * off, shares nothing there yet.
 */
const hasServer = (store: TextStore, way?: string) =>
  store.read(serverKey) !== null && isOn(store, serverKey) && (way !== undefined || store.read(serverReachKey) !== null)

/** An account, too, holds nothing of this device while its user is asked. */
const hasJoinedAccount = (store: TextStore) =>
  store.read(accountKey) !== null && !store.read(accountStateKey)?.includes('"baseVersion":"unresolved"')

/** Whether this device's plans reach others, by anything else than `way`: the place of a file, or "server". */
export const hasOtherWay = (store: TextStore, way?: string): boolean =>
  hasJoinedAccount(store) ||
  (way !== 'server' && hasServer(store, way)) ||
  Object.entries(switches).some(([place, key]) => place !== way && hasMet(store, place) && isOn(store, key))

/**
 * Whether there is anybody to tell of deletions and new dates. Others may have deleted plans here before the sync was
 * switched off, which leaves no trace but this one: whoever restores them means to give them back.
 */
export const sharesPlans = (store: TextStore): boolean => hasOtherWay(store) || store.read(takenTodayKey) !== null
