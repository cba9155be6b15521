import { isResetInProgress } from './resetFlag'
import type { TextStore } from './textStore'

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
const lastWriteKey = 'dar-adarave-last-write'
let lastSeenWrite: string | null = null
let othersTurn = 0

/** Stays the same for as long as no other window has written. */
export function turnOfOthers(): number {
  const lastWrite = readText(lastWriteKey)
  if (lastWrite === null || lastWrite !== lastSeenWrite) othersTurn++
  lastSeenWrite = lastWrite
  return othersTurn
}

function nameWrite(): void {
  turnOfOthers()
  lastSeenWrite = String(Math.random())
  try {
    localStorage.setItem(lastWriteKey, lastSeenWrite)
  } catch {
    // Without a name every window looks for itself.
    localStorage.removeItem(lastWriteKey)
  }
}

function setText(key: string, text: string): void {
  localStorage.setItem(key, text)
  nameWrite()
}

function dropText(key: string): void {
  localStorage.removeItem(key)
  nameWrite()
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

/** Leaves nothing of anybody, and tells only other windows. */
export const clearStore = () => localStorage.clear()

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
    if (key === null || storageArea !== localStorage) return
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
