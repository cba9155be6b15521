import {
  createContext,
  type ReactNode,
  useContext,
  useInsertionEffect,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
} from 'react'

// Contexts with hundreds of members, of which a key press changes two. A screen takes members by name and draws
// again only when one of these has changed.

type Plain = string | number | boolean | null | undefined

interface Box<T extends object> {
  record: T
  readers: Set<() => void>
}

/**
 * A provider and its readers. The provider puts the present record into a lasting box while it draws, so that a child
 * drawn in the same pass never sees two moments; afterwards it asks each reader whether something it took has changed.
 */
export function createMembers<T extends object>(name: string) {
  const Context = createContext<Box<T> | null>(null)

  function Provider({ value, children }: { value: T; children: ReactNode }) {
    const [box] = useState<Box<T>>(() => ({ record: value, readers: new Set() }))
    box.record = value
    useLayoutEffect(() => {
      for (const check of [...box.readers]) check()
    }, [box, value])
    return <Context value={box}>{children}</Context>
  }

  /** Draws the reader again when the record is no longer as it has seen it. */
  function useRecord(hasChanged: (record: T) => boolean): T {
    const box = useContext(Context)
    if (!box) throw new Error(`${name} is read outside its provider`)
    const [, redraw] = useState(0)
    useLayoutEffect(() => {
      const check = () => {
        if (hasChanged(box.record)) redraw(count => count + 1)
      }
      box.readers.add(check)
      check()
      return () => {
        box.readers.delete(check)
      }
    })
    return box.record
  }

  /** For one of many rows, which a member seldom concerns: it draws again only when the answer changes. */
  function usePart<Part extends Plain>(pick: (record: T) => Part): Part {
    const part: Part = pick(useRecord(record => !Object.is(pick(record), part)))
    return part
  }

  function useMembers(): T {
    const taken = new Map<PropertyKey, unknown>()
    const record = useRecord(latest => {
      for (const [member, seen] of taken) if (!Object.is(Reflect.get(latest, member), seen)) return true
      return false
    })
    return new Proxy(record, {
      get(_, member) {
        const value = Reflect.get(record, member)
        taken.set(member, value)
        return value
      },
    })
  }

  return [Provider, useMembers, usePart] as const
}

export interface SharedSetter<T> {
  (next: T | ((previous: T) => T)): void
  /** The latest value, for events and effects; never for drawing. */
  now(): T
}

const nextValue = <T,>(next: T | ((previous: T) => T), previous: T) =>
  typeof next === 'function' ? (next as (previous: T) => T)(previous) : next

/** A setter of the same state that settles each new value before it is set. */
export const settledSetter = <T,>(state: SharedSetter<T>, settle: (next: T, previous: T) => T): SharedSetter<T> =>
  Object.assign((next: T | ((previous: T) => T)) => state(previous => settle(nextValue(next, previous), previous)), {
    now: state.now,
  })

/** The setter of one member of a state that is kept as one record. */
export const memberSetter = <T extends object, Name extends keyof T>(state: SharedSetter<T>, name: Name) =>
  Object.assign(
    (next: T[Name] | ((previous: T[Name]) => T[Name])) =>
      state(record => {
        const value = nextValue(next, record[name])
        return Object.is(value, record[name]) ? record : { ...record, [name]: value }
      }),
    { now: () => state.now()[name] },
  )

/** A value that is drawn through `useWatched`. */
interface Watchable<T> {
  now(): T
  subscribe(listener: () => void): () => void
}

function makeCell<T>(first: T): [Watchable<T>, SharedSetter<T>] {
  const listeners = new Set<() => void>()
  let value = first
  const now = () => value
  function subscribe(listener: () => void) {
    listeners.add(listener)
    return () => listeners.delete(listener)
  }
  function set(next: T | ((previous: T) => T)) {
    const changed = nextValue(next, value)
    if (Object.is(changed, value)) return
    value = changed
    for (const listener of listeners) listener()
  }
  return [{ now, subscribe }, Object.assign(set, { now })]
}

/** For what changes with each key: its owner, and so `App`, isn't drawn again, only the screen that watches it. */
export const useWatchableState = <T,>(first: T | (() => T)) =>
  useState(() => makeCell(typeof first === 'function' ? (first as () => T)() : first))[0]

export const useWatched = <T,>({ subscribe, now }: Watchable<T>) => useSyncExternalStore(subscribe, now)

/** Draws again only when what is picked from the value changes. */
export const useWatchedPart = <T, Part extends Plain>({ subscribe, now }: Watchable<T>, pick: (value: T) => Part) =>
  useSyncExternalStore(subscribe, () => pick(now()))

/** `useState` for what a context carries: two operations in one event both see the latest value. */
export function useSharedState<T>(first: T | (() => T)): [T, SharedSetter<T>] {
  const [state, set] = useWatchableState(first)
  return [useWatched(state), set]
}

// biome-ignore lint/suspicious/noExplicitAny: commands take whatever arguments they declare
type Commands = Record<string, (...args: any[]) => unknown>

/** Functions called in events, with a lasting identity and the latest closure. */
export function useCommands<T extends Commands>(commands: T): T {
  const [lasting] = useState(() => {
    const latest = { current: commands }
    const stable = {} as T
    for (const name of Object.keys(commands) as (keyof T)[]) {
      stable[name] = ((...args: unknown[]) => latest.current[name]?.(...args)) as T[typeof name]
    }
    return { latest, stable }
  })
  useInsertionEffect(() => {
    lasting.latest.current = commands
  })
  return lasting.stable
}
