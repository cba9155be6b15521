import { writeTogether } from '../platform/textStore'
import type { KnownTexts, PlannerStore } from './loadPlanner'
import { takeOver } from './otherWindows'
import { isFromSync, type StoredSlice } from './storedSlice'

export interface SaveReport {
  written: boolean
  /** What was written was changed by the user. */
  edited: boolean
  /** The store had no room for something. It counts as changed still, and the next save tries again. */
  full: boolean
  /** The keys whose change could not be written. */
  unsaved: string[]
  /** An unreadable text was found and set aside. */
  setAside: boolean
}

const isFull = (error: unknown) =>
  error instanceof Error && ['QuotaExceededError', 'NS_ERROR_DOM_QUOTA_REACHED'].includes(error.name)

/** Lists that share their deleted ids are written together. */
export function unitsOf(slices: StoredSlice[]): StoredSlice[][] {
  const units = new Map<string, StoredSlice[]>()
  for (const slice of slices) {
    const unit = slice.deletedIds ?? slice.key
    units.set(unit, [...(units.get(unit) ?? []), slice])
  }
  return [...units.values()]
}

/** A list that is only saved along with another has the text that it had. */
function stateOf({ key, now, text }: StoredSlice, known: KnownTexts) {
  const saved = known.get(key)?.saved
  return { key, value: now(), text: saved && saved.value === now() ? saved.text : text() }
}

/** Stores every slice whose state has changed since it was last loaded or saved. */
export function savePlanner(slices: StoredSlice[], store: PlannerStore, known: KnownTexts): SaveReport {
  const report: SaveReport = { written: false, edited: false, full: false, unsaved: [], setAside: false }
  for (const unit of unitsOf(slices)) {
    const changed = unit.filter(slice => slice.now() !== known.get(slice.key)?.saved?.value)
    if (changed.length === 0) continue
    const isEdit = changed.some(slice => !slice.deviceOnly && !isFromSync(slice.now()))
    try {
      if (takeOver(unit, store, known)) report.setAside = true
      const states = unit.map(slice => stateOf(slice, known))
      const writes = states.filter(({ key, text }) => text !== null && text !== store.read(key))
      writeTogether(store, Object.fromEntries(writes.map(({ key, text }) => [key, text])))
      for (const { key, value, text } of states) {
        // The store's own copy of the text: no second one is kept, and the next comparison is over at once.
        const stored = store.read(key)
        known.set(key, { text: stored, saved: { value, text: text === null ? null : stored } })
      }
      if (writes.length > 0) {
        report.written = true
        report.edited ||= isEdit
      }
    } catch (error) {
      const keys = unit.map(slice => slice.key)
      console.error('Error saving data:', keys.join(', '), error)
      report.unsaved.push(...keys)
      report.full ||= isFull(error)
    }
  }
  return report
}
