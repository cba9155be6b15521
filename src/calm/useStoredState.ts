import { useState, useSyncExternalStore } from 'react'
import { makeRoom } from '../accounts'
import type { Kind } from '../lib/recordKinds'
import { observeText, readText, writeText } from '../platform/localStore'
import { setAside, setRecordsAside } from '../platform/setAside'
import { isFull } from '../platform/textStore'
import { type CalmRecords, calmRecordKinds } from './calmRecords'

/** Stands where a message of success would, when a setter answers false. */
export const notSavedText = '存储空间不足，这次没有保存。请先导出备份，再清理空间。'

/** False when the store refused: nothing has changed then, and what the user typed must stay on the screen. */
interface StoredSetter<T> {
  (next: T | ((previous: T) => T)): boolean
  /** The latest value, for events; never for drawing. */
  now(): T
}

function createStoredCell<T>(key: string, kind: Kind<T>, initial: T) {
  let text: string | null = null
  let value = initial
  let isReadable = true
  let leftOut: unknown[] = []

  /** The store is the only copy, so that a change always builds on what another window has written. */
  function read(): T {
    const stored = readText(key)
    if (stored === text) return value
    text = stored
    value = initial
    isReadable = true
    leftOut = []
    if (stored === null || stored === 'null') return value
    let sound: T | undefined
    try {
      sound = kind(JSON.parse(stored), leftOut)
    } catch {
      // Has no value either.
    }
    isReadable = sound !== undefined
    value = sound ?? initial
    return value
  }

  function set(next: T | ((previous: T) => T)): boolean {
    const previous = read()
    const changed = typeof next === 'function' ? (next as (previous: T) => T)(previous) : next
    if (changed === previous) return true
    const nextText = JSON.stringify(changed)
    if (!isReadable && !setAside(key)) return false
    if (leftOut.length > 0 && !setRecordsAside(key, leftOut)) return false
    try {
      return writeText(key, nextText)
    } catch (error) {
      return isFull(error) && makeRoom(new Date()) && set(changed)
    }
  }

  return { read, set: Object.assign(set, { now: read }), subscribe: (redraw: () => void) => observeText(key, redraw) }
}

/** One stored record of the calm layout, for what no screen shows. */
export const storedCell = <Key extends keyof CalmRecords>(key: Key, initial: CalmRecords[Key]) =>
  createStoredCell(key, calmRecordKinds[key] as Kind<CalmRecords[Key]>, initial)

/** The same for screens, with its setter, which writes at once and keeps its identity. */
export function useStoredState<Key extends keyof CalmRecords>(
  key: Key,
  initial: CalmRecords[Key],
): [CalmRecords[Key], StoredSetter<CalmRecords[Key]>] {
  const [cell] = useState(() => storedCell(key, initial))
  return [useSyncExternalStore(cell.subscribe, cell.read), cell.set]
}
