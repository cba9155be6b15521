import {
  createContext,
  type ReactNode,
  startTransition,
  useContext,
  useInsertionEffect,
  useLayoutEffect,
  useReducer,
  useState,
  useSyncExternalStore,
} from 'react'
import { flushSync } from 'react-dom'
import { sameEntries } from '../lib/sameEntries'

// Contexts with hundreds of members, of which a key press changes two. A screen takes members by name and draws
// again only when one of these has changed.

type Plain = string | number | boolean | null | undefined

/** A list is made anew each time, but holds the same records until one of them changes. */
const isSameAnswer = (one: unknown, other: unknown) =>
  Array.isArray(one) && Array.isArray(other) ? sameEntries(one, other) : Object.is(one, other)

type Check = () => void

interface Box<T extends object> {
  record: T
  /** Who takes each member, so that a change passes by the thousands of others in a long list. */
  readers: Map<PropertyKey, Set<Check>>
  /** The members whose readers have yet to be asked. */
  changed: Set<PropertyKey>
  /** The boxes of the screens in here that may rest: each gets the record from this one. */
  inner: Set<Box<T>>
  isResting: boolean
}

const newBox = <T extends object>(record: T): Box<T> => ({
  record,
  readers: new Map(),
  changed: new Set(),
  inner: new Set(),
  isResting: false,
})

function putRecord<T extends object>(box: Box<T>, record: T) {
  for (const inner of box.inner) if (!inner.isResting) putRecord(inner, record)
  for (const member of box.readers.keys()) {
    if (!Object.is(Reflect.get(box.record, member), Reflect.get(record, member))) box.changed.add(member)
  }
  box.record = record
}

function askReaders<T extends object>({ readers, changed, inner }: Box<T>) {
  const checks = new Set([...changed].flatMap(member => [...(readers.get(member) ?? [])]))
  changed.clear()
  for (const check of checks) check()
  for (const box of inner) askReaders(box)
}

/** What one drawing of a screen takes from the box. */
function makeReader<T extends object>(box: Box<T>) {
  const taken = new Map<PropertyKey, unknown>()
  /** What was first taken after the drawing, as in an event: the drawing has no moment of it, so it is always of now. */
  const late = new Set<PropertyKey>()
  const drawn = box.record
  let listener: Check | undefined

  function listenTo(member: PropertyKey, check: Check) {
    const checks = box.readers.get(member)
    if (checks) checks.add(check)
    else box.readers.set(member, new Set([check]))
  }
  return {
    /** The present record, which notes what is taken from it. */
    read: () =>
      new Proxy(box.record, {
        get(record, member) {
          if (listener && !taken.has(member)) {
            listenTo(member, listener)
            late.add(member)
          }
          const value = Reflect.get(late.has(member) ? box.record : record, member)
          taken.set(member, value)
          return value
        },
      }),
    isOutdated() {
      for (const [member, seen] of taken) if (!Object.is(Reflect.get(box.record, member), seen)) return true
      return false
    },
    listen(check: Check) {
      const ask = () => {
        if (box.record !== drawn) check()
      }
      listener = ask
      for (const member of taken.keys()) listenTo(member, ask)
      ask()
      return () => {
        listener = undefined
        for (const member of taken.keys()) box.readers.get(member)?.delete(ask)
      }
    },
  }
}

interface Later {
  /** The drawings that are yet to come. */
  late: Set<() => void>
  isPutOff(): boolean
}
const NextFrameContext = createContext<Later | null>(null)

interface NextFrameProps {
  /** Asked at each change. Where little hangs on it, a frame more costs a fast device more than it saves. */
  isPutOff?: Later['isPutOff']
  children: ReactNode
}
const always = () => true

/**
 * What stands in a `NextFrame` follows a change a frame later, in pieces: for what nobody looks at while it changes. Not
 * for fields, whose text would lag behind the keys. A press never meets an older moment: it would count from an old
 * number, or press a button again that is about to go. A key goes on to what has the focus then.
 */
export function NextFrame({ isPutOff = always, children }: NextFrameProps) {
  const [later] = useState((): Later => ({ late: new Set(), isPutOff }))
  const { late } = later
  const catchUp = () => {
    if (late.size > 0) flushSync(() => late.forEach(draw => void draw()))
  }
  return (
    <NextFrameContext value={later}>
      <div className="contents" onKeyDownCapture={catchUp} onClickCapture={catchUp} onContextMenuCapture={catchUp}>
        {children}
      </div>
    </NextFrameContext>
  )
}

interface RestProps<T> {
  isResting: boolean
  /** Members that the resting screen sees with these values, whatever they were. */
  whileResting?: Partial<T>
  children: ReactNode
}

/**
 * A provider and its readers. The provider puts the present record into a lasting box while it draws, so that a child
 * drawn in the same pass never sees two moments; afterwards it asks the readers of the members that have changed.
 */
export function createMembers<T extends object>(name: string) {
  const Context = createContext<Box<T> | null>(null)
  type Reader = ReturnType<typeof makeReader<T>>

  function Provider({ value, children }: { value: T; children: ReactNode }) {
    const [box] = useState(() => newBox(value))
    putRecord(box, value)
    useLayoutEffect(() => askReaders(box))
    return <Context value={box}>{children}</Context>
  }

  function useBox(): Box<T> {
    const box = useContext(Context)
    if (!box) throw new Error(`${name} is read outside its provider`)
    return box
  }

  /** A screen that stays while another covers it: until it is back, it sees nothing change, and costs nothing. */
  function Rest({ isResting, whileResting, children }: RestProps<T>) {
    const outer = useBox()
    const [box] = useState(() => newBox(outer.record))
    if (!isResting) putRecord(box, outer.record)
    else if (!box.isResting) putRecord(box, { ...outer.record, ...whileResting })
    box.isResting = isResting
    useLayoutEffect(() => {
      outer.inner.add(box)
      return () => {
        outer.inner.delete(box)
      }
    }, [outer, box])
    useLayoutEffect(() => askReaders(box))
    return <Context value={box}>{children}</Context>
  }

  /** Draws the reader again when the record is no longer as it has seen it. */
  function useRecord(hasChanged: (reader: Reader) => boolean): T {
    const box = useBox()
    const [, redraw] = useReducer((count: number) => count + 1, 0)
    const later = useContext(NextFrameContext)
    const reader = makeReader(box)
    useLayoutEffect(() => {
      const stop = reader.listen(() => {
        if (!hasChanged(reader)) return
        if (!later?.isPutOff()) return redraw()
        later.late.add(redraw)
        startTransition(redraw)
      })
      return () => {
        stop()
        later?.late.delete(redraw)
      }
    })
    return reader.read()
  }

  /** For one of many rows, which a member seldom concerns: it draws again only when the answer changes. */
  function usePart<Part extends Plain | readonly unknown[]>(pick: (record: T) => Part): Part {
    const part: Part = pick(useRecord(reader => !isSameAnswer(pick(reader.read()), part)))
    return part
  }

  const useMembers = () => useRecord(reader => reader.isOutdated())

  return [Provider, useMembers, usePart, Rest] as const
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
export interface Watchable<T> {
  now(): T
  subscribe(listener: () => void): () => void
}

export function makeCell<T>(first: T): [Watchable<T>, SharedSetter<T>] {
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
