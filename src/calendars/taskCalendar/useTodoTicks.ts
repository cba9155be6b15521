import { fromSync, jsonSlice, parseLike, type StoredSlice, useSharedState, useWatchableState } from '../../core'
import { addDays, toDateKey } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import { listOf, text } from '../../lib/recordKinds'

/** Whether a tick is shown still. It is named by the to-do's uid, mostly with "::" and its date. */
function isRecent(tick: string, retentionDays: number, now: Date): boolean {
  const [, date] = tick.match(/::(\d{4}-\d\d-\d\d)$/) ?? []
  return !date || retentionDays <= 0 || date >= addDays(toDateKey(now), -retentionDays)
}

/** Which to-dos of calendars are done, and when each was ticked or opened again: between two devices the later holds. */
export function useTodoTicks(retentionDays: () => number) {
  const [completedTaskUids, setCompletedTaskUids] = useSharedState<ReadonlySet<string>>(new Set())
  const [, setTimes] = useWatchableState<Record<string, string>>({})

  const takeUids = (uids: unknown) => setCompletedTaskUids(fromSync(new Set(listOf(text)(uids))))
  const recent = (ticks: Iterable<string>) => {
    const now = new Date()
    return [...ticks].filter(tick => isRecent(tick, retentionDays(), now))
  }
  const uidsSlice: StoredSlice = {
    key: 'dar-adarave-task-completed-uids',
    now: setCompletedTaskUids.now,
    text: (uids: ReadonlySet<string> = setCompletedTaskUids.now()) => JSON.stringify(recent(uids)),
    load: stored => takeUids(parseLike(stored, [])),
    take: takeUids,
  }
  const timesSlice: StoredSlice = {
    ...jsonSlice('dar-adarave-task-completed-uid-timestamps', setTimes),
    text: (times: Record<string, string> = setTimes.now()) =>
      JSON.stringify(Object.fromEntries(recent(Object.keys(times)).map(tick => [tick, times[tick]]))),
  }

  return {
    completedTaskUids,
    setCompletedTaskUids,
    noteTick(tick: string, completed: boolean) {
      setCompletedTaskUids(ticks => new Set([...ticks].filter(other => other !== tick).concat(completed ? tick : [])))
      setTimes(times => ({ ...times, [tick]: stampAfter(new Date(), times[tick]) }))
    },
    slices: [uidsSlice, timesSlice],
  }
}
