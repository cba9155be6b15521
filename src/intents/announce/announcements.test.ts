// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { newIntentEventId } from '../event/eventIds'
import { tell, tellRest } from './announcements'

const queued: string[] = []
/**
 * While false, the mock returns without calling `onOk`, so what was told stays in the store.
 */
let isOutboxOpen = true

vi.mock('../deliver/sendIntents', () => ({
  async enqueueAndFlushIntents(outgoing: { intent: { event_id: string }; onOk(): void }[]) {
    if (!isOutboxOpen) return
    for (const { intent, onOk } of outgoing) {
      queued.push(intent.event_id)
      // Removes the intent from the store and sets off the broadcast to the phone.
      onOk()
    }
  },
}))

// Runs the work without excluding anything, which suffices as the tests await each call before the
// next.
vi.mock('../../platform/locks', () => ({ underLock: (_name: string, work: () => Promise<unknown>) => work() }))

const news = (event_id: string, entity_type = 'task') => ({
  event_id,
  action: 'notify',
  emitted_by: 'app.tolvane',
  payload: { title: 'Water', entity_type },
})
const share = (config = {}) =>
  localStorage.setItem(
    'tolvane-intent-config',
    JSON.stringify({ webdavUrl: 'https://dav.example', username: 'ann', appPassword: 'x', ...config }),
  )

afterEach(() => {
  // Emptied in place, since the mock pushes to this same array.
  queued.length = 0
  isOutboxOpen = true
  localStorage.clear()
  vi.unstubAllGlobals()
})

it('keeps what the outbox has not taken, and offers it again', async () => {
  share()
  isOutboxOpen = false
  await tell([news('a'), news('b')])
  isOutboxOpen = true
  await tellRest()
  // The store was emptied by the call before, so this one must not queue anything twice.
  await tellRest()
  expect(queued).toEqual(['a', 'b'])
})

it('forgets what no way has taken before it expired', async () => {
  share()
  isOutboxOpen = false
  // The age is read from the event id itself, so the old intent needs a real id made for a moment
  // 31 days ago.
  await tell([news(newIntentEventId(new Date(Date.now() - 31 * 24 * 60 * 60_000))), news('b')])
  isOutboxOpen = true
  await tellRest()
  expect(queued).toEqual(['b'])
})

it('forgets it once nobody is to hear of changes any more', async () => {
  // No config is stored yet, so this call already drops what it has just written; sharing later
  // does not bring it back.
  await tell([news('a')])
  share()
  await tellRest()
  expect(queued).toEqual([])
})

it.each([
  ['hears of tasks when the user allows it', true, {}, ['task']],
  ['hears nothing while that is off', false, {}, []],
  ['hears nothing of what is encrypted', true, { encryptionEnabled: true }, []],
])('an Android phone %s', async (_, getsEnabled, config, heard) => {
  share(config)
  const sendNotifyBroadcast = vi.fn()
  vi.stubGlobal('TolvaneNative', { getAutomationIntentsEnabled: () => getsEnabled, sendNotifyBroadcast })
  await tell([news('a'), news('b', 'goal')])
  // The bridge gets the payload alone, as text, and the goal is held back in every case.
  expect(sendNotifyBroadcast.mock.calls.map(([text]) => JSON.parse(text).entity_type)).toEqual(heard)
})
