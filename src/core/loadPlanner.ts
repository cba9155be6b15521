import type { StoredSlice } from './storedSlice'

/** The local store as loading and saving see it. */
export interface PlannerStore {
  read(key: string): string | null
  /** Throws when the store refuses. */
  write(key: string, text: string): void
  remove(key: string): void
  /** Moves an unreadable text out of the way; false when there is no room for it. */
  setAside(key: string): boolean
}

/** By key: the text last read or written in this window, and the state's value that it stands for. */
export type KnownTexts = Map<string, { text: string | null; value?: unknown }>

/**
 * Fills the state from the store. What can't be read leaves its state as it is and counts as unknown, so that the first
 * save sets it aside.
 */
export function loadPlanner(slices: StoredSlice[], store: PlannerStore, known: KnownTexts): void {
  for (const slice of slices) {
    const text = store.read(slice.key)
    known.set(slice.key, { text: null })
    if (text === null) continue
    try {
      slice.load(text)
      known.set(slice.key, { text })
    } catch (error) {
      console.error('Unreadable stored data:', slice.key, error)
    }
  }
}
