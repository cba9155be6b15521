// @vitest-environment node
import { afterEach, beforeEach, expect, it } from 'vitest'
import { toBase64 } from '../../lib/base64'
import { importRootKey, randomBytes } from '../../lib/sealing'
import type { TextStore } from '../../platform/textStore'
import { createVaultClient } from '../../syncServer'
// biome-ignore lint/style/noRestrictedImports: the real server, as for the sync server's own tests.
import { openQuickServer } from '../../syncServer/quickServer.fixture'
import { deriveBridgeKey } from '../../vaultText/rows/bridgeKey'
import {
  bridgeApp,
  bridgeRowIds,
  type Observation,
  observationRowId,
  plainBridgeRow,
  sealBridgeRow,
} from '../../vaultText/rows/bridgeRows'
import { addWaiting, readWaiting, waitingKey } from '../waitingList'
import type { BridgeLine } from './bridgeLine'
import { checkBridgeDelivery, noteSent, readBridgeDeliveryState } from './delivery'
import { flushBridgeOutbox } from './outbox'
import { keepPairing, knownPairing, observationMarkKey } from './pairingMeta'
import { createStream } from './stream'

const minute = 60_000
const now = Date.parse('2026-03-11T09:00:00Z')
const log = (entry: string) =>
  ({ type: 'completion_log_append', date: '2026-03-11', entry, heading: '## Log' }) as const

/**
 * Every test makes its own store. Two streams over one store stand for two pages of the same
 * device: they share what is stored, but nothing held in memory.
 */
function memoryStore(): TextStore & { texts: Map<string, string> } {
  const texts = new Map<string, string>()
  return {
    texts,
    read: key => texts.get(key) ?? null,
    write: (key, text) => void texts.set(key, text),
    remove: key => void texts.delete(key),
  }
}

let server: Awaited<ReturnType<typeof openQuickServer>>
let accountId: string
/**
 * One root key serves all tests, while server and account are new for each, so no row outlives its
 * test.
 */
const rootKey = await importRootKey(randomBytes(32))
beforeEach(async () => {
  server = await openQuickServer()
  accountId = server.devices.addAccount()
})
afterEach(() => server.close())

/**
 * The pairing's name is its salt in base64, and the key comes from that same salt. `keyOf` answers
 * null for any other name, so rows of another pairing stay closed. Without an argument, each call
 * is a new pairing.
 */
async function openLine(salt = randomBytes(16)): Promise<BridgeLine> {
  const client = createVaultClient({ vaultUrl: server.vaultUrl, vaultToken: server.devices.add('x', accountId) })
  const generation = toBase64(salt)
  const key = await deriveBridgeKey(rootKey, salt)
  const meta = { kind: 'pairing-meta', generation, pairingSalt: generation } as const
  return { client, accountId, owner: 'home', meta, key, keyOf: async name => (name === generation ? key : null) }
}

it('sends nothing again whose answer alone was lost, also after the vault has taken it', async () => {
  const store = memoryStore()
  const line = await openLine()
  const stream = createStream(store)
  const flush = (client = line.client) =>
    flushBridgeOutbox({ store, stream, line: { ...line, client }, now: () => now }, record => record)
  for (const entry of ['one', 'two']) addWaiting(store, log(entry), new Date(now))
  // The rows reach the server before the error is thrown. The flush therefore breaks off after it
  // has set `writtenAt` to 0, but before it can mark the edits as sent.
  const lost: typeof line.client = {
    ...line.client,
    async batch(...rows) {
      await line.client.batch(...rows)
      throw new TypeError('Failed to fetch')
    },
  }
  await expect(flush(lost)).rejects.toThrow()
  // Both still wait, now with `writtenAt` 0, which makes the next flush ask the server for their
  // rows before it sends anything.
  expect(readWaiting(store)).toHaveLength(2)

  // A copy of the vault has applied the first, and deleted its row.
  const [first, second] = readWaiting(store).map(({ intentId }) => bridgeRowIds.intent + intentId)
  // The next flush now meets all three cases: the row of 'one' is deleted, so it counts as taken
  // and is dropped; that of 'two' stands, so it is only marked as sent; 'three' was never tried
  // and goes out in a batch.
  await line.client.deleteRow(bridgeApp, String(first), accountId)
  addWaiting(store, log('three'), new Date(now))
  await flush()
  expect(readWaiting(store)).toEqual([])
  const rows = (await line.client.list(bridgeApp, { accountId, since: 0 })).rows
  const living = rows.filter(({ deleted }) => !deleted)
  expect(living).toHaveLength(2)
  expect(living.map(({ entityId }) => entityId)).toContain(second)
  // Sending 'one' again would have put a living row in place of the deleted one, and the vault
  // would have got the entry twice.
  expect(rows.find(({ entityId }) => entityId === first)?.deleted).toBe(true)
  expect(await stream.read(line, now)).toBe(true)
  expect(stream.intents()).toMatchObject([{ entry: 'two' }, { entry: 'three' }])
})

