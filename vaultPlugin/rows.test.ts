// @vitest-environment node
import type { App } from 'obsidian'
import { expect, it } from 'vitest'
import { toBase64 } from '../src/lib/base64'
import { createVaultClient, type VaultClient, type VaultRow } from '../src/syncServer/client/vaultClient'
import { bridgeRowIds } from '../src/vaultText/rows/bridgeRows'
import { type CopyMemory, loadMemory } from './copyMemory'
import { openRows } from './rows'
import type { Pairing } from './settings'
import { rowServer } from './simulation/rowServer.fixture'

it('gives a server its pairing back each time it has lost it, also when something else was written since', async () => {
  const server = rowServer()
  // Answers in the shape that askServer gives the client: a status, and a body parsed only when
  // json is called.
  const ask = (address: string, { method = 'GET', body }: { method?: string; body?: string } = {}) => {
    const { text, ...answer } = server.answer(method, address, body)
    return { ...answer, json: async () => JSON.parse(text) }
  }
  const vaultUrl = 'http://server'
  const client = createVaultClient({ vaultUrl, vaultToken: 'token', fetchImpl: async (...asked) => ask(...asked) })
  const pairing = { accountId: 'me', generation: 'one' } as Pairing
  const keys = { one: toBase64(new Uint8Array(32)) }
  // One memory for every open, so what a former openRows noted in told, known and since is there
  // for the next, as after a restart.
  const memory = loadMemory({ loadLocalStorage: () => null } as unknown as App)
  const open = () => openRows(client, pairing, keys, memory)
  const refreshed = async (rows: Awaited<ReturnType<typeof open>>) => {
    await rows.refresh(async () => {})
    // Asks past the client and its memory, so 200 means that the row stands on the server itself.
    return ask(`${vaultUrl}/${encodeURIComponent(bridgeRowIds.pairing)}`).status
  }
  const rows = await open()
  await rows.sendPlain(bridgeRowIds.pairing, pairing)
  await refreshed(rows)

  server.restore()
  // Fresh rows have not looked yet (lookedAt is minus infinity), so their first refresh checks for
  // losses even if the page lists nothing.
  expect(await refreshed(await open())).toBe(200)
  server.restore()
  const reopened = await open()
  expect(await refreshed(reopened)).toBe(200)
  await refreshed(reopened)
  server.restore()
  // These rows looked a moment ago. Within lookMs, only a page that lists something makes them
  // look again, and the observation can be that something.
  await reopened.send([await reopened.seal(bridgeRowIds.observation, {})])
  expect(await refreshed(reopened)).toBe(200)
})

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
      // Row n has seq n, so slicing from since starts right after it. Three rows make two pages: a
      // and b with hasMore, then c.
      return { rows: written.slice(since, since + 2), hasMore: written.length > since + 2 }
    },
    getRow: async (_: string, id: string) => written.find(({ entityId }) => entityId === id) ?? null,
  } as unknown as VaultClient
  const memory = { since: 0, rows: [], known: [], told: {}, notes: {} } as unknown as CopyMemory
  const rows = await openRows(client, { generation: 'g' } as Pairing, { g: btoa('k'.repeat(32)) }, memory)
  await rows.send(['a', 'b', 'c'].map(entityId => ({ entityId, envelope: '', createdAt: 0 })))
  await rows.refresh(async () => {})
  // After send, c is known with seq 3, but the first page ends at 2. As hasMore is set, only known
  // rows up to since, here 0, are due. Were c taken for lost, mend would list from 0 again and
  // more than these two calls would stand here.
  expect(asked).toEqual([0, 2])
})
