import { breathe } from '../../platform/pageTime'
import type { TextStore } from '../../platform/textStore'
import { hasLostRows, type KnownRows, type VaultRow, withKnownRows } from '../../syncServer'
import {
  type ApplierLease,
  type BridgeIntent,
  bridgeApp,
  bridgeRowGeneration,
  bridgeRowIds,
  isPulse,
  type Observation,
  observationRowId,
  observationSubject,
  openBridgeRow,
  pairingMetaOf,
  readPlainBridgeRow,
} from '../../vaultText/rows/bridgeRows'
import { readSent, settleSent } from '../waitingList'
import type { BridgeClient, BridgeLine } from './bridgeLine'
import { sentIds } from './delivery'
import { copiesKey, keepPairing, observationMarkKey, readStoredJson, standingKey, writeStoredJson } from './pairingMeta'
import type { Tick } from './sidebarActions'

// One reading of the rows for everything: notes, ticks, copies of the vault, and edits that wait for it.

interface Standing<Record> {
  seq: number
  record: Record
}

const intentIdOf = (entityId: string) => entityId.slice(bridgeRowIds.intent.length)

/** Later copies take the place of earlier ones; what is no copy any more goes. */
function takeCopies(store: TextStore, rows: VaultRow[]): void {
  const news = rows.filter(({ entityId }) => entityId.startsWith(bridgeRowIds.copy))
  if (news.length === 0) return
  const copies = readStoredJson(store, copiesKey)
  for (const { entityId, envelope, deleted } of news) {
    const id = entityId.slice(bridgeRowIds.copy.length)
    const record = deleted ? null : readPlainBridgeRow(envelope)
    if (record?.kind === 'copy') copies[id] = record
    else delete copies[id]
  }
  writeStoredJson(store, copiesKey, copies)
}

export type Stream = ReturnType<typeof createStream>

