/*
 * Keeps the routine definitions, the routines chosen for today and the date on which each was last
 * completed, together with the stamps that merges need. When the date changes, `beginDay` empties
 * today's list, remembers what it removed and prunes old completions. `routinesDate` says which
 * day the list belongs to; an effect compares it with the clock and starts the new day. The
 * definitions outlast the day.
 */
import { useLayoutEffect } from 'react'
import { jsonSlice, type PlayUISound, readFeatureSwitch, textSlice, useCommands, useSharedState } from '../core'
import { localMidnightIso, toDateKey } from '../lib/civilDate'
import { stampAfter } from '../lib/mergeStamp'
import { listOf, mapOf, text } from '../lib/recordKinds'
import { changeRecord } from '../lib/recordList'
import type { RoutineCompletions } from '../lib/routineItems'
import type { TombstoneMap } from '../tasks'
import { armLocalEditGuard, pruneRoutineCompletions, stampRemovedTodayRoutines } from './dayReset'
import { emptyBuckets, routineDefinitionsKind, type TodayRoutine, todayRoutineKind } from './routines'

const definitionsKey = 'dar-adarave-routine-definitions'
const enabledKey = 'dar-adarave-routines-enabled'
/**
 * In minutes, for a routine that is given a time but has no length.
 */
const defaultMinutes = 15

interface RoutinesInput {
  /** The date of the application's clock. */
  today: string
  playUISound: PlayUISound
}

export function useRoutines({ today, playUISound }: RoutinesInput) {
  const [routineDefinitions, setRoutineDefinitions] = useSharedState(emptyBuckets)
  const [todayRoutines, setTodayRoutines] = useSharedState<TodayRoutine[]>([])
  const [routinesDate, setRoutinesDate] = useSharedState(today)
  const [removedTodayRoutineIds, setRemovedTodayRoutineIds] = useSharedState<TombstoneMap>({})
  const [routineCompletions, setRoutineCompletions] = useSharedState<RoutineCompletions>({})
  const [, setRoutineCompletionTimestamps] = useSharedState<TombstoneMap>({})
  const [routinesEnabled, setRoutinesEnabled] = useSharedState(() => readFeatureSwitch(enabledKey, [definitionsKey]))

  const { beginDay, ...commands } = useCommands({
    beginDay(date: string) {
      const now = new Date()
      // Worked out from both maps before either is set, so completions and stamps are pruned from
      // the same state.
      const kept = pruneRoutineCompletions(setRoutineCompletions.now(), setRoutineCompletionTimestamps.now(), now)
      // Armed before the first change, so that the guard already stands when the lists are
      // emptied.
      armLocalEditGuard(now)
      // Must come before the list is emptied: it reads today's routines to stamp them as removed,
      // and would find none afterwards.
      setRemovedTodayRoutineIds(removed =>
        stampRemovedTodayRoutines(removed, setTodayRoutines.now(), localMidnightIso(now)),
      )
      setTodayRoutines([])
      setRoutinesDate(date)
      setRoutineCompletions(kept.completions)
      setRoutineCompletionTimestamps(kept.timestamps)
    },
    toggleRoutineCompletion(id: string) {
      const now = new Date()
      const date = toDateKey(now)
      // A routine holds one date, that of its last completion. If that is today, the entry is
      // dropped; if it is an earlier day or absent, today's date takes its place.
      const { [id]: doneOn, ...others } = setRoutineCompletions.now()
      setRoutineCompletions(doneOn === date ? others : { ...others, [id]: date })
      // Undoing is stamped too. The entry itself is gone then, so the stamp is what dates the
      // change.
      setRoutineCompletionTimestamps(stamps => ({ ...stamps, [id]: stampAfter(now, stamps[id]) }))
    },
    scheduleRoutineAt(id: string, startTime: string) {
      // An all-day routine becomes a timed one. `||` gives a duration of 0 the default as well,
      // while one of 40 stays 40.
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
  })

  // The clock has passed midnight, or the planner was last open on an earlier day. Asked of the device, since another
  // window may have begun the day before this one's clock has ticked.
  useLayoutEffect(() => {
    if (routinesDate === today) return
    const date = toDateKey(new Date())
    // Say another window has stored 2026-03-12 while `today` here is still 2026-03-11: the
    // device's date is the 12th, equal to `routinesDate`, and the new list isn't emptied.
    if (routinesDate !== date) beginDay(date)
  }, [routinesDate, today, beginDay])

  return {
    routineDefinitions,
    setRoutineDefinitions,
    todayRoutines,
    setTodayRoutines,
    routinesDate,
    removedTodayRoutineIds,
    setRemovedTodayRoutineIds,
    routineCompletions,
    setRoutineCompletions,
    routinesEnabled,
    setRoutinesEnabled,
    ...commands,
    slices: [
      jsonSlice(definitionsKey, setRoutineDefinitions, {
        kind: routineDefinitionsKind,
        // Buckets missing from the stored object come back empty, so readers find each of them.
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
