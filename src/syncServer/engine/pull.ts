import { breathe } from '../../platform/pageTime'
import type { SyncData } from '../../sync/merge/syncData'
import { plannerApp, type VaultClient, type VaultRow } from '../client/vaultClient'
import { isRateLimitError } from '../guards'
import { isReservedEntityId } from '../keys/reservedIds'
import type { PulledRow } from '../rows'
import type { SealedRows } from './sealedRows'
import type { UnreadableRow } from './syncState'

export interface VaultServer {
  client: VaultClient
  accountId: string
}

/** What other devices have written since a number of the sequence, opened and not yet applied. */
export interface Pulled {
  since: number
  /** Up to this number nothing is missing. */
  reach: number
  /** All that was listed, also what was no news, with its number. */
  listed: Map<string, number>
  rows: Map<string, PulledRow>
  unreadable: Map<string, UnreadableRow>
}

/** Begins with the row that was listed last: a server that was given an old copy of its data lacks it. */
export const nothingPulled = (since: number): Pulled => ({
  since,
  reach: Math.max(0, since - 1),
  listed: new Map(),
  rows: new Map(),
  unreadable: new Map(),
})

interface Source {
  server: VaultServer
  sealed: SealedRows
  /** The planner that the rows are for. */
  data: SyncData
}

async function openRows(rows: VaultRow[], { sealed, data }: Source, pulled: Pulled): Promise<void> {
  const opened = await Promise.all(rows.map(row => sealed.open(row, data)))
  rows.forEach(({ entityId, seq }, index) => {
    const row = opened[index]
    if (row) pulled.rows.set(entityId, row)
    else pulled.unreadable.set(entityId, { entityId, seq })
    ;(row ? pulled.unreadable : pulled.rows).delete(entityId)
  })
}

/** Adds to `pulled`, page by page: what a line that breaks has brought stays there. */
export async function pullRows(source: Source, isNews: (row: VaultRow) => boolean, pulled: Pulled): Promise<void> {
  const { client, accountId } = source.server
  for (let hasMore = true; hasMore; ) {
    const page = await client.list(plannerApp, { accountId, since: pulled.reach })
    const news = page.rows.filter(row => row.seq > pulled.since && !isReservedEntityId(row.entityId) && isNews(row))
    await openRows(news, source, pulled)
    const { reach } = pulled
    for (const { entityId, seq } of page.rows) {
      pulled.listed.set(entityId, seq)
      pulled.reach = Math.max(pulled.reach, seq)
    }
    // Rows without a number would be listed for ever.
    hasMore = page.hasMore && pulled.reach > reach
    if (hasMore) await breathe()
  }
}

interface Fetched {
  /** The server was asked in vain. */
  failed: string[]
  isRateLimited: boolean
}

/** Adds single rows to `pulled`. */
export async function fetchRows(source: Source, ids: string[], pulled: Pulled): Promise<Fetched> {
  const { client, accountId } = source.server
  const failed: string[] = []
  for (const [index, entityId] of ids.entries()) {
    if (pulled.rows.has(entityId)) continue
    try {
      const row = await client.getRow(plannerApp, entityId, accountId)
      if (row) await openRows([row], source, pulled)
    } catch (error) {
      if (isRateLimitError(error)) return { failed: [...failed, ...ids.slice(index)], isRateLimited: true }
      failed.push(entityId)
    }
  }
  return { failed, isRateLimited: false }
}
