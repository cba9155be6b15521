import { samePayload, toUpload } from './accountPayload'
import { type AccountRow, readRow } from './accountRow'
import type { AgreedState } from './agreedState'
import type { SnapshotRows } from './hostedClient'
import type { LocalData } from './localData'
import { validateSyncedPayload } from './syncedKeys'

/** Whose plans count where two devices disagree. */
export type ConflictChoice = 'cloud' | 'merge'

/**
 * Returns the function that carries out what the user has decided about a row. It answers the row to decide about next:
 * the present one, when another device has changed it meanwhile.
 */
export function createConflictResolution(
  rows: SnapshotRows,
  agreed: Pick<AgreedState, 'find'>,
  { snapshot, fetchMerge, replaceKeepingCopy }: LocalData,
  mayWork: (userId: string) => boolean,
) {
  return async function resolve(userId: string, row: AccountRow, choice: ConflictChoice): Promise<AccountRow | null> {
    if (choice === 'cloud') {
      replaceKeepingCopy(userId, row.updated_at, () => ({ payload: row.payload, dirty: false }), true)
      return null
    }
    const [base, merge] = await Promise.all([agreed.find(userId), fetchMerge()])
    const sent = toUpload(snapshot())
    const merged = validateSyncedPayload(toUpload(merge(sent, row.payload, base)))
    const version = await rows.update(userId, merged, row.updated_at)
    if (version === null) return readRow(rows, userId)
    if (!mayWork(userId)) return null
    replaceKeepingCopy(userId, version, own => {
      const isUnchanged = samePayload(toUpload(own), sent)
      return { payload: isUnchanged ? merged : merge(toUpload(own), merged, sent), dirty: !isUnchanged }
    })
    return null
  }
}
