import type { StoredSlice } from '../../core/storedSlice'
import type { TextStore } from '../../platform/textStore'

/** The local store as loading and saving see it. */
export interface PlannerStore extends TextStore {
  /** `previous` answers the text that is replaced. */
  write(key: string, text: string, previous?: () => string | null): void
  /** Moves an unreadable text out of the way; false when there is no room for it. */
  setAside(key: string): boolean
  /** Stays the same for as long as no other window has written. */
  turnOfOthers(): number
}

export interface KnownText {
  /** Answers the text last read or written in this window. That of a saved state is made anew: long texts weigh much. */
  text(): string | null
  /** The state's value when it was last saved, and when that was. */
  saved?: { value: unknown; turn: number }
}
export type KnownTexts = Map<string, KnownText>

/**
 * Fills the state from the store. What can't be read leaves its state as it is and counts as unknown, so that the first
 * save sets it aside.
 */
export function loadPlanner(slices: StoredSlice[], store: PlannerStore, known: KnownTexts): void {
  for (const slice of slices) {
    const text = store.read(slice.key)
    known.set(slice.key, { text: () => null })
    if (text === null) continue
    try {
      slice.load(text)
      known.set(slice.key, { text: () => text })
    } catch (error) {
      console.error('Unreadable stored data:', slice.key, error)
    }
  }
}
