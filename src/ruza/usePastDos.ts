/*
 * Prepares what the ordinary views show of Dos, in steps that build on each other: records become
 * slices by date, slices and tasks become an index, and from the index come the day display and
 * the sessions of a task. While the feature is off or the records are absent, the index is null.
 * Which tasks of today have ended is worked out apart, as it changes with the clock and with
 * gestures.
 */
import { useCallback, useMemo, useState } from 'react'
import type { DoSession } from '../editing'
import { isImportedEvent, type RecurringTask, type Task, type VisibilityTest } from '../tasks'
import {
  buildPastDoIndex,
  dayDisplayWithDos,
  doSessionsByTask,
  indexRuzaSlicesByDate,
  type PastDoIndex,
  settleEnded,
  todayEndedTasks,
} from './pastDos'
import type { RuzaRecord } from './records'

interface TodayInput {
  today: string
  currentTimeMinutes: number
  getTasksForDate(date: string, applyTagFilter?: boolean): Task[]
  isVisibleForUser: VisibilityTest
  /** Whether a task is dragged or pulled. */
  isGestureActive(): boolean
}

function useTodayEnded(index: PastDoIndex | null, input: TodayInput): ReadonlySet<string> | null {
  const { today, currentTimeMinutes, getTasksForDate, isVisibleForUser } = input
  const present = useMemo(
    () =>
      index &&
      todayEndedTasks({
        dateStr: today,
        dayTasks: getTasksForDate(today, false),
        index,
        isVisibleForUser,
        nowMinute: currentTimeMinutes,
      }),
    [index, today, currentTimeMinutes, getTasksForDate, isVisibleForUser],
  )
  // Keeps the last settled set, so that settleEnded can weigh the new one against it while a task
  // is dragged or pulled.
  const [known, setKnown] = useState(present)
  const settled = known && present ? settleEnded(known, present, input.isGestureActive()) : present
  // Setting state while rendering makes React render again at once. This ends only if settleEnded
  // returns the known object itself when nothing changes.
  if (settled !== known) setKnown(settled)
  return settled?.ids ?? null
}

interface PastDosInput extends TodayInput {
  ruzaEnabled: boolean
  shownRuzaRecords: RuzaRecord[] | undefined
  tasks: Task[]
  unscheduledTasks: Task[]
  expandedRecurringTasks: Task[]
  recurringTasks: RecurringTask[]
  filterByTags(items: Task[]): Task[]
}

/**
 * Shared by all tasks without sessions, so its identity is stable; callers must not change it.
 */
const noSessions: DoSession[] = []

/** What the ordinary views show of the ledger. */
export function usePastDos(input: PastDosInput) {
  const {
    ruzaEnabled,
    shownRuzaRecords: records,
    tasks,
    unscheduledTasks,
    expandedRecurringTasks,
    recurringTasks,
  } = input
  const { today: todayStr, getTasksForDate, isVisibleForUser, filterByTags } = input
  // Depends on the records alone, so a changed task rebuilds the index but not the slices.
  const slices = useMemo(() => (ruzaEnabled && records ? indexRuzaSlicesByDate(records) : null), [ruzaEnabled, records])
  const pastDayIndex = useMemo(() => {
    if (!slices) return null
    const taskLookup = [...tasks, ...unscheduledTasks, ...expandedRecurringTasks]
    return buildPastDoIndex(slices, { taskLookup, recurringTasks })
  }, [slices, tasks, unscheduledTasks, expandedRecurringTasks, recurringTasks])
  const todayEnded = useTodayEnded(pastDayIndex, input)

  const getDayDisplayForDate = useCallback(
    (dateStr: string, applyTagFilter = true) =>
      dayDisplayWithDos({
        dateStr,
        todayStr,
        dayTasks: getTasksForDate(dateStr, applyTagFilter),
        index: pastDayIndex,
        isVisibleForUser,
        tagFilter: applyTagFilter ? filterByTags : null,
        todayEnded,
      }),
    [todayStr, getTasksForDate, pastDayIndex, isVisibleForUser, filterByTags, todayEnded],
  )
  // The cache of days lives in this closure. A new index or visibility test makes a new one, so
  // old sessions can't remain.
  const getDoSessionsForTask = useMemo(() => {
    const days = new Map<string, Map<string, DoSession[]>>()
    return (task: Task): DoSession[] => {
      const { id, date: dateStr } = task
      if (!pastDayIndex || !dateStr || isImportedEvent(task)) return noSessions
      // A day is worked out once, when the first of its tasks asks; the others read from the same
      // map.
      const sessions = days.get(dateStr) ?? doSessionsByTask({ dateStr, index: pastDayIndex, isVisibleForUser })
      days.set(dateStr, sessions)
      return sessions.get(String(id)) ?? noSessions
    }
  }, [pastDayIndex, isVisibleForUser])
  return { getDayDisplayForDate, getDoSessionsForTask }
}
