import { accountErrorText } from './accountErrors'
import { isLongText, payloadHash, samePayload, takeRow, toUpload } from './accountPayload'
import { type AccountRow, readRow } from './accountRow'
import type { AgreedState } from './agreedState'
import { settleWithRow } from './hydration'
import type { LocalData } from './localData'
import { type SyncedPayload, validateSyncedPayload } from './syncedKeys'
import type { SyncParts } from './syncParts'
import { readSetAside, rememberUpload, stateOf, unresolved, writeSyncState } from './syncState'

/** Data that no account could take, here or on another device: sending it again would not help. */
export class UnsendableData extends Error {}

export function createUpload(
  parts: SyncParts,
  local: LocalData,
  agreed: AgreedState,
  mayWork: (userId: string) => boolean,
) {
  const { store } = parts
  const { rows } = agreed

  /**
   * Brings this device's unsynced work into the account's row. Whatever it leaves unfinished stays dirty, and is tried
   * again. It answers a row that the user has to decide about. Once the window may not work for the account any more, it
   * changes nothing.
   */
  async function upload(userId: string): Promise<AccountRow | null> {
    const { baseVersion, sentHashes, restoredHash } = stateOf(store, userId)
    const setAside = readSetAside(store)
    const setAsideHash = setAside && (await payloadHash(setAside))
    const lacksRowTexts = setAsideHash !== restoredHash && setAside !== undefined
    if (baseVersion === unresolved || sentHashes?.length || lacksRowTexts) {
      const row = await readRow(rows, userId)
      if (!mayWork(userId)) return null
      if (!(await settle(userId, row))) return row
      if (!mayWork(userId)) return null
      if (lacksRowTexts) await restoreTexts(userId, row, setAside, setAsideHash)
    }

    const payload = toUpload(local.snapshot())
    const { dirty, baseVersion: base } = stateOf(store, userId)
    if (!dirty) return null
    await check(payload)
    const hash = await payloadHash(payload, parts.pause)
    if (!mayWork(userId)) return null
    rememberUpload(store, userId, hash)
    const version = await rows.update(userId, payload, base)
    if (version === null) {
      const row = await readRow(rows, userId)
      if (!mayWork(userId)) return null
      return (await settle(userId, row)) ? upload(userId) : row
    }
    if (mayWork(userId)) {
      const changed = !samePayload(toUpload(local.snapshot()), payload)
      writeSyncState(store, { ...stateOf(store, userId), baseVersion: version, dirty: changed, sentHashes: undefined })
    }
    return null
  }

  /** Text by text: an upload follows an edit, and the user may well be typing the next one. */
  async function check(payload: SyncedPayload): Promise<void> {
    for (const [key, text] of Object.entries(payload)) {
      try {
        validateSyncedPayload({ [key]: text })
      } catch (error) {
        throw new UnsendableData(accountErrorText(error))
      }
      if (isLongText(text)) await parts.pause()
    }
  }

  /** Brings together a row and the unsynced work here. False when the user has to decide. */
  async function settle(userId: string, row: AccountRow): Promise<boolean> {
    const settled = settleWithRow(stateOf(store, userId), local.snapshot(), row, local.today())
    if (settled) {
      writeSyncState(store, settled)
      return true
    }
    const [base, { joinChanges }] = await Promise.all([agreed.find(userId), import('./joinChanges')])
    if (!mayWork(userId)) return true
    const own = local.snapshot()
    const joined = base && joinChanges(base, toUpload(own), row.payload, local.today())
    if (!joined) return false
    const dirty = !samePayload(joined, row.payload)
    const state = { ...stateOf(store, userId), baseVersion: row.updated_at, dirty, sentHashes: undefined }
    local.takeIn(takeRow(joined, own, local.today()), state)
    return true
  }

  /** The planner began anew where it could not read a text. What the account has there comes back first. */
  async function restoreTexts(
    userId: string,
    row: AccountRow,
    setAside: SyncedPayload,
    restoredHash?: string,
  ): Promise<void> {
    const merge = await local.fetchMerge()
    if (!mayWork(userId)) return
    const lost = Object.fromEntries(Object.entries(row.payload).filter(([key]) => Object.hasOwn(setAside, key)))
    local.takeIn(merge(local.snapshot(), lost), { ...stateOf(store, userId), restoredHash })
  }

  return { upload, settle }
}
