// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { newIntentEventId } from '../event/eventIds'
import { createEventSetFile } from './eventSetFile'

const minute = 60_000
const day = 24 * 60 * minute
/**
 * The clock of all devices, moved by hand. Nothing sets it back, so each test starts where the one
 * before has left it.
 */
let now = Date.UTC(2026, 2, 12, 9)

/**
 * Id and emitted_at come from one time, so a later event also sorts later.
 */
const eventAt = (time: number) => ({
  event_id: newIntentEventId(new Date(time)),
  emitted_at: new Date(time).toISOString(),
})

type Sent = ReturnType<typeof eventAt>

/** Devices that share one file. */
function openFolder() {
  // A null text means that there is no file yet. Copies are kept by their bare names, without the
  // folder's path.
  const folder = { text: null as string | null, writes: 0, copies: new Map<string, string>() }
  /** `done`: what it was done with, and when. */
  const openDevice = (id: string, done: Record<string, number> = {}) => {
    // Each device has a store of its own, so what one has sent is unknown to the others until it
    // stands in the file.
    const texts = new Map<string, string>()
    return createEventSetFile({
      transport: {
        writeThrottleMs: 15_000,
        files: {
          supported: () => true,
          list: async () => [...folder.copies.keys()],
          read: async path => folder.copies.get(path.replace('ZELVO/events/', '')) ?? null,
          remove: async path => folder.copies.delete(path.replace('ZELVO/events/', '')),
        },
        eventsRead: async () => folder.text,
        eventsWrite: async (_, text) => {
          folder.text = text
          folder.writes++
          return true
        },
      },
      store: {
        read: key => texts.get(key) ?? null,
        write: (key, text) => void texts.set(key, text),
        remove: key => void texts.delete(key),
      },
      now: () => now,
      deviceId: () => id,
      // Only events done with before the given time count; one done with at that very time does
      // not.
      doneBefore: async time => new Set(Object.keys(done).filter(event => (done[event] ?? time) < time)),
      underLock: work => work(),
    })
  }
  const ids = () =>
    JSON.parse(folder.text ?? '{"events":[]}').events.map((event: { event_id: string }) => event.event_id)
  return { folder, openDevice, ids }
}

it('puts an event in at once, and again when another write has thrown it out', async () => {
  const { folder, openDevice, ids } = openFolder()
  const device = openDevice('a')
  const event = eventAt(now)
  expect(await device.publish(event)).toBe(true)
  // The second call finds the event in the file and writes nothing, hence the one write counted
  // below.
  expect(await device.publish(event)).toBe(true)
  expect([ids(), folder.writes]).toEqual([[event.event_id], 1])

  const foreign = eventAt(now + 1000)
  // Stands for another writer that has replaced the whole file without having seen the first
  // event.
  folder.text = JSON.stringify({ version: 1, events: [foreign] })
  // Longer than the 15 seconds of the throttle, so that list may write. An own event that the file
  // lacks needs no further waiting.
  now += minute
  expect(await device.list()).toHaveLength(2)
  expect(ids()).toEqual([event.event_id, foreign.event_id])
})

it('lets the others tidy up first', async () => {
  const { folder, openDevice, ids } = openFolder()
  // One event was done with just now, one 31 days ago, and one is 35 days old but was never done
  // with. Only the second may go, for age alone ends nothing.
  const [event, ended, unread] = [now, now - 40 * day, now - 35 * day].map(eventAt) as [Sent, Sent, Sent]
  folder.text = JSON.stringify({ version: 1, writtenBy: 'a', events: [event, ended, unread] })
  const device = openDevice('b', { [ended.event_id]: now - 31 * day, [event.event_id]: now })
  // This device has no news of its own, so its tidying must wait. All three ids are still there
  // after two minutes, and after the third the file is rewritten.
  for (const wait of [0, 2 * minute]) {
    now += wait
    await device.list()
  }
  expect(ids()).toHaveLength(3)
  now += minute
  await device.list()
  // What this device has not dealt with, others may not have read either.
  expect(ids()).toEqual([unread.event_id, event.event_id])
})

it.each([
  ['is on its way', '{"downloading":true}'],
  ['is out of reach', '{"error":"denied"}'],
  ['is cut off', '{"version":1,"ev'],
  ['is something else', '{"salt":"x"}'],
])('does not write over a file that %s', async (_, text) => {
  const { folder, openDevice } = openFolder()
  folder.text = text
  const device = openDevice('a')
  const event = eventAt(now)
  // Reading fails before anything is written, but the event has been remembered by then, which is
  // why a later list can bring it in.
  await expect(device.publish(event)).rejects.toThrow()
  expect(folder.text).toBe(text)
  // It comes there by itself later.
  folder.text = null
  now += minute
  await device.list()
  expect(folder.text).toContain(event.event_id)
})

it('brings home what only a copy of the file still has', async () => {
  const { folder, openDevice, ids } = openFolder()
  const [event, lost] = [eventAt(now), eventAt(now + 1000)]
  folder.text = JSON.stringify({ version: 1, events: [event] })
  const device = openDevice('a')
  // One event that the file lacks, one that it has, and an entry that is no event.
  folder.copies.set('zelvo-events (1).json', JSON.stringify({ version: 1, events: [lost, event, 'odd'] }))
  folder.copies.set('zelvo-events (2).json', '{"version":1,"ev')
  folder.copies.set('holiday.json', '{}')
  await device.takeInCopies()
  // The first copy goes once its lost event has been remembered. The one cut off may still be
  // arriving and stays, and the name of the last is not that of a copy.
  expect([...folder.copies.keys()]).toEqual(['zelvo-events (2).json', 'holiday.json'])
  now += minute
  // Taking in copies only remembers the lost event; this look writes it into the file.
  expect(await device.list()).toEqual([event, lost])
  expect(ids()).toEqual([event.event_id, lost.event_id])
})

it('publishes also when the store is full', async () => {
  const { openDevice, ids } = openFolder()
  const device = openDevice('a')
  // Fails once, for the set with which the store keeps the sent event. The event then lives in
  // memory alone, and still has to reach the file.
  vi.spyOn(Map.prototype, 'set').mockImplementationOnce(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  expect(await device.publish(eventAt(now))).toBe(true)
  expect(ids()).toHaveLength(1)
})
