import { localMidnightIso, toDateKey } from '../../lib/civilDate'
import type { DayRoutine, RoutineCompletions } from '../../lib/routineItems'
import type { TombstoneMap } from '../../tasks'

// Today's routines and their completions belong to one day. What the new day clears is stamped at local midnight, not
// when this device notices: whatever another device has done since midnight is newer and survives a merge.

const guardMs = 2000
let guardedUntil = 0

/** For a moment, what is saved does not count as an edit of the user: a new day or a start has changed it. */
export function armLocalEditGuard(now: Date): void {
  guardedUntil = now.getTime() + guardMs
}

export const isLocalEditGuardActive = (now: Date) => now.getTime() < guardedUntil

/** The removed routines and those that leave the day now. */
export function stampRemovedTodayRoutines(
  removed: TombstoneMap,
  routines: DayRoutine[],
  instant: string,
): TombstoneMap {
  const leaving = routines.flatMap(({ id }) => (id ? [[String(id), instant] as const] : []))
  return { ...removed, ...Object.fromEntries(leaving) }
}

/** The completions of today, and the stamps of all; those of a cleared completion say midnight. */
export function pruneRoutineCompletions(completions: RoutineCompletions, timestamps: TombstoneMap, now: Date) {
  const today = toDateKey(now)
  const midnight = localMidnightIso(now)
  const stampOf = (id: string) => {
    const stamp = timestamps[id]
    return completions[id] === today && stamp && stamp >= midnight ? stamp : midnight
  }
  const ids = new Set([...Object.keys(completions), ...Object.keys(timestamps)])
  return {
    completions: Object.fromEntries(Object.entries(completions).filter(([, date]) => date === today)),
    timestamps: Object.fromEntries([...ids].map(id => [id, stampOf(id)])),
  }
}
