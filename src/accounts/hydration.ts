import { hasContent, samePayload, takeRow, toUpload } from './accountPayload'
import type { AccountRow } from './accountRow'
import { type SyncedPayload, validateSyncedPayload } from './syncedKeys'
import { type HushSyncState, unresolved } from './syncState'

// What a device and its account's row make of each other: pure decisions over what both hold.

/**
 * The state of a device with unsynced work after it has seen the row: based on it, when nobody else has changed the
 * row. Null when somebody has: that is for the user to decide.
 */
export function settleWithRow(
  state: HushSyncState,
  snapshot: SyncedPayload,
  row: AccountRow,
  today: string,
): HushSyncState | null {
  if (row.updated_at === state.baseVersion) return state
  const isOwnUpload = state.sentHashes?.includes(row.hash)
  if (!isOwnUpload && !samePayload(takeRow(row.payload, snapshot, today), snapshot)) return null
  const dirty = !samePayload(toUpload(snapshot), toUpload(row.payload))
  return { ...state, baseVersion: row.updated_at, dirty, sentHashes: undefined }
}

interface Device {
  owner: string | null
  state: Partial<HushSyncState>
  snapshot: SyncedPayload
}

/** The device holds another account's data. */
export const isForeign = (owner: string | null, userId: string) => owner !== null && owner !== userId

/** The first row of an account that has none. Data that no account could take stays here, as unsynced work on it. */
export function firstPayload(owner: string | null, userId: string, snapshot: SyncedPayload): SyncedPayload {
  if (isForeign(owner, userId)) return {}
  try {
    return validateSyncedPayload(toUpload(snapshot))
  } catch {
    return {}
  }
}

interface Hydration {
  state: HushSyncState
  /** What the device is to hold from now on; absent when its own data stays. */
  taken?: SyncedPayload
  /** The device held another account's data: nothing of it may stay. */
  clearsOther?: boolean
  isConflict?: boolean
}

/** What a sign-in does with the device, once the account's row is known. */
export function decideHydration(device: Device, userId: string, row: AccountRow, today: string): Hydration {
  const { mark } = device.state
  const known = device.state.userId === userId ? device.state : { mark }
  const based: HushSyncState = { ...known, userId, baseVersion: row.updated_at, dirty: false, sentHashes: undefined }
  if (isForeign(device.owner, userId)) {
    return { state: based, taken: takeRow(row.payload, {}, today), clearsOther: true }
  }
  const isSynced = device.owner === userId && known.baseVersion !== undefined
  const hasOwnWork = isSynced ? known.dirty : hasContent(device.snapshot)
  if (!hasOwnWork) return { state: based, taken: takeRow(row.payload, device.snapshot, today) }

  const state: HushSyncState = { baseVersion: unresolved, ...known, userId, dirty: true }
  const settled = settleWithRow(state, device.snapshot, row, today)
  if (settled) return { state: settled }
  // The account was opened elsewhere and never used: there is nothing to ask.
  if (!isSynced && !hasContent(row.payload)) return { state: { ...based, dirty: true } }
  return { state, isConflict: true }
}
