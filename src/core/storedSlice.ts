import { isMap } from '../lib/isMap'
import type { Kind } from '../lib/recordKinds'
import { isUntouched, jsonText, rememberLoaded } from './jsonText'
import type { SharedSetter } from './members'

/**
 * One stored key and the state behind it. A feature's hook returns what it stores as slices; the planner loads them all
 * before the first picture, saves each when its state has changed, and takes over what another window has written.
 */
export interface StoredSlice {
  key: string
  /** The state's latest value; its identity changes exactly when its content does. */
  now(): unknown
  /** What to store of the state, or of an earlier value of it; null when that is nothing. */
  text(value?: unknown): string | null
  /**
   * Replaces the state by a stored text. Throws, and changes nothing, when the text is none of its own. Records that can't
   * be shown go to `leftOut`.
   */
  load(text: string, leftOut?: unknown[]): void
  /** What `load` would make of a text that is to be merged first. Throws as it does. */
  mended?(text: string, leftOut: unknown[]): string
  /** For a state whose text is null at times: another window has removed that of the store. */
  clear?(): void
  /** Replaces the state by a sound value that comes from a sync. */
  take(value: unknown): void
  /** The stored map of deleted ids that speaks of this list. Lists that share it are written and merged as one. */
  deletedIds?: string
  /** Its parts mean something only together: of what two windows have made of it, one holds. */
  isWhole?: boolean
  /** Never leaves this device: a change of it is no edit that a sync has to carry. */
  deviceOnly?: boolean
}

const synced = new WeakSet<object>()

/** Marks a list or map that comes from a sync, not from the user: it is saved as it is, without a sign of an edit. */
export function fromSync<T>(value: T): T {
  if (typeof value === 'object' && value !== null) synced.add(value)
  return value
}

export const isFromSync = (value: unknown) => typeof value === 'object' && value !== null && synced.has(value)

const fromEvents = new WeakSet<object>()

/**
 * Marks a list that no edit here has changed, but a sibling app's event, the notes vault, Todoist or the planner by itself. Its
 * records keep the stamps that they bear, and nobody announces them; else it counts as an edit, which syncs carry on.
 */
export function fromEvent<T extends object>(list: T): T {
  fromEvents.add(list)
  return list
}

export const isFromEvent = (value: object) => fromEvents.has(value)

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : isMap(value) ? 'map' : typeof value)

const undone = new WeakSet<object>()

/** Marks a list that a step of undo has changed: what that step had ticked was never done. */
export const markUndone = (list: object) => undone.add(list)

export const isUndone = (list: object) => undone.has(list)

const returned = new WeakSet<object>()

/** Marks a list that a step of undo brings: its records are stamped, but nobody has moved them, so nothing is noted down. */
export function fromHistory<R>(list: R[]): R[] {
  returned.add(list)
  return list
}

export const isFromHistory = (list: object) => returned.has(list)

function like<T>(value: unknown, example: T): T {
  if (value == null || kindOf(value) !== kindOf(example)) throw new TypeError(`Not a ${kindOf(example)}`)
  return value as T
}

const withoutEmpty = (value: unknown) => (Array.isArray(value) ? value.filter(entry => entry !== null) : value)

/** The JSON value of a text, without empty entries. Throws when it is of another kind than the example. */
export const parseLike = <T>(text: string, example: T): T => like(withoutEmpty(JSON.parse(text)), example)

interface JsonSliceOptions<T> extends Pick<StoredSlice, 'deletedIds' | 'isWhole'> {
  /** What the records are. Without it, a list loses its empty entries. */
  kind?: Kind<T>
  /** Completes what older versions have stored. */
  complete?: (stored: T) => T
  deviceOnly?: boolean
}

/** State stored as JSON: a list of records, a map, a switch or a number. */
export function jsonSlice<T>(key: string, state: SharedSetter<T>, options: JsonSliceOptions<T> = {}): StoredSlice {
  const { kind, complete = stored => stored, ...rest } = options
  const soundPart = (parsed: unknown, leftOut?: unknown[]) =>
    like(kind ? kind(parsed, leftOut) : withoutEmpty(parsed), state.now())
  return {
    key,
    now: state.now,
    text: (value = state.now()) => jsonText(value),
    mended(text, leftOut) {
      const parsed: unknown = JSON.parse(text)
      const sound = soundPart(parsed, leftOut)
      return isUntouched(sound, parsed) ? text : JSON.stringify(sound)
    },
    load(text, leftOut) {
      const parsed: unknown = JSON.parse(text)
      const value = complete(soundPart(parsed, leftOut))
      rememberLoaded(value, parsed, text)
      state(fromSync(value))
    },
    take: value => state(fromSync(complete(value as T))),
    ...rest,
  }
}

/** State stored as the bare text; nothing is stored while it is null. */
export function textSlice<T extends string | null>(key: string, state: SharedSetter<T>): StoredSlice {
  const take = (value: unknown) => state(value as T)
  return { key, now: state.now, text: (value: T = state.now()) => value, load: take, take }
}
