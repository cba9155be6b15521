/*
 * Plays a second device that handles rows one at a time, so that tests can see whether real rounds
 * suit it. `change` edits `rows` and marks the id as dirty. A cycle sends the dirty rows first and
 * then lists what came after `cursor`.
 */
import { plannerApp, type VaultClient } from '../client/vaultClient'
import type { RowCipher } from './sealedRows'

type Value = { lastModified: string }

interface Parts extends RowCipher {
  client: VaultClient
  accountId: string
}

/**
 * `Date.parse` gives NaN for an absent or unreadable time, and `|| 0` makes that 0, so the
 * comparison in `pull` still works.
 */
const timeOf = (value: Value | undefined) => Date.parse(value?.lastModified ?? '') || 0

/** The plainest client that the server may have: of each row the later copy counts, and it knows nothing of planners. */
export function openPlainClient({ client, accountId, encrypt, decrypt }: Parts) {
  const rows = new Map<string, Value>()
  const dirty = new Set<string>()
  let cursor = 0

  async function push(): Promise<void> {
    for (const entityId of dirty) {
      const value = rows.get(entityId)
      if (value) {
        const envelope = await encrypt({ _kind: entityId.split(':')[0], value }, entityId)
        await client.batch(plannerApp, { accountId, rows: [{ entityId, envelope, createdAt: 0 }] })
      } else await client.deleteRow(plannerApp, entityId, accountId)
      // Comes after the request: one that fails throws before this, and the id stays for the next
      // cycle.
      dirty.delete(entityId)
    }
  }

  async function pull(): Promise<void> {
    const page = await client.list(plannerApp, { accountId, since: cursor })
    for (const { entityId, seq, envelope, deleted } of page.rows) {
      cursor = seq
      if (deleted) rows.delete(entityId)
      else if (!entityId.startsWith('singleton:')) {
        const { value } = (await decrypt(envelope, entityId)) as { value: Value }
        if (timeOf(value) >= timeOf(rows.get(entityId))) rows.set(entityId, value)
      }
    }
  }

  return {
    rows,
    change(entityId: string, value: Value | null): void {
      if (value) rows.set(entityId, value)
      else rows.delete(entityId)
      dirty.add(entityId)
    },
    async runDbSyncCycle(): Promise<void> {
      await push()
      await pull()
    },
  }
}
