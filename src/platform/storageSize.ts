import { readText, storedKeys, unobservedStore } from './localStore'

// How much of the browser's local store the planner uses, and by what.

export interface StorageEntry {
  key: string
  bytes: number
  /** How many records the entry holds, where it is a part of the task list. */
  count?: number
}

/** What browsers allow, about. */
export const storeQuota = 5 * 1024 * 1024
export const isNearlyFull = (bytes: number) => bytes > 4 * 1024 * 1024

const trialKey = 'dar-adarave-room-trial'
/** In characters, for what the user types next. Small changes need less. */
const reserve = 200_000

/**
 * Whether a list may take the place of another without filling the store: then nothing typed would be saved any more.
 * `along`: how many characters more have to fit, if need be into the reserve.
 */
export function hasRoomFor(list: object[], replaced: object[], along = 0): boolean {
  const growth = JSON.stringify(list).length - JSON.stringify(replaced).length
  const needed = growth + Math.max(along, Math.min(growth, reserve))
  if (needed <= 0) return true
  try {
    unobservedStore.write(trialKey, ' '.repeat(needed))
    return true
  } catch {
    return false
  } finally {
    unobservedStore.remove(trialKey)
  }
}

const taskListKey = 'dar-adarave-tasks'
const bytesOf = (...texts: string[]) => texts.reduce((length, text) => length + text.length, 0) * 2

/** The user's own tasks and the imported calendar items; null when the text is no list. */
function taskListParts(text: string): StorageEntry[] | null {
  try {
    const tasks: { imported?: boolean }[] = JSON.parse(text)
    const own = tasks.filter(task => !task.imported)
    const ownBytes = bytesOf(taskListKey, JSON.stringify(own))
    return [
      { key: `${taskListKey}:user`, bytes: ownBytes, count: own.length },
      {
        key: `${taskListKey}:imported`,
        bytes: bytesOf(taskListKey, text) - ownBytes,
        count: tasks.length - own.length,
      },
    ].filter(part => part.count > 0)
  } catch {
    return null
  }
}

/** The store's entries, largest first. */
export function measureLocalStorage(): { totalBytes: number; entries: StorageEntry[] } {
  let totalBytes = 0
  const entries = storedKeys().flatMap(key => {
    const text = readText(key) ?? ''
    const bytes = bytesOf(key, text)
    totalBytes += bytes
    return (key === taskListKey && taskListParts(text)) || [{ key, bytes }]
  })
  return { totalBytes, entries: entries.sort((a, b) => b.bytes - a.bytes) }
}

/** What the page's databases take; null where the browser doesn't tell. */
export async function measureDatabases(): Promise<number | null> {
  try {
    const estimate: StorageEstimate & { usageDetails?: { indexedDB?: number } } = await navigator.storage.estimate()
    return estimate.usageDetails?.indexedDB ?? null
  } catch {
    return null
  }
}
