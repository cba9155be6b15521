/*
 * Keeps the routine definitions by bucket, the routines picked for today, and their completions
 * with stamps. The commands read the latest shared state through now() on the setters, not the
 * values of the last render, and most hand an undo step to the caller. A layout effect compares
 * the stored date with the clock and begins a new day when they disagree, which clears today's
 * list. The slices at the end tie each piece of state to its storage key.
 */
import { useLayoutEffect, useMemo, useState } from 'react'
import {
  jsonSlice,
  memberSetter,
  type PlayUISound,
  readFeatureSwitch,
  recordPresence,
  stampedSetter,
  textSlice,
  useCommands,
  useSharedState,
} from '../../core'
import { localMidnightIso, toDateKey } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import { listOf, mapOf, text } from '../../lib/recordKinds'
import { changeRecord } from '../../lib/recordList'
import type { RoutineCompletions } from '../../lib/routineItems'
import { sameEntries } from '../../lib/sameEntries'
import { type UndoStep, undoStep } from '../../lib/undoStep'
import type { TombstoneMap } from '../../tasks'
import { claimStep, type Household, type Owners, unownedOf, withOwners } from '../household'
import { armLocalEditGuard, pruneRoutineCompletions, stampRemovedTodayRoutines } from './dayReset'
import { defaultMinutes, type RoutineChoices, withChoices } from './routineSelection'
import {
  buckets,
  emptyBuckets,
  type RoutineBucket,
  type RoutineDefinition,
  routineDefinitionsKind,
  type TodayRoutine,
  todayRoutineKind,
} from './routines'

const definitionsKey = 'dar-adarave-routine-definitions'
const enabledKey = 'dar-adarave-routines-enabled'
const deletedIdsKey = 'dar-adarave-deleted-routine-chip-ids'

interface RoutinesInput extends Household {
  /** The date of the application's clock. */
  today: string
  playUISound: PlayUISound
  pushUndoAction(step: UndoStep): void
}

