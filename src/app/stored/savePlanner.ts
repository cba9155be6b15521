import { withoutEscapes } from '../../core/jsonText'
import { isFromSync, type StoredSlice } from '../../core/storedSlice'
import { isMap } from '../../lib/isMap'
import { isFull, writeTogether } from '../../platform/textStore'
import type { KnownText, KnownTexts, PlannerStore } from './loadPlanner'
import { takeOver } from './otherWindows'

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

/** Lists that share their deleted ids are written together. */
export function unitsOf(slices: StoredSlice[]): StoredSlice[][] {
  const units = new Map<string, StoredSlice[]>()
  for (const slice of slices) {
    const unit = slice.deletedIds ?? slice.key
    units.set(unit, [...(units.get(unit) ?? []), slice])
  }
  return [...units.values()]
}

/** A function of its own, so that the text that was just written doesn't live on in its closure. */
const savedText = ({ text }: StoredSlice, value: unknown, turn: number): KnownText => ({
  text: () => text(value),
  saved: { value, turn },
})

/** Writes what the slices make of their states. Answers whether anything was new to the store. */
function writeSlices(slices: StoredSlice[], store: PlannerStore, known: KnownTexts): boolean {
  // Made once: that of a map with years of notes takes its time.
  const texts = slices.map(slice => ({ key: slice.key, text: slice.text() }))
  const writes = texts.flatMap(({ key, text }) => {
    const { text: previous, saved } = known.get(key) ?? { text: () => null }
    // A state that was saved before has another text now. One that was only loaded may still have the same.
    return text === null || (!saved && text === previous()) ? [] : { key, text, previous }
  })
  function write(shape: (text: string) => string) {
    const [first] = writes
    if (first && writes.length === 1) store.write(first.key, shape(first.text), first.previous)
    else writeTogether(store, Object.fromEntries(writes.map(({ key, text }) => [key, shape(text)])))
  }
  try {
    write(text => text)
  } catch (error) {
    if (!isFull(error)) throw error
    write(withoutEscapes)
  }
  const emptied = texts.filter(({ key, text }) => text === null && (known.get(key)?.text() ?? null) !== null)
  for (const { key } of emptied) store.remove(key)
  return writes.length + emptied.length > 0
}

const unsavedIn =
  (known: KnownTexts) =>
  ({ key, now }: StoredSlice) =>
    now() !== known.get(key)?.saved?.value

const isOwnEdit = (slice: StoredSlice) => !slice.deviceOnly && !isFromSync(slice.now())

const longest = 200
const isLong = (value: unknown) =>
  Array.isArray(value) ? value.length > longest : isMap(value) && Object.keys(value).length > longest

/**
 * Of what is not saved yet: whether a list or map of hundreds has to be written again, and whether the user
 * has made it.
 */
export function waitingChange(slices: StoredSlice[], known: KnownTexts): { isLong: boolean; isEdit: boolean } {
  const changed = slices.filter(unsavedIn(known))
  return { isLong: changed.some(slice => isLong(slice.now())), isEdit: changed.some(isOwnEdit) }
}

/** By key, what the slices hold and the store lacks. */
export function unsavedTexts(slices: StoredSlice[], known: KnownTexts): Record<string, string> {
  const texts = slices.filter(unsavedIn(known)).map(slice => [slice.key, slice.text()])
  return Object.fromEntries(texts.filter(([key, text]) => text !== null && text !== known.get(String(key))?.text()))
}

/** Stores every slice whose state has changed since it was last loaded or saved. */
export function savePlanner(slices: StoredSlice[], store: PlannerStore, known: KnownTexts): SaveReport {
  const report: SaveReport = { written: false, edited: false, full: false, unsaved: [], setAside: false }
  const isUnsaved = unsavedIn(known)
  // A sync that brings no news asks several times.
  if (!slices.some(isUnsaved)) return report
  for (const unit of unitsOf(slices)) {
    const changed = unit.filter(isUnsaved)
    if (changed.length === 0) continue
    const isEdit = changed.some(isOwnEdit)
    try {
      const turn = store.turnOfOthers()
      if (takeOver(unit, store, known)) report.setAside = true
      if (writeSlices(unit.filter(isUnsaved), store, known)) {
        report.written = true
        report.edited ||= isEdit
      }
      for (const slice of unit) known.set(slice.key, savedText(slice, slice.now(), turn))
    } catch (error) {
      const keys = unit.map(slice => slice.key)
      console.error('Error saving data:', keys.join(', '), error)
      report.unsaved.push(...keys)
      report.full ||= isFull(error)
    }
  }
  return report
}
