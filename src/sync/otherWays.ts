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

const hasServer = (store: TextStore) => store.read(serverKey) !== null && isOn(store, serverKey)

const hasFile = (store: TextStore, way?: string) =>
  Object.entries(switches).some(([place, key]) => place !== way && hasMet(store, place) && isOn(store, key))

/** An account, too, holds nothing of this device while its user is asked. */
const hasJoinedAccount = (store: TextStore) =>
  store.read(accountKey) !== null && !store.read(accountStateKey)?.includes('"baseVersion":"unresolved"')

/** Whether this device's plans reach others, by anything else than `way`: the place of a file, or "server". */
export const hasOtherWay = (store: TextStore, way: string): boolean =>
  hasJoinedAccount(store) || (way !== 'server' && hasServer(store)) || hasFile(store, way)

/**
 * "shared": others have the plans of this device, and hear of changes. "off": they hear of none, but have deleted plans here before
 * the sync was switched off. "alone": neither.
 */
export type Sharing = 'shared' | 'off' | 'alone'

export function sharingOf(store: TextStore): Sharing {
  // Merges count a server from the first round on. Whoever restores a backup or goes back while that runs, or after it broke
  // off, shares nothing there yet.
  const hasReadServer = hasServer(store) && store.read(serverReachKey) !== null
  if (hasJoinedAccount(store) || hasReadServer || hasFile(store)) return 'shared'
  // No other trace is left of those deletions.
  return store.read(takenTodayKey) === null ? 'alone' : 'off'
}
