import type { VaultClient, VaultRow } from '../src/syncServer/client/vaultClient'
import { hasLostRows, withKnownRows } from '../src/syncServer/engine/knownRows'
import { importBridgeKey } from '../src/vaultText/rows/bridgeKey'
import {
  bridgeApp,
  bridgeRowGeneration,
  bridgeRowIds,
  isPulse,
  openBridgeRow,
  plainBridgeRow,
  readPlainBridgeRow,
  sealBridgeRow,
} from '../src/vaultText/rows/bridgeRows'
import { type CopyMemory, type Row, withoutTold } from './copyMemory'
import type { Pairing, Settings } from './settings'

// What stands on the server between planner and vault, as this copy knows it.

/** Observations are read once. Of the other kinds, rows may be needed as long as they live. */
const isKept = (id: string) =>
  id === bridgeRowIds.pairing ||
  id === bridgeRowIds.config ||
  id === bridgeRowIds.applier ||
  id.startsWith(bridgeRowIds.intent) ||
  id.startsWith(bridgeRowIds.calendar)

const numbersOf = (page: VaultRow[]) =>
  new Map(page.flatMap(({ entityId, seq }) => (isPulse(entityId) ? [] : [[entityId, seq] as const])))
/** So often, the server is asked for the latest of what it has to know, also while nothing else is new. */
const lookMs = 10 * 60_000

type OnObservation = (id: string, record: Record<string, unknown>, isFormer: boolean) => Promise<void>

export type BridgeRows = Awaited<ReturnType<typeof openRows>>

export async function openRows(client: VaultClient, pairing: Pairing, keyTexts: Settings['keys'], memory: CopyMemory) {
  const { accountId, generation } = pairing
  const keys = new Map<unknown, CryptoKey>()
  for (const [name, text] of Object.entries(keyTexts)) keys.set(name, await importBridgeKey(text))
  const key = keys.get(generation)
  if (!key) throw new Error('the pairing has no key')
  const rows = new Map<string, Row>()
  let isComplete = false
  let lookedAt = Number.NEGATIVE_INFINITY

  const remember = (id: string, row: Row | null) => {
    if (row) rows.set(id, row)
    else rows.delete(id)
    memory.rows = [...rows.keys()]
    if (id !== bridgeRowIds.pairing && id !== bridgeRowIds.config) return
    if (row) memory.told[id] = row
    else delete memory.told[id]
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

  const take = async (
    { entityId: id, seq, envelope, deleted }: VaultRow,
    onObservation: OnObservation,
    isFormer = false,
  ) => {
    if (isKept(id)) remember(id, deleted ? null : { seq, envelope })
    else if (id.startsWith(bridgeRowIds.observation) && !deleted) {
      const record = await openBridgeRow(key, envelope)
      if (record) await onObservation(id, record, isFormer)
    }
  }

  /** Until it is listed. */
  const noteWritten = (id: string | undefined, seq: number | undefined) => {
    if (id && seq && !isPulse(id)) memory.known = withKnownRows(memory.known, [[id, seq]])
  }

  async function send(written: { entityId: string; envelope: string; createdAt: number }[]) {
    const { maxSeq } = await client.batch(bridgeApp, { accountId, rows: written })
    noteWritten(written.at(-1)?.entityId, maxSeq)
  }

  async function* pagesAfter(since: number) {
    for (let [reach, hasMore] = [since, true]; hasMore; ) {
      const page = await client.list(bridgeApp, { accountId, since: reach })
      yield page
      reach = Math.max(reach, ...page.rows.map(({ seq }) => seq))
      hasMore = page.hasMore && page.rows.length > 0
    }
  }

  /**
   * The server has an older copy of its data. It gets back what it had last, and forgets again what was deleted: an edit that
   * the vault has taken long ago would come over newer text. `lostFrom`: later numbers were given out since.
   */
  async function mend(lostFrom: number, onObservation: OnObservation) {
    const lost = new Map([...rows, ...Object.entries(memory.told)])
    lost.delete(bridgeRowIds.applier)
    memory.notes = withoutTold(memory.notes)
    memory.known = []
    for await (const { rows: page } of pagesAfter(0)) {
      for (const row of page) {
        const { entityId: id, seq, deleted } = row
        const isFormer = seq <= lostFrom
        const last = lost.get(id)
        if (!isFormer || !isKept(id) || id === bridgeRowIds.applier) await take(row, onObservation, isFormer)
        else if (!last && !deleted) await client.deleteRow(bridgeApp, id, accountId)
        if (last && seq >= last.seq) lost.delete(id)
      }
      memory.known = withKnownRows(memory.known, numbersOf(page))
    }
    const written = [...lost].map(([entityId, { envelope }]) => ({ entityId, envelope, createdAt: Date.now() }))
    if (written.length > 0) await send(written)
    for (const [id, row] of lost) remember(id, row)
    delete memory.lostFrom
  }

  return {
    key,
    /** Takes in what has changed on the server. */
    async refresh(onObservation: OnObservation) {
      if (!isComplete) await fetchKnown()
      for await (const { rows: page, hasMore } of pagesAfter(memory.since)) {
        for (const row of page) await take(row, onObservation)
        const { since, known } = memory
        const listed = numbersOf(page)
        if (listed.size > 0 || Date.now() - lookedAt > lookMs) {
          // What was written here since may stand on a later page.
          const due = hasMore ? known.filter(([, seq]) => seq <= since) : known
          if (await hasLostRows(due, { since, listed }, { client, accountId }, bridgeApp)) memory.lostFrom ??= since
          lookedAt = Date.now()
        }
        memory.known = withKnownRows(known, listed)
        memory.since = Math.max(since, ...page.map(({ seq }) => seq))
      }
      if (memory.lostFrom !== undefined) await mend(memory.lostFrom, onObservation)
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
    send,
    /** Answers whether it was written: one that may only be added gives way to a living row. */
    async sendPlain(entityId: string, record: object, insertOnly = false) {
      const envelope = plainBridgeRow(record)
      const row = { entityId, envelope, createdAt: Date.now(), ...(insertOnly && { insertOnly: true as const }) }
      const { maxSeq } = await client.batch(bridgeApp, { accountId, rows: [row] })
      noteWritten(entityId, maxSeq)
      if (maxSeq !== undefined && isKept(entityId)) remember(entityId, { seq: maxSeq, envelope })
      return maxSeq !== undefined
    },
    /** As it is now. */
    async fetch(id: string) {
      const row = await client.getRow(bridgeApp, id, accountId)
      remember(id, row && !row.deleted ? row : null)
    },
    async remove(id: string) {
      noteWritten(id, (await client.deleteRow(bridgeApp, id, accountId))?.seq)
      remember(id, null)
    },
  }
}
