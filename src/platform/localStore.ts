import { isResetInProgress } from './resetFlag'
import { type TextStore, writeTogether } from './textStore'

// The one place that touches the browser's local store. Everything that the planner keeps goes through here.

export interface StoreChange {
  key: string
  text: string | null
  previous(): string | null
}

const observers = new Set<(change: StoreChange) => void>()
let refusals = [isResetInProgress]

export function readText(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

export function storedKeys(): string[] {
  try {
    return Object.keys(localStorage)
  } catch {
    return []
  }
}

/** Names the last write of any window: a quick look in place of reading and comparing long texts. */
export const lastWriteKey = 'dar-adarave-last-write'
let lastSeenWrite: string | null = null
let othersTurn = 0

/** The store's own name, and a number that grows with each write. */
export type WriteName = [store: string, count: number]

/** Null for a store without a name. The number of an earlier version names a store that has not counted yet. */
export function lastWrite(): WriteName | null {
  const [store, count = 0] = readText(lastWriteKey)?.split(' ') ?? []
  return store ? [store, Number(count)] : null
}

/** Stays the same for as long as no other window has written. */
export function turnOfOthers(): number {
  const lastWrite = readText(lastWriteKey)
  if (lastWrite === null || lastWrite !== lastSeenWrite) othersTurn++
  lastSeenWrite = lastWrite
  return othersTurn
}

function nameWrite(last = lastWrite()): void {
  turnOfOthers()
  const [store, count] = last ?? [Math.random(), 0]
  // A busy window doesn't know yet what others have written: only by the clock is its own write the later one. That can be set
  // back, and two may write at once.
  lastSeenWrite = `${store} ${Math.max(count + 1, Date.now()) + Math.random()}`
  try {
    localStorage.setItem(lastWriteKey, lastSeenWrite)
  } catch {
    // Without a name every window looks for itself.
    localStorage.removeItem(lastWriteKey)
  }
}

/** What was copied under the store's present name is no longer whole. */
export const beginOtherStore = () => nameWrite(null)

let hearWrite = (_key: string) => {}

/** Has somebody hear the key of each write of this window, also of those that no observer is told of. */
export function hearEachWrite(listener: typeof hearWrite): void {
  hearWrite = listener
}

function setText(key: string, text: string): void {
  localStorage.setItem(key, text)
  nameWrite()
  hearWrite(key)
}

function dropText(key: string): void {
  localStorage.removeItem(key)
  nameWrite()
  hearWrite(key)
}

/** Brings the store to a later write, of which the browser has lost the texts. Null removes a key. */
export function bringForward(texts: Record<string, string | null>, [store, count]: WriteName): void {
  const unnamed: TextStore = {
    read: readText,
    write: (key, text) => localStorage.setItem(key, text),
    remove: key => localStorage.removeItem(key),
  }
  // The name comes last: until then, a start that is broken off has all of them before it.
  writeTogether(unnamed, texts, () => unnamed.write(lastWriteKey, `${store} ${count}`))
}

/** Tells of every observed write that changed a text. Returns the function that ends it. */
export function observeStore(observer: (change: StoreChange) => void): () => void {
  observers.add(observer)
  return () => observers.delete(observer)
}

/** Adds a reason to refuse every planner write, such as the tray window. */
export function refuseWritesWhile(refusal: () => boolean): () => void {
  refusals.push(refusal)
  return () => {
    refusals = refusals.filter(other => other !== refusal)
  }
}

export const mayWrite = () => !refusals.some(refuses => refuses())

/**
 * Stores a text and tells the observers; false when writing is refused at present. Throws when the store refuses, as with
 * a full disk. Whoever knows that the text is new says what it replaces: a long text that is only read is garbage for the
 * browser to collect.
 */
export function writeText(key: string, text: string, previous?: StoreChange['previous']): boolean {
  if (!mayWrite()) return false
  const stored = previous ? undefined : readText(key)
  if (stored === text) return true
  setText(key, text)
  for (const observer of observers) observer({ key, text, previous: previous ?? (() => stored ?? null) })
  return true
}

export function removeText(key: string): void {
  const previous = readText(key)
  if (!mayWrite() || previous === null) return
  dropText(key)
  for (const observer of observers) observer({ key, text: null, previous: () => previous })
}

export const observedStore: TextStore = { read: readText, write: writeText, remove: removeText }

/** The path of whoever replaces stored data as a whole: nobody is told, and only a reset refuses. */
export const unobservedStore = {
  write(key: string, text: string): void {
    if (!isResetInProgress() && readText(key) !== text) setText(key, text)
  },
  remove(key: string): void {
    if (!isResetInProgress()) dropText(key)
  },
}

let lastBeforeErasure: WriteName | null = null

/** Leaves nothing of anybody, and tells only other windows. */
export function clearStore(): void {
  lastBeforeErasure = lastWrite()
  localStorage.clear()
}

/** By this name alone, the next start knows that all earlier texts were erased. */
export const nameErasure = () => nameWrite(lastBeforeErasure)

/**
 * The right to write of one mounted planner. Its effects may still wait when another planner takes its place:
 * a cancelled ticket writes nothing any more.
 */
export interface WriteTicket {
  write: typeof writeText
  remove: typeof removeText
  /** By key, what the planner holds and the store lacks. */
  unsavedTexts(): Record<string, string>
  readonly live: boolean
}

let liveTicket: WriteTicket | null = null

export function takeWriteTicket(unsavedTexts: WriteTicket['unsavedTexts'] = () => ({})): WriteTicket {
  const ticket: WriteTicket = {
    write: (...change) => ticket.live && writeText(...change),
    remove: key => ticket.live && removeText(key),
    unsavedTexts,
    get live() {
      return liveTicket === ticket
    },
  }
  liveTicket = ticket
  return ticket
}

/** What the mounted planner holds and the store lacks. */
export const unsavedTexts = () => liveTicket?.unsavedTexts() ?? {}

export function cancelWriteTicket(): void {
  liveTicket = null
}

/** Tells of writes made by other windows of this page. */
export function observeOtherWindows(observer: (change: Pick<StoreChange, 'key'>) => void): () => void {
  const listen = ({ key, storageArea }: StorageEvent) => {
    if (key === null || key === lastWriteKey || storageArea !== localStorage) return
    // Earlier versions of the page don't name their writes.
    othersTurn++
    observer({ key })
  }
  window.addEventListener('storage', listen)
  return () => window.removeEventListener('storage', listen)
}

/** Tells when any window has written this key. Returns the function that ends it. */
export function observeText(key: string, listener: () => void): () => void {
  const listen = (change: Pick<StoreChange, 'key'>) => change.key === key && listener()
  const ends = [observeStore(listen), observeOtherWindows(listen)]
  return () => {
    for (const end of ends) end()
  }
}

/** The planner in this window takes these keys over, too, as if another window had written them. */
export function tellOwnWindow(keys: string[]): void {
  for (const key of keys) window.dispatchEvent(new StorageEvent('storage', { key, storageArea: localStorage }))
}
