// The one place that touches the browser's local store. Everything that the planner keeps goes through here.

export interface StoreChange {
  key: string
  text: string | null
  previous: string | null
}

const observers = new Set<(change: StoreChange) => void>()
let refusals: (() => boolean)[] = []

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

/** Tells of every observed write that changed a text. Returns the function that ends it. */
export function observeStore(observer: (change: StoreChange) => void): () => void {
  observers.add(observer)
  return () => observers.delete(observer)
}

/** Adds a reason to refuse every planner write, such as the tray window or a running reset. */
export function refuseWritesWhile(refusal: () => boolean): () => void {
  refusals.push(refusal)
  return () => {
    refusals = refusals.filter(other => other !== refusal)
  }
}

export const mayWrite = () => !refusals.some(refuses => refuses())

/** Stores a text and tells the observers. Throws when the store refuses, as with a full disk. */
export function writeText(key: string, text: string): void {
  const previous = readText(key)
  if (!mayWrite() || previous === text) return
  localStorage.setItem(key, text)
  for (const observer of observers) observer({ key, text, previous })
}

export function removeText(key: string): void {
  const previous = readText(key)
  if (!mayWrite() || previous === null) return
  localStorage.removeItem(key)
  for (const observer of observers) observer({ key, text: null, previous })
}

/** The path of whoever replaces stored data as a whole: nobody is told, nothing refuses. */
export const unobservedStore = {
  write(key: string, text: string): void {
    if (readText(key) !== text) localStorage.setItem(key, text)
  },
  remove(key: string): void {
    localStorage.removeItem(key)
  },
}

/**
 * The right to write of one mounted planner. Its effects may still wait when another planner takes its place:
 * a cancelled ticket writes nothing any more.
 */
export interface WriteTicket {
  write(key: string, text: string): void
  remove(key: string): void
  readonly live: boolean
}

let liveTicket: WriteTicket | null = null

export function takeWriteTicket(): WriteTicket {
  const ticket: WriteTicket = {
    write: (key, text) => ticket.live && writeText(key, text),
    remove: key => ticket.live && removeText(key),
    get live() {
      return liveTicket === ticket
    },
  }
  liveTicket = ticket
  return ticket
}

export function cancelWriteTicket(): void {
  liveTicket = null
}

/** Tells of writes made by other windows of this page. */
export function observeOtherWindows(observer: (change: StoreChange) => void): () => void {
  const listen = (event: StorageEvent) => {
    if (event.key === null || event.storageArea !== localStorage) return
    observer({ key: event.key, text: event.newValue, previous: event.oldValue })
  }
  window.addEventListener('storage', listen)
  return () => window.removeEventListener('storage', listen)
}
