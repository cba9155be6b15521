/*
 * Removes from the sync data what habits fed by a health app have logged: their ids are collected
 * first, then filter both the counts and the timestamps.
 */
import type { SyncData } from '../merge/syncData'

type ByHabit = Record<string, unknown>

const without = (entries: ByHabit, isOut: (key: string) => boolean) =>
  Object.fromEntries(Object.entries(entries).filter(([key]) => !isOut(key)))

function healthHabitIds(habits: unknown): Set<string> {
  const fed = ((habits ?? []) as { id: unknown; source?: string }[]).filter(({ source }) =>
    ['healthKit', 'healthConnect'].includes(source ?? ''),
  )
  // Object keys are strings, so an id of 7 has to become '7' to be found.
  return new Set(fed.map(({ id }) => String(id)))
}

/** The data without what a health app has counted for habits. The same object when there is nothing of it. */
export function stripHealthSourcedLogs(data: SyncData): SyncData {
  const ids = healthHabitIds(data.habits)
  if (ids.size === 0 || !data.habitLogs) return data
  const days = Object.entries(data.habitLogs as Record<string, ByHabit>)
  // A day whose counts all go stays as an empty object.
  const stripped: SyncData = {
    ...data,
    habitLogs: Object.fromEntries(days.map(([date, counts]) => [date, without(counts, id => ids.has(id))])),
  }
  // The cut is at the first colon: '2026-03-10:7' gives '7'.
  if (data.habitLogTimestamps) {
    // "date:habit id"
    const isOut = (cell: string) => ids.has(cell.slice(cell.indexOf(':') + 1))
    stripped.habitLogTimestamps = without(data.habitLogTimestamps as ByHabit, isOut)
  }
  return stripped
}
