// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import {
  clearIntentActivityLog,
  intentLogKey,
  logIntentActivity,
  markOutboundDelivery,
  markOutboundFailure,
  readIntentActivityLog,
} from './activityLog'

/**
 * Derived from the function's parameter, so it has no id: the log gives one itself.
 */
type Entry = Parameters<typeof logIntentActivity>[0]

const entry = (fields: Partial<Entry> = {}): Entry => ({
  direction: 'in',
  action: 'create',
  event: null,
  source_app: 'app.lifezelvo',
  title: 'Buy milk',
  timestamp: '2026-03-11T08:30:00.000Z',
  status: 'ok',
  error: null,
  ...fields,
})
/**
 * The mark functions find a line by its outbound direction and this id.
 */
const sent = (event_id: string) =>
  entry({ direction: 'out', action: 'notify', event: 'completed', event_id, delivery: 'queued' })
const titles = () => readIntentActivityLog().map(({ title }) => title)

// All tests here share one stored log.
beforeEach(clearIntentActivityLog)

it('keeps the latest hundred, newest first', () => {
  // These are 101 entries, 0 to 100, so the oldest, 0, falls out. Being well and without an event
  // id, none replaces another.
  for (let number = 0; number <= 100; number++) logIntentActivity(entry({ title: String(number) }))
  expect(titles()).toHaveLength(100)
  expect([titles()[0], titles()[99]]).toEqual(['100', '1'])
})

it('takes no more room for a title as long as a book', () => {
  // The title is cut to 300 characters before it is stored.
  logIntentActivity(entry({ title: 'x'.repeat(900_000) }))
  expect(localStorage.getItem(intentLogKey)?.length).toBeLessThan(1000)
})

it('moves a delivery only up, until it is given up', () => {
  logIntentActivity(sent('a'))
  logIntentActivity(sent('b'))
  logIntentActivity(entry())
  // From queued to delivered is a step up. From there to held would be a step down, so nothing
  // changes and the answer is false.
  expect([markOutboundDelivery('a', 'delivered'), markOutboundDelivery('a', 'held')]).toEqual([true, false])
  expect(markOutboundDelivery('unknown', 'held')).toBe(false)
  markOutboundDelivery('b', 'held')
  markOutboundFailure('b', 'webdav: HTTP 507')
  // Newest first: the plain entry, then b, then a.
  expect(readIntentActivityLog()).toMatchObject([{}, { status: 'error', error: 'webdav: HTTP 507' }, { status: 'ok' }])
  // Giving up b removed its delivery, while a keeps the state it reached.
  expect(readIntentActivityLog().map(({ delivery }) => delivery)).toEqual([undefined, undefined, 'delivered'])
})

it('has one line for a failure that comes back at each look, and one for each event that is well', () => {
  const failure = (minute: number) =>
    entry({ status: 'error', error: 'HTTP 401', title: null, timestamp: `2026-03-11T08:${minute}:00.000Z` })
  logIntentActivity(failure(10))
  logIntentActivity(entry())
  logIntentActivity(entry())
  // Only the time differs from the first failure, and the comparison ignores it. The line from
  // 08:10 goes, and the new one stands on top.
  logIntentActivity(failure(12))
  expect(readIntentActivityLog().map(({ timestamp }) => timestamp.slice(11, 16))).toEqual(['08:12', '08:30', '08:30'])
})

it('begins anew after an unreadable text, and leaves a full store its room', () => {
  localStorage.setItem(intentLogKey, '[{')
  logIntentActivity(entry())
  expect(titles()).toEqual(['Buy milk'])
  // Reading still works in this stub, so that only the write fails.
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => (key === intentLogKey ? '[]' : null),
    setItem() {
      throw new DOMException('Full', 'QuotaExceededError')
    },
  })
  expect(() => logIntentActivity(entry())).not.toThrow()
  vi.unstubAllGlobals()
})
