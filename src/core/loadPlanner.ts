import type { TextStore } from '../platform/textStore'
import type { StoredSlice } from './storedSlice'

/** The local store as loading and saving see it. */
export interface PlannerStore extends TextStore {
  /** Moves an unreadable text out of the way; false when there is no room for it. */
  setAside(key: string): boolean
}

interface KnownText {
  /** Last read or written in this window. */
  text: string | null
  /** The state's value when it was last saved, and the text that it gave. */
  saved?: { value: unknown; text: string | null }
}
export type KnownTexts = Map<string, KnownText>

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
