import { readBeforeImportNote } from '../../accounts'
import { mergeTexts, mergeWholes } from '../../core/mergeChanges'
import type { StoredSlice } from '../../core/storedSlice'
import { lazily } from '../../lib/lazily'
import { mapOf, text } from '../../lib/recordKinds'
import { readRetiredTaskIds, renamedSince } from '../../sync'
import { deletedTaskIdsKey, giveNewIds, recycleBinKey, type Task } from '../../tasks'
import { type KnownTexts, keepLeftOut, type PlannerStore } from './loadPlanner'

function readDeletedIds(unit: StoredSlice[], store: PlannerStore): Record<string, string> {
  try {
    return mapOf(text)(JSON.parse(store.read(unit[0]?.deletedIds ?? '') ?? '{}')) ?? {}
  } catch {
    return {}
  }
}

const holdsTasks = ([slice]: StoredSlice[]) => slice?.deletedIds === deletedTaskIdsKey
const tasksIn = (unit: StoredSlice[]) =>
  unit.flatMap(slice => (slice.key === recycleBinKey ? [] : slice.now())) as Task[]

/** What is open here for a task that has got another id elsewhere goes on with it. */
function tellNewIds(before: Task[], tasks: Task[]): void {
  giveNewIds(renamedSince({ tasks: before }, { tasks, retiredTaskIds: readRetiredTaskIds() }), tasks)
}

/**
 * Merges into the state of one key, or of lists that are written together, what another window has stored since they
 * were last read or written here. What can't be read or shown is set aside: the answer says whether that happened.
 */
export function takeOver(unit: StoredSlice[], store: PlannerStore, known: KnownTexts): boolean {
  const turn = store.turnOfOthers()
  if (unit.every(({ key }) => known.get(key)?.saved?.turn === turn)) return false
  const last = unit.map(({ key }) => known.get(key)?.text() ?? null)
  const stored = unit.map(({ key }) => store.read(key))
  if (stored.every((text, index) => text === last[index])) return false

  // A list that the store has lost is still known here.
  const theirs = stored.map((text, index) => text ?? (unit[index]?.clear ? null : last[index]) ?? null)
  const mine = unit.map(slice => slice.text())
  const broken: StoredSlice[] = []
  let hasOddRecords = false
  // Mended before the merge: an odd copy of a record must not take the place of a sound one.
  unit.forEach((slice, index) => {
    const text = theirs[index] ?? null
    if (text === null || text === last[index]) return
    const leftOut: unknown[] = []
    try {
      theirs[index] = slice.mended?.(text, leftOut) ?? text
    } catch {
      if (!store.setAside(slice.key)) throw new DOMException(`No room to set ${slice.key} aside`, 'QuotaExceededError')
      broken.push(slice)
      theirs[index] = last[index] ?? null
    }
    if (keepLeftOut(slice, leftOut, store)) hasOddRecords = true
  })
  const replacedAt = lazily(() => readBeforeImportNote(store)?.madeAt ?? new Date(0))
  const merged = unit.some(slice => slice.isWhole)
    ? mergeWholes([last, mine, theirs])
    : mergeTexts([last, mine, theirs], readDeletedIds(unit, store), new Date(), replacedAt)
  const before = holdsTasks(unit) ? tasksIn(unit) : null
  unit.forEach((slice, index) => {
    const text = merged[index] ?? null
    if (stored[index] !== last[index]) known.set(slice.key, { text: () => stored[index] ?? null })
    if (text === mine[index]) return
    if (text === null) slice.clear?.()
    else slice.load(text)
  })
  if (before) tellNewIds(before, tasksIn(unit))
  for (const { key } of broken) known.set(key, { text: () => null })
  return hasOddRecords || broken.length > 0
}
