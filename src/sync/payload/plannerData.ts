import { parseLike } from '../../core'
import { sameData } from '../../lib/canonicalJson'
import { localMidnightIso, toDateKey } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import { noteSynced } from '../../obsidian'
import { setAside } from '../../platform/setAside'
import { type TextStore, writeTogether } from '../../platform/textStore'
import { giveNewIds, type Task } from '../../tasks'
import { noteOthersPlans } from '../beforeImport'
import { notesOf, type SyncData } from '../merge/syncData'
import { tombstoneFence } from '../merge/tombstones'
import { renamedSince, withoutRetired } from '../retiredLists'
import { noteEdits } from '../sharedFile'
import { type PlannerPart, payloadTable, type SliceRow, type StoredRow } from './payloadTable'

interface SyncPayload {
  version: 2
  lastModified: string
  data: SyncData
}

const isStored = (row: SliceRow | StoredRow): row is StoredRow => 'stored' in row

/** Whether nothing has changed between two readings of one planner. */
export const isSameReading = (one: SyncData, other: SyncData) => Object.keys(one).every(key => one[key] === other[key])

/**
 * Today's routines are those of one day: another day's stay with the device that they come from. A tick of another day goes
 * for good: its stamp beats the copies that others have.
 */
function ofToday(data: SyncData, now: Date): SyncData {
  const { routinesDate, todayRoutines, routineCompletions, routineCompletionTimestamps, ...others } = data
  const today = toDateKey(now)
  if (routinesDate !== today) return others
  const ticks = Object.entries((routineCompletions ?? {}) as Record<string, string>)
  const stamps = (routineCompletionTimestamps ?? {}) as Record<string, string>
  const over = ticks.filter(([, date]) => date !== today)
  if (over.length === 0) return data
  const midnight = new Date(localMidnightIso(now))
  const cleared = Object.fromEntries(over.map(([id]) => [id, stampAfter(midnight, stamps[id])]))
  return {
    ...data,
    routineCompletions: Object.fromEntries(ticks.filter(([, date]) => date === today)),
    routineCompletionTimestamps: { ...stamps, ...cleared },
  }
}

export type PlannerData = ReturnType<typeof createPlannerData>

/** The planner as other devices know it, and the one door through which their data come in. */
export function createPlannerData(slices: PlannerPart[], store: TextStore) {
  const byKey = new Map(slices.map(slice => [slice.key, slice]))
  const parsed = new Map<string, { text: string | null; value: unknown }>()

  function sliceOf(key: string): PlannerPart {
    const slice = byKey.get(key)
    if (!slice) throw new Error(`No slice holds ${key}`)
    return slice
  }

  /** The same object for as long as the text is the same. */
  function readStored({ stored, isBare }: StoredRow): unknown {
    const text = store.read(stored)
    const known = parsed.get(stored)
    if (known?.text === text) return known.value
    let value: unknown = text
    try {
      if (!isBare) value = parseLike(text ?? '{}', {})
    } catch (error) {
      if (!setAside(stored)) throw error
      value = {}
    }
    parsed.set(stored, { text, value })
    return value
  }

  const readRow = (row: SliceRow | StoredRow): unknown => {
    if (isStored(row)) return readStored(row)
    const value = sliceOf(row.slice).now()
    return row.toData ? row.toData(value, sliceOf) : value
  }

  function buildSyncPayload(now: Date): SyncPayload {
    const entries = Object.entries(payloadTable).map(([key, row]) => [key, readRow(row)])
    // A part that is still being read is as if this planner had none.
    const data = Object.fromEntries(entries.filter(([, value]) => value !== undefined))
    const tombstonePrunedBefore = tombstoneFence(now.getTime()).toISOString()
    return { version: 2, lastModified: now.toISOString(), data: { ...data, tombstonePrunedBefore } }
  }

  const taskCount = ({ tasks, unscheduledTasks }: SyncData) =>
    [tasks, unscheduledTasks].reduce<number>((sum, list) => sum + (Array.isArray(list) ? list.length : 0), 0)

  return {
    buildSyncPayload,
    /** To be called as others' plans come in, also where this planner has the same already. */
    noteOthersPlans: () => noteOthersPlans(store),
    /**
     * Takes over every key that the data have. Refuses to empty a planner unless `allowEmpty` says that others mean it;
     * fails, and changes nothing, when the store has no room.
     */
    applyEngineData(data: SyncData, { allowEmpty = false, now }: { allowEmpty?: boolean; now: Date }): boolean {
      const own = buildSyncPayload(now).data
      if (!allowEmpty && taskCount(own) > 0 && taskCount(data) === 0) {
        console.error('applyEngineData aborted: remote has 0 tasks but local has', taskCount(own))
        return false
      }
      const incoming = withoutRetired(ofToday(data, now))
      const rows = Object.entries(payloadTable).filter(
        ([key]) => incoming[key] != null && !sameData(incoming[key], own[key]),
      )
      const texts = rows.flatMap(([key, row]) =>
        isStored(row) ? [[row.stored, row.isBare ? String(incoming[key]) : JSON.stringify(incoming[key])]] : [],
      )
      writeTogether(store, Object.fromEntries(texts))
      // For all other files, what comes in is as if it had been typed here.
      noteEdits(store, own, incoming)
      noteSynced(store, notesOf(own), notesOf(incoming), now)
      for (const [key, row] of rows) {
        if (isStored(row)) continue
        sliceOf(row.slice).take(row.fromData ? row.fromData(incoming[key], sliceOf, incoming) : incoming[key])
      }
      const present = { ...own, ...incoming }
      const renamed = renamedSince(own, present)
      if (renamed.length > 0) giveNewIds(renamed, [present.tasks, present.unscheduledTasks].flat() as Task[])
      return true
    },
  }
}
