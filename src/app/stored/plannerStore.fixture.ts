/*
 * Gives tests a planner store backed by a Map and a slice state held in a closure, so that loading
 * and saving can run without a screen. `room` and `texts` are plain fields of the store, so a test
 * can shrink the room or look at the stored texts between two saves.
 */
import type { SharedSetter } from '../../core/members'
import type { PlannerStore } from './loadPlanner'

/** A store in memory that refuses what exceeds its room. */
export function fakeStore(texts: Record<string, string> = {}, room = Number.POSITIVE_INFINITY) {
  const stored = new Map(Object.entries(texts))
  const store = {
    room,
    texts: stored,
    read: (key: string) => stored.get(key) ?? null,
    write(key: string, text: string) {
      // The text that `key` holds now is left out, since the new one replaces it: with a room of
      // 700 and 500 characters under other keys, up to 200 fit.
      const others = [...stored].reduce((sum, [other, value]) => sum + (other === key ? 0 : value.length), 0)
      if (others + text.length > store.room) throw new DOMException('Full', 'QuotaExceededError')
      stored.set(key, text)
    },
    remove: (key: string) => void stored.delete(key),
    // As if another window wrote all the time.
    turnOfOthers: () => Math.random(),
    setAside(key: string): boolean {
      const text = stored.get(key) ?? ''
      stored.delete(key)
      stored.set(`${key}-unreadable`, text)
      return true
    },
    setRecordsAside(key: string, records: unknown[]): boolean {
      stored.set('odd', `${stored.get('odd') ?? ''}${JSON.stringify({ [key]: records })}`)
      return true
    },
  } satisfies PlannerStore & Record<string, unknown>
  return store
}

/** The state behind a slice, without a screen. */
export function fakeState<T>(first: T): SharedSetter<T> {
  let value = first
  const set = (next: T | ((previous: T) => T)) => {
    value = typeof next === 'function' ? (next as (previous: T) => T)(value) : next
  }
  return Object.assign(set, { now: () => value })
}