export function createStream(store: TextStore) {
  let generation = ''
  let since = 0
  /** Until the first notes of a pairing are taken in. */
  let isFirst = false
  let applier: ApplierLease | null = null
  /** By row. They stand until a copy of the vault holds them. */
  const intents = new Map<string, Standing<BridgeIntent>>()
  /** By row. They stand until a planner has taken them in. */
  const ticks = new Map<string, Standing<Tick>>()
  /** By row, until what they tell is stored. */
  const observations = new Map<string, Standing<Observation>>()
  /** The latest rows. A server that lacks them was given an older copy of its data. */
  let known: KnownRows = []
  /** Rows that it has yet to list, living or deleted, or it has lost them, too. */
  const expected = new Set<string>()
  /** What has become of edits since the last reading. */
  const fates = new Map<string, 'taken' | 'lost'>()
  let hasLoss = false
  /** The rows whose ids are stored. */
  let kept = ''

  function begin(line: BridgeLine): void {
    generation = line.meta.generation
    const standing = Object.keys(readStoredJson(store, standingKey))
    kept = standing.join()
    const sent = [...sentIds(store), ...readSent(store).map(({ intentId }) => intentId)]
    for (const id of [...standing, ...intents.keys(), ...sent.map(id => bridgeRowIds.intent + id)]) expected.add(id)
    since = Number(store.read(observationMarkKey)) || 0
    isFirst = since === 0
    applier = null
    for (const rows of [intents, ticks, observations]) rows.clear()
  }

  async function takeStanding(line: BridgeLine, { entityId, envelope, deleted, seq }: VaultRow): Promise<void> {
    intents.delete(entityId)
    ticks.delete(entityId)
    if (deleted) fates.set(intentIdOf(entityId), 'taken')
    if (deleted) return
    const key = await line.keyOf(bridgeRowGeneration(envelope))
    const record = key && (await openBridgeRow(key, envelope))
    // Whoever keeps the rows could put an old one under another name.
    if (record?.intentId && bridgeRowIds.intent + record.intentId === entityId)
      intents.set(entityId, { seq, record: record as unknown as BridgeIntent })
    if (record?.kind === 'action' && record.actionId && bridgeRowIds.action + record.actionId === entityId)
      ticks.set(entityId, { seq, record: record as unknown as Tick })
  }

  async function observationIn(line: BridgeLine, { entityId, envelope }: VaultRow): Promise<Observation | null> {
    const record = (await openBridgeRow(line.key, envelope)) as Observation | null
    if (record?.kind !== 'observation' || typeof record.path !== 'string') return null
    return (await observationRowId(line.key, observationSubject(record))) === entityId ? record : null
  }

  async function settleEdits({ client, accountId }: BridgeLine): Promise<void> {
    for (const entityId of expected) {
      const row = await client.getRow(bridgeApp, entityId, accountId)
      hasLoss ||= row === null
      if (!row) intents.delete(entityId)
      // A deleted row leaves a mark for good.
      if (!row || row.deleted) fates.set(intentIdOf(entityId), row ? 'taken' : 'lost')
    }
    expected.clear()
    if (fates.size > 0) settleSent(store, fates)
    fates.clear()
  }

  return {
    /** What was told is needed once more: the texts that were made of it are gone. */
    startOver(): void {
      generation = ''
      store.remove(observationMarkKey)
    },
    /** False when the vault has another pairing meanwhile, or none any more. */
    async read(line: BridgeLine, now: number): Promise<boolean> {
      if (line.meta.generation !== generation) begin(line)
      const reach = since
      const listed = new Map<string, number>()
      for (let hasMore = true; hasMore; ) {
        const page = await line.client.list(bridgeApp, { accountId: line.accountId, since })
        takeCopies(store, page.rows)
        for (const row of page.rows) {
          const { entityId, envelope, deleted } = row
          if (!isPulse(entityId)) listed.set(entityId, row.seq)
          if (entityId === bridgeRowIds.pairing) {
            const meta = deleted ? null : pairingMetaOf(readPlainBridgeRow(envelope))
            keepPairing(store, { meta, fetchedAt: now, owner: line.owner })
            if (meta?.generation !== generation) return false
          } else if (entityId === bridgeRowIds.applier) {
            applier = deleted ? null : (readPlainBridgeRow(envelope) as ApplierLease | null)
          } else if (entityId.startsWith(bridgeRowIds.observation) && !deleted) {
            const record = await observationIn(line, row)
            if (record) observations.set(entityId, { seq: row.seq, record })
          } else if (entityId.startsWith(bridgeRowIds.intent) || entityId.startsWith(bridgeRowIds.action)) {
            await takeStanding(line, row)
          }
          await breathe()
        }
        since = Math.max(since, ...page.rows.map(({ seq }) => seq))
        hasMore = page.hasMore && page.rows.length > 0
      }
      if (listed.size > 0 || (since > reach && intents.size > 0)) {
        if (await hasLostRows(known, { since: reach, listed }, line, bridgeApp)) {
          known = []
          hasLoss = true
          begin(line)
          return this.read(line, now)
        }
        known = withKnownRows(known, listed)
      }
      // Of a reading that broke off, nothing is known: by the next one, the server may have lost what was listed.
      for (const id of listed.keys()) expected.delete(id)
      await settleEdits(line)
      return true
    },
    /** The next reading has to list it. */
    expect: (entityId: string) => expected.add(entityId),
    /** Whether the server has lost something since this was last asked. */
    takeLoss(): boolean {
      const had = hasLoss
      hasLoss = false
      return had
    },
    /** What notes hold, where that has changed: the first so many. */
    observations(count: number) {
      const records = [...observations.values()].map(({ record }) => record)
      return { observations: records.slice(0, count), later: records.slice(count), isFirst }
    },
    /** Once those are stored. The next start reads again what still stands. */
    settle(count: number): void {
      if (observations.size > 0) isFirst = false
      for (const id of [...observations.keys()].slice(0, count)) observations.delete(id)
      const standing = [...intents.values(), ...ticks.values(), ...observations.values()].map(({ seq }) => seq - 1)
      const mark = Math.min(since, ...standing)
      if (mark > (Number(store.read(observationMarkKey)) || 0)) writeStoredJson(store, observationMarkKey, mark)
      const ids = [...intents.keys()].join()
      if (ids === kept) return
      writeStoredJson(store, standingKey, Object.fromEntries([...intents].map(([id, { seq }]) => [id, seq])))
      kept = ids
    },
    /** Edits on their way into the vault, of any planner, the oldest first. */
    intents: (): BridgeIntent[] =>
      [...intents.values()].sort((one, other) => one.seq - other.seq).map(({ record }) => record),
    /** What this planner has sent counts at once. */
    addSent(sent: BridgeIntent[], seq: number): void {
      for (const record of sent) {
        intents.set(bridgeRowIds.intent + record.intentId, { seq, record })
        expected.add(bridgeRowIds.intent + record.intentId)
      }
    },
    ticks: (): Tick[] => [...ticks.values()].map(({ record }) => record),
    async remove({ client, accountId }: BridgeClient, entityId: string): Promise<void> {
      await client.deleteRow(bridgeApp, entityId, accountId)
      intents.delete(entityId)
      ticks.delete(entityId)
    },
    /** Whether some copy of the vault applies edits right now. */
    isApplying: (now: number) => applier !== null && Date.parse(applier.until) > now,
  }
}
