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

interface Write {
  key: string
  text: string
  before: string | null
}

/**
 * Writes all of them or none. What shrinks goes first, so that a record that moves between two lists needs no more room
 * than it had; put back in the opposite order, the old texts fit as well.
 */
function writeTogether(writes: Write[], store: PlannerStore): void {
  const growth = (write: Write) => write.text.length - (write.before?.length ?? 0)
  const done: Write[] = []
  try {
    for (const write of [...writes].sort((a, b) => growth(a) - growth(b))) {
      store.write(write.key, write.text)
      done.unshift(write)
    }
  } catch (error) {
    for (const { key, before } of done) {
      if (before === null) store.remove(key)
      else store.write(key, before)
    }
    throw error
  }
}

/** Stores every slice whose state has changed since it was last loaded or saved. */
export function savePlanner(slices: StoredSlice[], store: PlannerStore, known: KnownTexts): SaveReport {
  const report: SaveReport = { written: false, edited: false, full: false, unsaved: [], setAside: false }
  for (const unit of unitsOf(slices)) {
    const changed = unit.filter(slice => slice.now() !== known.get(slice.key)?.value)
    if (changed.length === 0) continue
    const isEdit = changed.some(slice => !slice.deviceOnly && !isFromSync(slice.now()))
    try {
      if (takeOver(unit, store, known)) report.setAside = true
      const writes = unit.flatMap(({ key, text }): Write[] => {
        const [next, before] = [text(), store.read(key)]
        return next === null || next === before ? [] : [{ key, text: next, before }]
      })
      writeTogether(writes, store)
      for (const { key, now } of unit) known.set(key, { text: store.read(key), value: now() })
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
