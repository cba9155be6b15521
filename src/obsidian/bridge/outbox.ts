import type { TextStore } from '../../platform/textStore'
import { type BridgeIntent, bridgeApp, sealBridgeRow } from '../../vaultText/rows/bridgeRows'
import { readWaiting, type WaitingRecord, writeWaiting } from '../waitingList'
import type { BridgeLine } from './bridgeLine'
import { intentRowId, noteSent } from './delivery'
import type { Stream } from './stream'

// How edits leave for the vault's plugin.

const batchSize = 50

interface Outbox {
  store: TextStore
  stream: Stream
  line: BridgeLine
  now(): number
}

/** From then on they count as made. */
export async function sendIntents({ store, stream, line, now }: Outbox, intents: BridgeIntent[]): Promise<void> {
  for (let start = 0; start < intents.length; start += batchSize) {
    const batch = intents.slice(start, start + batchSize)
    const rows = await Promise.all(
      batch.map(async intent => ({
        entityId: intentRowId(intent),
        envelope: await sealBridgeRow(line.key, intent, line.meta.generation),
        createdAt: Date.parse(intent.createdAt) || now(),
      })),
    )
    const { maxSeq } = await line.client.batch(bridgeApp, { accountId: line.accountId, rows })
    stream.addSent(batch, maxSeq ?? 0)
    noteSent(store, batch, now())
  }
}

/** When only the answer was lost, a copy of the vault may have taken the edit already: sent again, it would come back. */
async function arrivalOf({ store, line, stream, now }: Outbox, intent: BridgeIntent) {
  const row = await line.client.getRow(bridgeApp, intentRowId(intent), line.accountId)
  if (!row) return null
  if (row.deleted) return 'taken'
  stream.addSent([intent], row.seq)
  noteSent(store, [intent], now())
  return 'sent'
}

/** `present`: the edit as it is now; null when nobody needs it any more, undefined while it has to wait. */
export async function flushBridgeOutbox(
  outbox: Outbox,
  present: (record: WaitingRecord) => object | null | undefined,
): Promise<void> {
  const { store } = outbox
  const change = (ids: string[], next: (record: WaitingRecord) => WaitingRecord[]) =>
    writeWaiting(
      store,
      readWaiting(store).flatMap(record => (ids.includes(record.intentId) ? next(record) : record)),
    )
  // Its server may be given an older copy of its data, while no copy of the vault has the edit yet.
  const keepSent = (ids: string[]) => change(ids, record => [{ ...record, owner: outbox.line.owner, isSent: true }])
  for (;;) {
    const batch: BridgeIntent[] = []
    const over: string[] = []
    const sent: string[] = []
    for (const record of readWaiting(store)) {
      if (batch.length === batchSize) break
      const operation = present(record)
      if (operation === undefined) continue
      const { writtenAt: _, owner: __, ...edit } = { ...record, ...operation }
      const intent = edit as unknown as BridgeIntent
      const arrival = operation === null ? 'taken' : record.writtenAt === 0 ? await arrivalOf(outbox, intent) : null
      if (arrival === null) batch.push(intent)
      else (arrival === 'sent' ? sent : over).push(record.intentId)
    }
    if (over.length > 0) change(over, () => [])
    if (sent.length > 0) keepSent(sent)
    if (batch.length === 0) return
    const ids = batch.map(({ intentId }) => intentId)
    // What is typed from here on is another edit.
    change(ids, record => [{ ...record, writtenAt: 0 }])
    await sendIntents(outbox, batch)
    keepSent(ids)
  }
}
