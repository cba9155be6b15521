/*
 * Keeps the habits, their daily counts and the time at which each count last changed, and
 * describes how each is stored. Habits and counts are separate: a count is found by date and habit
 * id, so it outlasts a deleted habit. Changes start from the setters' `now()`, not from the
 * rendered values, and every change of a count made by the commands here goes through `setCount`,
 * which stamps it. Streaks and today's counts are derived from the two on render.
 */
import { useCallback, useMemo } from 'react'
import { jsonSlice, type PlayUISound, readFeatureSwitch, useCommands, useSharedState } from '../core'
import { toDateKey } from '../lib/civilDate'
import { stampAfter } from '../lib/mergeStamp'
import { listOf, mapOf, text } from '../lib/recordKinds'
import { recordTombstones } from '../platform/tombstones'
import {
  type Habit,
  type HabitFields,
  type HabitLogs,
  type HabitLogTimestamps,
  habitCount,
  habitKind,
  habitLogsKind,
  habitStreak,
  newHabit,
  withHabitChanges,
  withHabitCount,
  withScheduledDays,
} from './habits'

const habitsKey = 'dar-adarave-habits'
const enabledKey = 'dar-adarave-habits-enabled'
const deletedIdsKey = 'dar-adarave-deleted-habit-ids'

interface HabitsInput {
  /** The date of the application's clock. */
  today: string
  /** The user to whom new habits belong, in a household of several. */
  owner: string | null
  playUISound: PlayUISound
}

export function useHabits({ today, owner, playUISound }: HabitsInput) {
  const [habits, setHabits] = useSharedState<Habit[]>([])
  const [habitLogs, setHabitLogs] = useSharedState<HabitLogs>({})
  const [, setHabitLogTimestamps] = useSharedState<HabitLogTimestamps>({})
  /** The date whose habits are summed up; null while none is. */
  const [habitDayPopup, setHabitDayPopup] = useSharedState<string | null>(null)
  const [habitsEnabled, setHabitsEnabled] = useSharedState(() => readFeatureSwitch(enabledKey, [habitsKey]))

  // Archived habits drop out here, and so out of the streaks too, but stay in `habits` and in the
  // store.
  const activeHabits = useMemo(() => habits.filter(habit => !habit.archived), [habits])
  const habitStreaks = useMemo(
    () => Object.fromEntries(activeHabits.map(habit => [habit.id, habitStreak(habit, habitLogs, today)])),
    [activeHabits, habitLogs, today],
  )
  const getTodayHabitCount = useCallback((id: string) => habitCount(habitLogs, today, id), [habitLogs, today])

  const changeHabit = (id: string, changes: Partial<Habit>) =>
    setHabits(withHabitChanges(setHabits.now(), id, changes, new Date()))

  /** Merges take each count from the side that changed it last. */
  function setCount(id: string, count: number, date: string) {
    // One stamp for each date and habit, such as `2026-03-11:h1`, so two devices that count
    // different habits on one day don't overwrite each other.
    const cell = `${date}:${id}`
    const stamps = setHabitLogTimestamps.now()
    setHabitLogs(withHabitCount(setHabitLogs.now(), date, id, count))
    // The earlier stamp is passed along so that the new one can be placed after it, even if this
    // device's clock is behind.
    setHabitLogTimestamps({ ...stamps, [cell]: stampAfter(new Date(), stamps[cell]) })
  }

  const commands = useCommands({
    addHabit: (fields: HabitFields) =>
      setHabits([...setHabits.now(), newHabit(fields, owner, crypto.randomUUID(), new Date())]),
    updateHabit: changeHabit,
    archiveHabit: (id: string) => changeHabit(id, { archived: true }),
    /** Its counts stay. False when the store has no room for the deletion: the habit stays too. */
    deleteHabit(id: string): boolean {
      const habit = setHabits.now().find(other => other.id === id)
      // The deletion is recorded before the habit goes. The other way round, a full store would
      // leave it removed here with no trace of that for a merge.
      if (!recordTombstones(deletedIdsKey, [{ id, lastModified: habit?.lastModified }], new Date())) return false
      // Compared by identity; for an unknown id `habit` is undefined and the list keeps all its
      // entries.
      setHabits(setHabits.now().filter(other => other !== habit))
      return true
    },
    // The default is worked out at each call, so a page left open past midnight counts for the new
    // date.
    setHabitCount: (id: string, count: number, date = toDateKey(new Date())) => setCount(id, count, date),
    incrementHabit(id: string) {
      const date = toDateKey(new Date())
      playUISound('click')
      // Reads the current logs, so two quick presses on a count of 3 give 5, not 4 twice.
      setCount(id, habitCount(setHabitLogs.now(), date, id) + 1, date)
    },
  })

  return {
    habits,
    setHabits,
    habitLogs,
    setHabitLogs,
    habitsEnabled,
    setHabitsEnabled,
    habitDayPopup,
    setHabitDayPopup,
    activeHabits,
    habitStreaks,
    getTodayHabitCount,
    ...commands,
    slices: [
      jsonSlice(habitsKey, setHabits, {
        deletedIds: deletedIdsKey,
        kind: listOf(habitKind),
        complete: withScheduledDays,
      }),
      jsonSlice('dar-adarave-habit-logs', setHabitLogs, { kind: habitLogsKind }),
      jsonSlice('dar-adarave-habit-log-timestamps', setHabitLogTimestamps, { kind: mapOf(text) }),
      jsonSlice(enabledKey, setHabitsEnabled),
    ],
  }
}