it.each(['the page that has sent them', 'the next page'])(
  'sends again what a server with older data lacks, by %s',
  async who => {
    const store = memoryStore()
    const line = await openLine()
    const stream = createStream(store)
    const rowIdOf = (record: { intentId: string } | undefined) => bridgeRowIds.intent + record?.intentId
    // One round as a page makes it: the flush comes before the read, so what a read finds lost can
    // leave only with the flush of the next round.
    async function send(entry: string, by = stream) {
      addWaiting(store, log(entry), new Date(now))
      await flushBridgeOutbox({ store, stream: by, line, now: () => now }, record => record)
      await by.read(line, now)
      by.settle(9)
    }
    const living = async () =>
      (await line.client.list(bridgeApp, { accountId, since: 0 })).rows.flatMap(({ entityId, deleted }) =>
        deleted ? [] : entityId,
      )
    await send('kept')
    // The copy is made while the server holds only 'kept'. Going back to it later takes away
    // 'lost', and also the row of 'taken' together with its deletion.
    server.store.exec('create table old_copy as select * from entities')
    await send('taken')
    await line.client.deleteRow(bridgeApp, rowIdOf(stream.intents().at(-1)), accountId)
    await send('lost')
    // 'kept' and 'lost' are left, as the row of 'taken' was deleted before the last read. These
    // two have to be on the server again at the end.
    const ids = stream.intents().map(rowIdOf)
    expect(ids).toHaveLength(2)
    server.store.exec('delete from entities; insert into entities select * from old_copy; drop table old_copy')

    const next = who === 'the next page' ? createStream(store) : stream
    await send('typed since', next)
    expect(next.takeLoss()).toBe(true)
    // The round before found the loss, and this one sends what is missing. That makes four living
    // rows: 'kept', 'lost', 'typed since' and 'and now', but not 'taken', which the vault already
    // has.
    await send('and now', next)
    expect(await living()).toHaveLength(4)
    expect(await living()).toEqual(expect.arrayContaining(ids))
    expect(next.takeLoss()).toBe(false)

    // Edits that were sent are kept in the list in case the server loses them. Once every row is
    // deleted, a read has to let go of them all, and the list itself disappears.
    for (const id of await living()) await line.client.deleteRow(bridgeApp, id, accountId)
    await next.read(line, now)
    expect(store.read(waitingKey)).toBeNull()
  },
)

it('believes a record only under the name that it bears, and reads again what was not stored', async () => {
  const store = memoryStore()
  const line = await openLine()
  const stream = createStream(store)
  const told = (path: string, content: string): Observation => ({
    ...{ kind: 'observation', path, content, observedAt: new Date(now).toISOString() },
  })
  // Seals any record under any row name, so that the two can disagree.
  async function put(entityId: string, record: object) {
    const envelope = await sealBridgeRow(line.key, record, line.meta.generation)
    await line.client.batch(bridgeApp, { accountId, rows: [{ entityId, envelope, createdAt: now }] })
  }
  const note = told('2026-03-11.md', 'new')
  await put(await observationRowId(line.key, '2026-03-11.md'), note)
  // Same path, but not the row name that belongs to it: were it believed, one note would have two
  // texts.
  await put(`${bridgeRowIds.observation}elsewhere`, told('2026-03-11.md', 'old'))
  // The row ends in 1 and the record says 2. A tick is removed from the server by its `actionId`,
  // so believing this one would leave its row behind.
  await put(`${bridgeRowIds.action}1`, { kind: 'action', actionId: '2', type: 'task_complete', createdAt: '' })
  await stream.read(line, now)
  expect(stream.observations(9).observations).toEqual([note])
  expect(stream.ticks()).toEqual([])

  // The first stream never settled, so the mark in the store has not moved and the note is told
  // again. Only after `settle` does a third stream find nothing new.
  const next = createStream(store)
  await next.read(line, now)
  expect(next.observations(9).observations).toEqual([note])
  next.settle(9)
  const last = createStream(store)
  await last.read(line, now)
  expect(last.observations(9).observations).toEqual([])
})

it('hears of the end of a pairing, and begins anew with another one', async () => {
  const store = memoryStore()
  const line = await openLine()
  const envelope = plainBridgeRow(line.meta)
  const rows = [{ entityId: bridgeRowIds.pairing, envelope, createdAt: now }]
  await line.client.batch(bridgeApp, { accountId, rows })
  keepPairing(store, { meta: line.meta, fetchedAt: now, owner: line.owner })
  const stream = createStream(store)
  expect(await stream.read(line, now)).toBe(true)
  // No note was told, yet settling stores how far the rows were read.
  stream.settle(0)
  expect(Number(store.read(observationMarkKey))).toBeGreaterThan(0)

  await line.client.deleteRow(bridgeApp, bridgeRowIds.pairing, accountId)
  expect(await stream.read(line, now)).toBe(false)
  expect(knownPairing(store).meta).toBeNull()
  // With the mark gone, the next pairing is read from its first row.
  expect(store.read(observationMarkKey)).toBeNull()
})

it('warns of edits that wait for ten minutes, though some copy of the vault is applying', () => {
  const store = memoryStore()
  const intent = { ...log('one'), v: 1, intentId: 'a', createdAt: '' } as const
  noteSent(store, [intent], now)
  // Minutes count from the moment of sending. Nine are too few, and eleven count only while some
  // copy is applying.
  const check = (isApplying: boolean, minutes: number, standing = [intent]) =>
    checkBridgeDelivery(store, standing, isApplying, now + minutes * minute).waiting
  expect(check(true, 9)).toBe(0)
  expect(check(false, 11)).toBe(0)
  expect(check(true, 11)).toBe(1)
  // For as long as it is true
  expect(check(true, 24 * 60)).toBe(1)
  expect(readBridgeDeliveryState(store).waiting).toBe(1)
  // Once the edit no longer stands, its time of sending is forgotten, so the same edit standing
  // again an hour later does not warn.
  expect(check(true, 25 * 60, [])).toBe(0)
  expect(check(true, 26 * 60)).toBe(0)
})
