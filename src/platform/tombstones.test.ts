/*
 * Runs the tombstone functions against a local store made of a map, whose room a test can limit.
 * Map and room begin anew before each test, so no text passes from one to the next.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { recordTombstones, replaceTombstones, tombstoneOf } from './tombstones'

const key = 'deleted-ids'
const now = new Date('2025-06-02T10:00:00.000Z')

let texts: Map<string, string>
let room: number

beforeEach(() => {
  texts = new Map()
  room = Number.POSITIVE_INFINITY
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    removeItem: (key: string) => texts.delete(key),
    setItem(key: string, text: string) {
      if (key.length + text.length > room) throw new DOMException('full', 'QuotaExceededError')
      texts.set(key, text)
    },
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
})

it('is later than the last change of each record, and never goes back', () => {
  const fast = { id: 7, lastModified: '2025-06-02T10:05:00.000Z' }
  expect(recordTombstones(key, [fast, { id: 'b' }], now)).toBe(true)
  // Without a last change this stamp would be 10:00, earlier than the stored 10:05:01, so the
  // stored one stays.
  expect(recordTombstones(key, [{ id: '7' }], now)).toBe(true)
  expect(JSON.parse(texts.get(key) ?? '')).toEqual({ 7: '2025-06-02T10:05:01.000Z', b: now.toISOString() })
})

it.each(['{"a": "2025', '[]', 'null'])('sets the unreadable map %s aside and begins a new one', text => {
  const writes = [
    () => recordTombstones(key, [{ id: 'b' }], now),
    () => replaceTombstones(key, { b: now.toISOString() }),
  ]
  for (const begin of writes) {
    // The first writer has left a readable map, and the second must meet the unreadable one too.
    texts.clear()
    texts.set(key, text)
    expect(begin()).toBe(true)
    expect(texts.get(`${key}-unreadable`)).toBe(text)
    expect(tombstoneOf(key, 'b')).toBe(now.toISOString())
  }
})

it('says so when the store is full, and leaves it as it was', () => {
  const unreadable = '{"a": "2025'
  texts.set(key, unreadable)
  // Room for 22 characters, just what is there. The key with "-unreadable" would need 33, so the
  // text goes back to its old key.
  room = key.length + unreadable.length
  expect(recordTombstones(key, [{ id: 'b' }], now)).toBe(false)
  expect([...texts]).toEqual([[key, unreadable]])
})
