/*
 * Turns a stored row into one the sync may take: the payload passes validation before it is
 * hashed, and an account without a row is an error.
 */
import { payloadHash } from './accountPayload'
import type { SnapshotRow, SnapshotRows } from './hostedClient'
import { type SyncedPayload, validateSyncedPayload } from './syncedKeys'

/** An account's row, found fit to be taken. */
export interface AccountRow {
  payload: SyncedPayload
  updated_at: string
  hash: string
}

export async function checkRow(row: SnapshotRow): Promise<AccountRow> {
  const payload = validateSyncedPayload(row.payload)
  // The hash covers the validated payload, not the raw one in the row.
  return { payload, updated_at: row.updated_at, hash: await payloadHash(payload) }
}

export async function readRow(rows: SnapshotRows, userId: string): Promise<AccountRow> {
  const row = await rows.read(userId)
  if (!row) throw new Error('The account has no data')
  return checkRow(row)
}
