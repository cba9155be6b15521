import { importBridgeKey } from '../src/obsidian/bridge/bridgeKey'
import {
  bridgeApp,
  bridgeRowGeneration,
  bridgeRowIds,
  openBridgeRow,
  plainBridgeRow,
  readPlainBridgeRow,
  sealBridgeRow,
} from '../src/obsidian/bridge/bridgeRows'
import type { VaultClient } from '../src/syncServer/client/vaultClient'
import type { CopyMemory } from './copyMemory'
import type { Pairing, Settings } from './settings'

// What stands on the server between planner and vault, as this copy knows it.

export interface Row {
  seq: number
  envelope: string
}

/** Observations are read once. Of the other kinds, rows may be needed as long as they live. */
const isKept = (id: string) =>
  id === bridgeRowIds.pairing ||
  id === bridgeRowIds.config ||
  id === bridgeRowIds.applier ||
  id.startsWith(bridgeRowIds.intent) ||
  id.startsWith(bridgeRowIds.calendar)

export type BridgeRows = Awaited<ReturnType<typeof openRows>>

export async function openRows(client: VaultClient, pairing: Pairing, keyTexts: Settings['keys'], memory: CopyMemory) {
  const { accountId, generation } = pairing
  const keys = new Map<unknown, CryptoKey>()
  for (const [name, text] of Object.entries(keyTexts)) keys.set(name, await importBridgeKey(text))
  const key = keys.get(generation)
  if (!key) throw new Error('the pairing has no key')
  const rows = new Map<string, Row>()
  let isComplete = false

  const remember = (id: string, row: Row | null) => {
    if (row) rows.set(id, row)
    else rows.delete(id)
    memory.rows = [...rows.keys()]
  }

  /** After a start: what was listed before then. */
  async function fetchKnown() {
    for (const id of [...memory.rows]) {
      const row = await client.getRow(bridgeApp, id, accountId)
      if (row && !row.deleted) rows.set(id, row)
    }
    memory.rows = [...rows.keys()]
    isComplete = true
  }

  return {
    key,
    /** Takes in what has changed on the server. Hands on each observation, or null for a deleted row. */
    async refresh(onObservation: (id: string, record: Record<string, unknown>) => Promise<void>) {
      if (!isComplete) await fetchKnown()
      for (let hasMore = true; hasMore; ) {
        const page = await client.list(bridgeApp, { accountId, since: memory.since })
        for (const { entityId: id, seq, envelope, deleted } of page.rows) {
          if (isKept(id)) remember(id, deleted ? null : { seq, envelope })
          else if (id.startsWith(bridgeRowIds.observation) && !deleted) {
            const record = await openBridgeRow(key, envelope)
            if (record) await onObservation(id, record)
          }
          memory.since = Math.max(memory.since, seq)
        }
        hasMore = page.hasMore && page.rows.length > 0
      }
    },
    get: (id: string) => rows.get(id) ?? null,
    plain: (id: string) => readPlainBridgeRow(rows.get(id)?.envelope ?? ''),
    /** Null for what no key of this vault opens. */
    async open(id: string) {
      const envelope = rows.get(id)?.envelope ?? ''
      return openBridgeRow(keys.get(bridgeRowGeneration(envelope)) ?? key, envelope)
    },
    /** In the order in which they came. */
    idsOf: (prefix: string) =>
      [...rows]
        .filter(([id]) => id.startsWith(prefix))
        .sort(([, one], [, other]) => one.seq - other.seq)
        .map(([id]) => id),
    seal: async (entityId: string, record: object) => ({
      entityId,
      envelope: await sealBridgeRow(key, record, generation),
      createdAt: Date.now(),
    }),
    send: (written: { entityId: string; envelope: string; createdAt: number }[]) =>
      client.batch(bridgeApp, { accountId, rows: written }),
    /** Answers whether it was written: one that may only be added gives way to a living row. */
    async sendPlain(entityId: string, record: object, insertOnly = false) {
      const envelope = plainBridgeRow(record)
      const row = { entityId, envelope, createdAt: Date.now(), ...(insertOnly && { insertOnly: true as const }) }
      const { maxSeq } = await client.batch(bridgeApp, { accountId, rows: [row] })
      if (maxSeq !== undefined && isKept(entityId)) remember(entityId, { seq: maxSeq, envelope })
      return maxSeq !== undefined
    },
    /** As it is now. */
    async fetch(id: string) {
      const row = await client.getRow(bridgeApp, id, accountId)
      remember(id, row && !row.deleted ? row : null)
    },
    async remove(id: string) {
      await client.deleteRow(bridgeApp, id, accountId)
      remember(id, null)
    },
  }
}
