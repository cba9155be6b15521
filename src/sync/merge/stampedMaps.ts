/*
 * Merges maps whose values carry no time themselves: for each entry the two sides' stamps, kept in
 * separate maps, are compared first, and the values decide only when neither stamp is later. Habit
 * counts go through `mergeEntries` by date and then through `mergeDay` by habit, while
 * `mergeTimestampedMap` walks over the keys of both sides itself and works out which side has
 * changed.
 */
import { mergeEntries } from '../../lib/mergeLists'
import { isLaterStamp } from '../../lib/mergeStamp'

// Maps whose entries have their stamps in a map of their own.

type Stamps = Record<string, string>

/** Of each entry the later instant. */
export const mergeStamps = (local: Stamps, remote: Stamps) =>
  mergeEntries(local, remote, (own, theirs) => (isLaterStamp(theirs, own) ? theirs : own))

type Counts = Record<string, number>

function mergeDay(date: string, own: Counts, theirs: Counts, localStamps: Stamps, remoteStamps: Stamps): Counts {
  const counts = Object.keys({ ...own, ...theirs }).map(id => {
    const cell = `${date}:${id}`
    const [ownStamp, theirStamp] = [localStamps[cell], remoteStamps[cell]]
    // The later side wins even where it lacks the habit: its count is then undefined, and the
    // filter at the end drops the entry instead of bringing back the other side's count.
    if (isLaterStamp(ownStamp, theirStamp)) return [id, own[id]]
    if (isLaterStamp(theirStamp, ownStamp)) return [id, theirs[id]]
    // With neither stamp later, the greater count holds and a missing one counts as 0: 2 here and
    // 3 there give 3 on both sides. It is logged only if there is a stamp.
    const [mine = 0, their = 0] = [own[id], theirs[id]]
    const count = Math.max(mine, their)
    if (ownStamp && mine !== their) {
      console.warn(
        `[habit-sync] split-brain healed at equal timestamp — ${cell}: local=${mine} remote=${their} → ${count} (ts=${ownStamp})`,
      )
    }
    return [id, count]
  })
  return Object.fromEntries(counts.filter(([, count]) => count !== undefined))
}

/** Counts by date and habit, with stamps by "date:habit id". */
export function mergeHabitLogs(
  localLogs: Record<string, Counts>,
  remoteLogs: Record<string, Counts>,
  localTimestamps: Stamps,
  remoteTimestamps: Stamps,
) {
  return mergeEntries(localLogs, remoteLogs, (own, theirs, date) =>
    mergeDay(date, own, theirs, localTimestamps, remoteTimestamps),
  )
}

/** What was done or taken back later holds; without a difference, what was done. */
export function mergeTimestampedMap(
  localMap: Record<string, string>,
  remoteMap: Record<string, string>,
  localTimestamps: Stamps,
  remoteTimestamps: Stamps,
) {
  const merged = new Map<string, string>()
  let [localChanged, remoteChanged] = [false, false]
  for (const key of Object.keys({ ...localMap, ...remoteMap })) {
    const [own, theirs] = [localMap[key], remoteMap[key]]
    const isOwnLater = isLaterStamp(localTimestamps[key], remoteTimestamps[key])
    const isOwnEarlier = isLaterStamp(remoteTimestamps[key], localTimestamps[key])
    // An entry that only one side has survives here, since without a later stamp its absence
    // doesn't prove that it was taken back.
    const greater = theirs === undefined || (own !== undefined && own > theirs) ? own : theirs
    const value = isOwnLater ? own : isOwnEarlier ? theirs : greater
    if (value !== undefined) merged.set(key, value)
    // Where a stamp decided, a side has changed if its value is another one. Otherwise only
    // presence counts: "a" against "b" merges to "b" and marks neither side.
    const differs = (side: string | undefined) =>
      isOwnLater || isOwnEarlier ? side !== value : (side === undefined) !== (value === undefined)
    localChanged ||= differs(own)
    remoteChanged ||= differs(theirs)
  }
  return { merged: Object.fromEntries(merged), localChanged, remoteChanged }
}
