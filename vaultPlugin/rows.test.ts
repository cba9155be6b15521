import { expect, it } from 'vitest'
import type { VaultClient, VaultRow } from '../src/syncServer/client/vaultClient'
import type { CopyMemory } from './copyMemory'
import { openRows } from './rows'
import type { Pairing } from './settings'

it('misses no row of its own that a later page lists', async () => {
  const written: VaultRow[] = []
  const asked: number[] = []
  const client = {
    async batch(_: string, { rows }: { rows: { entityId: string; envelope: string }[] }) {
      for (const row of rows) written.push({ ...row, seq: written.length + 1, deleted: false } as VaultRow)
      return { maxSeq: written.length }
    },
    async list(_: string, { since }: { since: number }) {
      asked.push(since)
      return { rows: written.slice(since, since + 2), hasMore: written.length > since + 2 }
    },
    getRow: async (_: string, id: string) => written.find(({ entityId }) => entityId === id) ?? null,
  } as unknown as VaultClient
  const memory = { since: 0, rows: [], known: [], told: {}, notes: {} } as unknown as CopyMemory
  const rows = await openRows(client, { generation: 'g' } as Pairing, { g: btoa('k'.repeat(32)) }, memory)
  await rows.send(['a', 'b', 'c'].map(entityId => ({ entityId, envelope: '', createdAt: 0 })))
  await rows.refresh(async () => {})
  expect(asked).toEqual([0, 2])
})
