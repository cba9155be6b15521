import type { StoredSlice } from '../../core/storedSlice'
import type { TextStore } from '../../platform/textStore'

/** The local store as loading and saving see it. */
export interface PlannerStore extends TextStore {
  /** `previous` answers the text that is replaced. */
  write(key: string, text: string, previous?: () => string | null): void
  /** Moves an unreadable text out of the way; false when there is no room for it. */
  setAside(key: string): boolean
  /** Keeps records that can't be shown; false when there is no room for them. */
  setRecordsAside(key: string, records: unknown[]): boolean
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

/** Sets records aside that can't be shown. Answers whether there are any; fails when there is no room for them. */
export function keepLeftOut({ key }: StoredSlice, leftOut: unknown[], store: PlannerStore): boolean {
  if (leftOut.length === 0) return false
  if (store.setRecordsAside(key, leftOut)) return true
  throw new DOMException(`No room to set records of ${key} aside`, 'QuotaExceededError')
}

/**
 * Fills the state from the store. What can't be read leaves its state as it is and counts as unknown, so that the first
 * save sets it aside. Answers whether single records were set aside.
 */
export function loadPlanner(slices: StoredSlice[], store: PlannerStore, known: KnownTexts): boolean {
  let hasOddRecords = false
  for (const slice of slices) {
    const text = store.read(slice.key)
    known.set(slice.key, { text: () => null })
    if (text === null) continue
    const leftOut: unknown[] = []
    try {
      slice.load(text, leftOut)
      if (keepLeftOut(slice, leftOut, store)) hasOddRecords = true
      known.set(slice.key, { text: () => text })
    } catch (error) {
      console.error('Unreadable stored data:', slice.key, error)
    }
  }
  return hasOddRecords
}
