/*
 * Builds a planner in memory for tests: a store over a `Map`, a deletion guard, and a slice for
 * each row of `payloadTable` that names one. A new row gets its slice without a change here, as
 * long as `texts`, `switches` and `lists` lead to the right kind of first value.
 */
import { jsonSlice, type StoredSlice, textSlice } from '../../core'
import type { TextStore } from '../../platform/textStore'
import { parsePrimaryFeedMeta } from '../../tasks'
import { createDeletionGuard, type SaveBackup } from '../deletionGuard'
import { payloadTable } from './payloadTable'

// A planner's state without its hooks and screens.

export function memoryStore(texts: Record<string, string> = {}) {
  const stored = new Map(Object.entries(texts))
  return {
    texts: stored,
    // Null for a missing key, which is what `readStored` turns into an empty map.
    read: (key: string) => stored.get(key) ?? null,
    write: (key: string, text: string) => void stored.set(key, text),
    remove: (key: string) => void stored.delete(key),
  }
}

/** On a device with room for any backup. */
export const guardOf = (store: TextStore, saveBackup: SaveBackup = async () => {}, now = Date.now) =>
  createDeletionGuard({ store, now: () => new Date(now()), saveBackup })

const texts = [
  'syncUrl',
  'taskCalendarUrl',
  'weatherZip',
  'weatherTempUnit',
  'routinesDate',
  'unscheduledOrderTimestamp',
]
const switches = ['habitsEnabled', 'routinesEnabled', 'goalsProjectsEnabled', 'use24HourClock']
/**
 * Tested against the key of the slice, not its name in the data. `dar-adarave-habits` starts as a
 * list, while `dar-adarave-habit-logs` matches nothing and starts as a map.
 */
const lists = /tasks$|bin$|unscheduled$|calendars$|routines$|habits$|frames$|goals$|projects$|areas$|ledger$|users$/

/**
 * Like a React setter, it takes either the next value or a function of the present one.
 */
function makeState(first: unknown) {
  let value = first
  const set = (next: unknown) => {
    value = typeof next === 'function' ? next(value) : next
  }
  return Object.assign(set, { now: () => value })
}

export function makeSlices(): StoredSlice[] {
  const slices = Object.entries(payloadTable).flatMap(([name, row]) => {
    if (!('slice' in row)) return []
    if (texts.includes(name)) return [textSlice(row.slice, makeState('') as never)]
    if (name === 'completedTaskUids') {
      // This slice holds a set but takes an array, so `now` and `take` are replaced by a pair that
      // shares one state.
      const state = makeState(new Set())
      return [
        { ...jsonSlice(row.slice, makeState([])), now: state.now, take: (uids: unknown) => state(new Set(uids as [])) },
      ]
    }
    return [jsonSlice(row.slice, makeState(switches.includes(name) ? true : lists.test(row.slice) ? [] : {}))]
  })
  // No row names this slice, but the row of the feeds reads and writes it through `sliceOf`, which
  // would throw without it.
  return [...slices, jsonSlice('dar-adarave-primary-cal-meta', makeState(parsePrimaryFeedMeta(null)))]
}

/** The slice behind a key of the data. */
export function sliceNamed(slices: StoredSlice[], name: string): StoredSlice {
  const row = payloadTable[name]
  const found = slices.find(({ key }) => row && 'slice' in row && key === row.slice)
  if (!found) throw new Error(`No slice for ${name}`)
  return found
}
