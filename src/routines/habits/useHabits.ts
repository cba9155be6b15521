/*
 * Holds the habits, their daily counts and the stamps of those counts as shared state, and offers
 * the commands that change them. The count commands read the live values through `now()` instead
 * of those of the last render, so several calls in one event build on each other. Changes of
 * counts and the adding, deleting and claiming of habits push a step of undo. The lists, streaks
 * and today's count are derived for the views, the phone's health data feed the same counts, and
 * the slices tie the state to its storage keys.
 */
import { useCallback, useMemo, useState } from 'react'
import {
  jsonSlice,
  type PlayUISound,
  readFeatureSwitch,
  recordPresence,
  stampedSetter,
  useCommands,
  useSharedState,
} from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import { listOf, mapOf, text } from '../../lib/recordKinds'
import { type UndoStep, undoStep } from '../../lib/undoStep'
import { claimStep, type Household, unownedOf, withOwners } from '../household'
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
  withHabitMoved,
  withScheduledDays,
} from './habits'
import { useHealthData } from './useHealthData'

const habitsKey = 'dar-adarave-habits'
const enabledKey = 'dar-adarave-habits-enabled'
/**
 * Deleting and loading must use the same key, so that both see the same set of deleted ids.
 */
const deletedIdsKey = 'dar-adarave-deleted-habit-ids'

interface HabitsInput extends Household {
  /** The date of the application's clock. */
  today: string
  playUISound: PlayUISound
  pushUndoAction(step: UndoStep): void
}

export function useHabits(input: HabitsInput) {
  const { today, hrOwner, hrViewUserSyncId, hasOwner, ownedBy, managedBy, playUISound, pushUndoAction } = input
  const { isMeUnknown } = input
  const [habits, setHabits] = useSharedState<Habit[]>([])
  const [habitLogs, setHabitLogs] = useSharedState<HabitLogs>({})
  // The value itself is not rendered; `setCount` reads it through `now()`.
  const [, setHabitLogTimestamps] = useSharedState<HabitLogTimestamps>({})
  /** The date whose habits are summed up; null while none is. */
  const [habitDayPopup, setHabitDayPopup] = useSharedState<string | null>(null)
  const [habitsEnabled, setHabitsEnabled] = useSharedState(() => readFeatureSwitch(enabledKey, [habitsKey]))

  const [showHabitModal, setShowHabitModal] = useSharedState(false)
  // While it is unknown who uses the device, only habits without an owner may be fed, or one
  // person's steps could land in another's habit. The memo matters as well: `useHealthData`
  // imports again whenever this list is a new one.
  const fedHabits = useMemo(
    () => habits.filter(habit => (isMeUnknown ? !hasOwner(habit) : ownedBy(habit))),
    [habits, isMeUnknown, hasOwner, ownedBy],
  )
  const { healthPerms } = useHealthData({ fedHabits, setHabits, setHabitLogs })

  const activeHabits = useMemo(() => habits.filter(habit => !habit.archived && ownedBy(habit)), [habits, ownedBy])
  /** The habits that the manager shows. */
  const managedOf = useCallback(
    (list: Habit[]) => list.filter(habit => !habit.archived && managedBy(habit, hrViewUserSyncId)),
    [managedBy, hrViewUserSyncId],
  )
  const managedHabits = useMemo(() => managedOf(habits), [managedOf, habits])
  // Each streak walks back up to 365 days, so it is worked out again only when the habits, the
  // counts or the date change.
  const habitStreaks = useMemo(
    () => Object.fromEntries(activeHabits.map(habit => [habit.id, habitStreak(habit, habitLogs, today)])),
    [activeHabits, habitLogs, today],
  )
  const getTodayHabitCount = useCallback((id: string) => habitCount(habitLogs, today, id), [habitLogs, today])

  const changeHabit = (id: string, changes: Partial<Habit>) =>
    setHabits(withHabitChanges(setHabits.now(), id, changes, new Date()))

  /** Merges take each count from the side that changed it last. */
  function setCount(id: string, count: number, date: string) {
    // Date first, then id: the stored stamps are keyed this way, so another form would lose touch
    // with them.
    const cell = `${date}:${id}`
    const stamps = setHabitLogTimestamps.now()
    // Counts and stamps change together; a count without its new stamp would look older than it is
    // when merged.
    setHabitLogs(withHabitCount(setHabitLogs.now(), date, id, count))
    setHabitLogTimestamps({ ...stamps, [cell]: stampAfter(new Date(), stamps[cell]) })
  }

  function changeCount(id: string, count: number, date: string) {
    // A function, not a value, because undo and redo run later and must start from the count of
    // that moment.
    const present = () => habitCount(setHabitLogs.now(), date, id)
    // Undo takes back the difference: another window may have counted meanwhile.
    const difference = Math.max(0, count) - present()
    const write = (change: number) => {
      setCount(id, present() + change, date)
      return true
    }
    if (difference !== 0) pushUndoAction(undoStep(-difference, difference, write))
    // Runs for a difference of zero too, which leaves the count but renews its stamp.
    write(difference)
  }

  const commands = useCommands({
    addHabit(fields: HabitFields) {
      const habit = newHabit(fields, hrOwner, crypto.randomUUID(), new Date())
      setHabits([...setHabits.now(), habit])
      pushUndoAction(undoStep(false, true, recordPresence(setHabits, deletedIdsKey, habit.id)))
    },
    updateHabit: changeHabit,
    // Pushes no step of undo, and neither does `updateHabit`; `useHabitEdits` adds the step around
    // them.
    archiveHabit: (id: string) => changeHabit(id, { archived: true }),
    /** The counts stay. So does the habit while the store has no room for its deletion. */
    deleteHabit(id: string) {
      // Only a deletion that went through gets a step of undo. The same writer serves both ways:
      // false removes the habit, true brings it back.
      const write = recordPresence(setHabits, deletedIdsKey, id)
      if (write(false)) pushUndoAction(undoStep(true, false, write))
    },
    /** The places are those of `managedHabits`. */
    reorderHabits: (from: number, to: number) => setHabits(list => withHabitMoved(list, managedOf(list), from, to)),
    /** Gives what nobody owns to a user. */
    claimUnownedHabits: (owner: string) =>
      pushUndoAction(
        claimStep([unownedOf(setHabits.now(), hasOwner)], owner, owners =>
          setHabits(list => withOwners(list, owners, new Date())),
        ),
      ),
    // The default date is worked out at each call, so it is right even if the rendered `today`
    // lags behind at midnight.
    setHabitCount: (id: string, count: number, date = toDateKey(new Date())) => changeCount(id, count, date),
    incrementHabit(id: string) {
      // Read once, so that the count is read from and written to the same day.
      const date = toDateKey(new Date())
      playUISound('click')
      changeCount(id, habitCount(setHabitLogs.now(), date, id) + 1, date)
    },
  })

  // The habits slice drops nothing silently into the views: `complete` gives loaded habits without
  // weekdays all seven. The stamped setter sits in `useState` to stay the same function between
  // renders.
  return {
    habits,
    setHabits,
    habitLogs,
    setHabitLogs,
    habitsEnabled,
    setHabitsEnabled: useState(() => stampedSetter(setHabitsEnabled, `${enabledKey}-updated-at`))[0],
    habitDayPopup,
    setHabitDayPopup,
    showHabitModal,
    setShowHabitModal,
    healthPerms,
    activeHabits,
    managedHabits,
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