export function useRoutines({ today, hrOwner, hasOwner, ownedBy, playUISound, pushUndoAction }: RoutinesInput) {
  const [routineDefinitions, setRoutineDefinitions] = useSharedState(emptyBuckets)
  /** Today's routines of the whole household. */
  const [allTodayRoutines, setTodayRoutines] = useSharedState<TodayRoutine[]>([])
  // Starts as the clock's date; loading the stored date can set it back to an earlier day, which
  // the effect below then notices.
  const [routinesDate, setRoutinesDate] = useSharedState(today)
  const [removedTodayRoutineIds, setRemovedTodayRoutineIds] = useSharedState<TombstoneMap>({})
  const [routineCompletions, setRoutineCompletions] = useSharedState<RoutineCompletions>({})
  const [, setRoutineCompletionTimestamps] = useSharedState<TombstoneMap>({})
  const [routinesEnabled, setRoutinesEnabled] = useSharedState(() => readFeatureSwitch(enabledKey, [definitionsKey]))

  const [showRoutinesDashboard, setShowRoutinesDashboard] = useSharedState(false)
  // Only the view is narrowed to the user. Commands work on the whole household's list, so that a
  // write does not drop the routines of others.
  const todayRoutines = useMemo(() => allTodayRoutines.filter(routine => ownedBy(routine)), [allTodayRoutines, ownedBy])

  /** False when the day is over: then it has been cleared. */
  function complete(id: string, isDone: boolean, date: string): boolean {
    // The date is that of the press. An undo or redo after midnight therefore writes nothing, and
    // does not tick a routine in the new day.
    const now = new Date()
    if (toDateKey(now) !== date) return false
    const { [id]: _, ...others } = setRoutineCompletions.now()
    setRoutineCompletions(isDone ? { ...others, [id]: date } : others)
    // The stamp is written for an unticked routine too. It is then the only trace that the
    // completion was taken away.
    setRoutineCompletionTimestamps(stamps => ({ ...stamps, [id]: stampAfter(now, stamps[id]) }))
    return true
  }

  const changeBucket = (bucket: RoutineBucket, change: (routines: RoutineDefinition[]) => RoutineDefinition[]) =>
    setRoutineDefinitions(definitions => ({ ...definitions, [bucket]: change(definitions[bucket]) }))

  /** Writes whether a routine is there, in the list of today, too. */
  function presenceOf(bucket: RoutineBucket, id: string) {
    // Called with true or false, it writes the definition and the record of deleted ids together,
    // and says whether that worked.
    const writeDefinition = recordPresence(memberSetter(setRoutineDefinitions, bucket), deletedIdsKey, id)
    // Lives as long as the undo step, and is empty until this step has taken the routine away.
    let gone: { day: string; picked: TodayRoutine[] } | undefined
    return (isThere: boolean): boolean => {
      // The definition goes first: if it cannot be written, today's list is left as it is.
      if (!writeDefinition(isThere)) return false
      const isIt = (routine: { id: string }) => routine.id === id
      if (!isThere) {
        // The day is noted with the entries, because they may only return to the list of that same
        // day. An undo on the next day brings back the definition alone.
        gone = { day: setRoutinesDate.now(), picked: setTodayRoutines.now().filter(isIt) }
        setTodayRoutines(routines => routines.filter(routine => !isIt(routine)))
      } else if (gone?.day === setRoutinesDate.now()) {
        // The definition has just been given a new stamp, and today's entry gets the same one.
        // With its old stamp it would look older than the deletion.
        const lastModified = setRoutineDefinitions.now()[bucket].find(isIt)?.lastModified
        const back = gone.picked.map(routine => ({ ...routine, lastModified }))
        // They return at the end of today's list, not at their former place.
        setTodayRoutines(routines => [...routines, ...back])
      }
      return true
    }
  }

  const { beginDay, ...commands } = useCommands({
    beginDay(date: string) {
      const now = new Date()
      // Worked out before anything is written, from the completions and stamps as they are now.
      const kept = pruneRoutineCompletions(setRoutineCompletions.now(), setRoutineCompletionTimestamps.now(), now)
      armLocalEditGuard(now)
      // The stamps take their ids from today's list, so this has to come before the list is
      // emptied. Afterwards no removed routine would be recorded.
      setRemovedTodayRoutineIds(removed =>
        stampRemovedTodayRoutines(removed, setTodayRoutines.now(), localMidnightIso(now)),
      )
      setTodayRoutines([])
      setRoutinesDate(date)
      setRoutineCompletions(kept.completions)
      setRoutineCompletionTimestamps(kept.timestamps)
    },
    toggleRoutineCompletion(id: string) {
      const date = toDateKey(new Date())
      // The page still shows yesterday's, as on a computer that has just woken up.
      if (setRoutinesDate.now() !== date) return beginDay(date)
      // A completion with an older date does not count as done, so a press then ticks the routine.
      const isDone = setRoutineCompletions.now()[id] === date
      const write = (isDoneNow: boolean) => complete(id, isDoneNow, date)
      // Both states are fixed here, so undo and redo set a known value and do not flip whatever is
      // there later.
      pushUndoAction(undoStep(isDone, !isDone, write))
      write(!isDone)
    },
    // A duration of null or 0 also becomes 15 minutes; one of 45 stays 45.
    scheduleRoutineAt(id: string, startTime: string) {
      setTodayRoutines(routines =>
        changeRecord(routines, id, routine => ({
          ...routine,
          startTime,
          isAllDay: false,
          duration: routine.duration || defaultMinutes,
          lastModified: stampAfter(new Date(), routine.lastModified),
        })),
      )
      playUISound('tick')
    },

    addRoutineChip(bucket: RoutineBucket, name: string) {
      const owned = hrOwner && { ownerSyncId: hrOwner }
      const routine = { id: crypto.randomUUID(), name, ...owned, lastModified: new Date().toISOString() }
      changeBucket(bucket, routines => [...routines, routine])
      // The routine is already in its bucket, so presenceOf is not called now, only by undo and
      // redo.
      pushUndoAction(undoStep(false, true, presenceOf(bucket, routine.id)))
    },
    /** Without room in the store for the deletion, the routine stays. */
    deleteRoutineChip(bucket: RoutineBucket, id: string) {
      const write = presenceOf(bucket, id)
      // A deletion that could not be written leaves no undo step behind.
      if (write(false)) pushUndoAction(undoStep(true, false, write))
    },
    /** Applies what was picked for a day to the list as it is now. False when the day is over. */
    applyRoutineChoices(choices: RoutineChoices, date: string): boolean {
      // Choices made for a day that has since been cleared must not end up in the next one.
      if (date !== setRoutinesDate.now()) return false
      const present = { todayRoutines: setTodayRoutines.now(), removedTodayRoutineIds: setRemovedTodayRoutineIds.now() }
      const day = withChoices(present, choices, new Date())
      // withChoices returns a new array each time, so the entries are compared. Without a
      // difference nothing is written, and the call still counts as a success.
      if (sameEntries(day.todayRoutines, present.todayRoutines)) return true
      setTodayRoutines(day.todayRoutines)
      setRemovedTodayRoutineIds(day.removedTodayRoutineIds)
      return true
    },
    /** Gives what nobody owns to a user. */
    claimUnownedRoutines(owner: string) {
      const known = buckets.flatMap(bucket => setRoutineDefinitions.now()[bucket])
      // Somebody may have picked for today what is everybody's in the list: that stays theirs.
      const unowned = [known, setTodayRoutines.now()].map(list => unownedOf(list, hasOwner))
      // The same function gives and takes back, for the definitions and today's list alike, with
      // one time for both.
      const write = (ofBuckets: Owners, ofToday: Owners) => {
        const now = new Date()
        setTodayRoutines(routines => withOwners(routines, ofToday, now))
        for (const bucket of buckets) changeBucket(bucket, routines => withOwners(routines, ofBuckets, now))
      }
      pushUndoAction(claimStep(unowned, owner, write))
    },
  })

  // The clock has passed midnight, or the planner was last open on an earlier day. Asked of the device, since another
  // window may have begun the day before this one's clock has ticked.
  useLayoutEffect(() => {
    // The usual case: the stored day is the one on the clock.
    if (routinesDate === today) return
    const date = toDateKey(new Date())
    // With a clock still on the 9th and a stored day and device on the 10th, the day has already
    // begun and is not cleared again.
    if (routinesDate !== date) beginDay(date)
  }, [routinesDate, today, beginDay])

  return {
    routineDefinitions,
    setRoutineDefinitions,
    /** The ones that the user of this device sees. */
    todayRoutines,
    allTodayRoutines,
    setTodayRoutines,
    showRoutinesDashboard,
    setShowRoutinesDashboard,
    routinesDate,
    removedTodayRoutineIds,
    setRemovedTodayRoutineIds,
    routineCompletions,
    setRoutineCompletions,
    routinesEnabled,
    setRoutinesEnabled: useState(() => stampedSetter(setRoutinesEnabled, `${enabledKey}-updated-at`))[0],
    ...commands,
    slices: [
      jsonSlice(definitionsKey, setRoutineDefinitions, {
        deletedIds: deletedIdsKey,
        kind: routineDefinitionsKind,
        // A bucket missing from storage becomes an empty list, since the commands read each bucket
        // as an array.
        complete: stored => ({ ...emptyBuckets, ...stored }),
      }),
      jsonSlice('dar-adarave-today-routines', setTodayRoutines, { kind: listOf(todayRoutineKind) }),
      textSlice('dar-adarave-routines-date', setRoutinesDate),
      jsonSlice('dar-adarave-removed-today-routine-ids', setRemovedTodayRoutineIds, { kind: mapOf(text) }),
      jsonSlice(enabledKey, setRoutinesEnabled),
      jsonSlice('dar-adarave-routine-completions', setRoutineCompletions, { kind: mapOf(text) }),
      jsonSlice('dar-adarave-routine-completion-timestamps', setRoutineCompletionTimestamps, { kind: mapOf(text) }),
    ],
  }
}
