import type { SnapshotRows } from './hostedClient'
import type { SyncView } from './syncParts'

/** The same rows; each reading tells whether the account is in reach. That it refuses what is sent says nothing of it. */
export function watchReach(rows: SnapshotRows, show: (change: Pick<SyncView, 'isOutOfReach'>) => void): SnapshotRows {
  async function noted<Answer>(reading: Promise<Answer>): Promise<Answer> {
    let isOutOfReach = true
    try {
      const answer = await reading
      isOutOfReach = false
      return answer
    } finally {
      show({ isOutOfReach })
    }
  }
  return {
    ...rows,
    version: accountId => noted(rows.version(accountId)),
    read: accountId => noted(rows.read(accountId)),
  }
}
