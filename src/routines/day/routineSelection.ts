import { stampAfter } from '../../lib/mergeStamp'
import type { TombstoneMap } from '../../tasks'
import type { RoutineDefinition, TodayRoutine } from './routines'

// What the user picks for today. Only what was changed since the dashboard opened is kept, so that it can be applied to
// the list as it is then: another window or device may have changed it meanwhile.

export const defaultMinutes = 15

/** Without an owner it is everybody's. */
export type PickedRoutine = Pick<TodayRoutine, 'id' | 'name' | 'bucket' | 'ownerSyncId'> & { startTime: string | null }
/** By id: the routine as it was picked, or null for one that leaves today. */
export type RoutineChoices = ReadonlyMap<string, PickedRoutine | null>

export const noChoices: RoutineChoices = new Map()

const asPicked = ({ id, name, bucket, ownerSyncId, startTime = null, isAllDay }: TodayRoutine): PickedRoutine => ({
  id,
  name,
  bucket,
  ownerSyncId,
  startTime: isAllDay ? null : startTime,
})

/** Today's routines as they will be. */
export function pickedRoutines(routines: TodayRoutine[], choices: RoutineChoices): PickedRoutine[] {
  const ids = new Set(routines.map(({ id }) => id))
  const staying = routines.map(routine => (choices.has(routine.id) ? choices.get(routine.id) : asPicked(routine)))
  const added = [...choices.values()].filter(choice => choice && !ids.has(choice.id))
  return [...staying, ...added].filter(choice => choice != null)
}

/** A routine as it enters somebody's day. One that another user has today is shared from then on, at its time there. */
export function newlyPicked(
  { id, name }: Pick<RoutineDefinition, 'id' | 'name'>,
  bucket: TodayRoutine['bucket'],
  owner: string | null,
  ofEverybody: TodayRoutine[],
): PickedRoutine {
  const theirs = ofEverybody.find(routine => routine.id === id)
  return theirs
    ? { ...asPicked(theirs), ownerSyncId: undefined }
    : { id, name, bucket, startTime: null, ...(owner && { ownerSyncId: owner }) }
}

/** Picks a routine or takes it out again. One that comes back has the time that it has today. */
export function withToggledRoutine(
  choices: RoutineChoices,
  routines: TodayRoutine[],
  picked: PickedRoutine,
): RoutineChoices {
  const { id } = picked
  const next = new Map(choices)
  const isInList = routines.some(routine => routine.id === id)
  const isPicked = choices.has(id) ? choices.get(id) !== null : isInList
  // Back to how it was.
  next.delete(id)
  if (isPicked && isInList) next.set(id, null)
  if (!isPicked && !isInList) next.set(id, picked)
  return next
}

export const withRoutineTime = (
  choices: RoutineChoices,
  routine: PickedRoutine,
  startTime: string | null,
): RoutineChoices => new Map(choices).set(routine.id, { ...routine, startTime })

interface RoutineDay {
  todayRoutines: TodayRoutine[]
  removedTodayRoutineIds: TombstoneMap
}

/** What nobody has touched stays as it is. */
export function withChoices(day: RoutineDay, choices: RoutineChoices, now: Date): RoutineDay {
  const { todayRoutines, removedTodayRoutineIds } = day
  const ids = new Set(todayRoutines.map(({ id }) => id))
  const kept = todayRoutines.flatMap(routine => {
    const choice = choices.get(routine.id)
    if (choice === null) return []
    if (!choice) return routine
    const { startTime, ownerSyncId } = choice
    return {
      ...routine,
      startTime,
      isAllDay: !startTime,
      ownerSyncId,
      lastModified: stampAfter(now, routine.lastModified),
    }
  })
  const removed = { ...removedTodayRoutineIds }
  const added = [...choices.values()].flatMap((choice): TodayRoutine[] => {
    if (!choice || ids.has(choice.id)) return []
    const lastModified = stampAfter(now, removed[choice.id])
    delete removed[choice.id]
    return [{ duration: defaultMinutes, ...choice, isAllDay: !choice.startTime, lastModified }]
  })
  for (const routine of todayRoutines) {
    if (choices.get(routine.id) === null) removed[routine.id] = stampAfter(now, routine.lastModified)
  }
  return { todayRoutines: [...kept, ...added], removedTodayRoutineIds: removed }
}

/** What takes applied choices back: the touched routines as they were before. */
export function reverseChoices(before: TodayRoutine[], choices: RoutineChoices): RoutineChoices {
  const routineOf = new Map(before.map(routine => [routine.id, routine]))
  return new Map(
    [...choices.keys()].map(id => {
      const routine = routineOf.get(id)
      return [id, routine ? { ...routine, ...asPicked(routine) } : null]
    }),
  )
}
