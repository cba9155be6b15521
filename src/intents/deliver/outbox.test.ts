// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { beforeEach, expect, it, vi } from 'vitest'
import type { DatabaseName } from '../../platform/databases'
import { newIntentEventId } from '../event/eventIds'
import { logIntentActivity, readIntentActivityLog } from '../log/activityLog'
import { type Delivery, delivered, deliveryOf, keyNotReady, notInReach } from './delivery'
import type { IntentTarget } from './intentTargets'
import { createOutboxStore, enqueueIntent, flushOutbox } from './outbox'

const minute = 60_000
let now: number
let store: ReturnType<typeof createOutboxStore>
/**
 * Gives each test a database of its own, so that no entry left by one is flushed by the next.
 */
let stores = 0
/** What each way answers, and what it has got. */
let answers: Partial<Record<IntentTarget, Delivery>>
let got: string[]

beforeEach(() => {
  // Months count from 0, so this is 12 March 2026, 09:00 UTC. Event ids are made from this clock,
  // and expiry is judged by the id.
  now = Date.UTC(2026, 2, 12, 9)
  store = createOutboxStore(`outbox ${++stores}` as DatabaseName)
  answers = {}
  got = []
  localStorage.clear()
  vi.stubGlobal('navigator', {})
  vi.spyOn(console, 'error').mockReturnValue()
})

/**
 * A way without a set answer delivers. Each call is noted, whatever its answer, so the length of
 * got is the number of requests.
 */
const way = (target: IntentTarget) => async (intent: { event_id: string }) => {
  const answer = answers[target] ?? delivered
  got.push(`${target} ${answer.status}`)
  return intent.event_id ? answer : notInReach
}
const deliverers = {
  webdav: way('webdav'),
  icloud: way('icloud'),
  vault: way('vault'),
  directAccess: way('directAccess'),
}
/**
 * The clock is read anew at each call, so a test moves time just by changing now.
 */
const flush = () => flushOutbox({ deliverers, store, now: () => now })

async function queue(...targets: IntentTarget[]): Promise<string> {
  const event_id = newIntentEventId(new Date(now))
  const action = 'notify'
  // The log line has to exist before the flush, which finds it by event_id to mark it delivered,
  // held or failed.
  logIntentActivity({
    direction: 'out',
    action,
    event: null,
    source_app: null,
    title: 'Milk',
    timestamp: '',
    status: 'ok',
    error: null,
    event_id,
    delivery: 'queued',
  })
  await enqueueIntent({ event_id, action, emitted_by: 'app.tolvane', payload: {} }, targets, store)
  return event_id
}
/**
 * An event given up shows its message, any other its delivery state.
 */
const logged = () => readIntentActivityLog().map(({ delivery, error }) => error ?? delivery)

/** Flushes as often as the page does, for so long. */
async function wait(minutes: number) {
  // One flush for every two minutes: wait(180) makes 90.
  for (let passed = 0; passed < minutes; passed += 2) {
    now += 2 * minute
    await flush()
  }
}

it('waits for a whole day offline, and asks once each time', async () => {
  answers.webdav = notInReach
  await queue('webdav')
  await queue('webdav')
  await wait(24 * 60)
  // A day has 1440 minutes, so 720 flushes. Two events wait, yet each flush asks once, because the
  // first notInReach closes the way for the rest of that flush. No attempt is counted, so the
  // limit of 50 is never reached.
  expect([got.length, logged()]).toEqual([720, ['queued', 'queued']])
  answers = {}
  await flush()
  expect([logged(), await store.getAll()]).toEqual([['delivered', 'delivered'], []])
})

it.each([
  ['without a key', keyNotReady, 'held'],
  ['with a refused password', deliveryOf(401), 'queued'],
  ['while the server is busy', deliveryOf(503), 'queued'],
  ['while somebody else has locked the folder', deliveryOf(423), 'queued'],
])('gives nothing up in three hours %s', async (_, answer, state) => {
  answers.vault = answer
  await queue('vault')
  // Only 503 and 423 count as attempts here. The rest after each grows by a minute up to 15, so
  // the 90 flushes make 19 attempts, the last at minute 178, far below 50.
  await wait(180)
  expect(logged()).toEqual([state])
  answers = {}
  // Sixteen minutes outlast the longest rest of 15: what was last tried at minute 178 may go again
  // at 194, and the flushes run on to 196.
  await wait(16)
  expect(logged()).toEqual(['delivered'])
})

it.each([
  ['is refused', deliveryOf(403), 0, 'webdav: HTTP 403 (no retry)'],
  ['a server has failed at too often', deliveryOf(500), 24 * 60, 'webdav: HTTP 500, 50 times'],
  ['nobody would read any more', notInReach, 31 * 24 * 60, 'webdav: expired'],
])('gives up what %s, and says so', async (_, answer, minutes, message) => {
  answers.webdav = answer
  await queue('webdav')
  await flush()
  // Long waits jump to their last day in one step, so 31 days take 720 flushes instead of 22,320.
  // The 500 case needs its whole day flushed, since it must really gather 50 attempts.
  now += Math.max(0, minutes - 24 * 60) * minute
  await wait(Math.min(minutes, 24 * 60))
  expect([logged(), await store.getAll()]).toEqual([[message], []])
})

it('keeps what one way has taken from going there again', async () => {
  answers.vault = notInReach
  await queue('webdav', 'vault')
  await flush()
  await flush()
  answers = {}
  await flush()
  // The failed calls to the vault are in got as well and are filtered out. A second "webdav
  // delivered" would mean that the first flush had not stored what was done.
  expect(got.filter(call => call.endsWith('delivered'))).toEqual(['webdav delivered', 'vault delivered'])
})

it('sends again, under the same id, what was sent right before the page was closed', async () => {
  const id = await queue('webdav')
  const { delete: remove } = store
  // The event has gone out, but its entry can't be removed. The delivered mark was set only on the
  // copy in memory, so the stored entry is still pending and goes out again.
  store.delete = () => Promise.reject(new Error('closed'))
  await expect(flush()).rejects.toThrow('closed')
  store.delete = remove
  await flush()
  expect([got, await store.get(id)]).toEqual([['webdav delivered', 'webdav delivered'], undefined])
})

it('holds nothing up for long because of one event', async () => {
  const stuck = await queue('webdav')
  // Ids sort by the second and the store returns entries by id, so a full second makes sure that
  // the stuck event comes first.
  now += 1000
  await queue('webdav')
  const webdav = async ({ event_id }: { event_id: string }) => (event_id === stuck ? deliveryOf(500) : delivered)
  // At minutes 2, 4 and 6 the stuck event fails and closes the way. At minute 8 it still rests
  // from its third attempt, so it isn't asked, the way stays open and the second event goes
  // through.
  for (let passed = 0; passed < 30; passed += 2) {
    now += 2 * minute
    await flushOutbox({ deliverers: { ...deliverers, webdav }, store, now: () => now })
  }
  // The log gives the newest event first, so the stuck one is second.
  expect(logged()).toEqual(['delivered', 'queued'])
})
