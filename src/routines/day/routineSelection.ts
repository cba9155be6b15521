import { stampAfter } from '../../lib/mergeStamp'
import type { TombstoneMap } from '../../tasks'
import type { RoutineDefinition, TodayRoutine } from './routines'

// What the user picks for today. Only what was changed since the dashboard opened is kept, so that it can be applied to
// the list as it is then: another window or device may have changed it meanwhile.

export const defaultMinutes = 15

export type PickedRoutine = Pick<TodayRoutine, 'id' | 'name' | 'bucket'> & { startTime: string | null }
/** By id: the routine as it was picked, or null for one that leaves today. */
export type RoutineChoices = ReadonlyMap<string, PickedRoutine | null>

export const noChoices: RoutineChoices = new Map()

const asPicked = ({ id, name, bucket, startTime = null, isAllDay }: TodayRoutine): PickedRoutine => ({
  id,
  name,
  bucket,
  startTime: isAllDay ? null : startTime,
})

/** Today's routines as they will be. */
export function pickedRoutines(routines: TodayRoutine[], choices: RoutineChoices): PickedRoutine[] {
  const ids = new Set(routines.map(({ id }) => id))
  const staying = routines.map(routine => (choices.has(routine.id) ? choices.get(routine.id) : asPicked(routine)))
  const added = [...choices.values()].filter(choice => choice && !ids.has(choice.id))
  return [...staying, ...added].filter(choice => choice != null)
}

/** Picks a routine or takes it out again. One that comes back has the time that it has today. */
export function withToggledRoutine(
  choices: RoutineChoices,
  routines: TodayRoutine[],
  { id, name }: Pick<RoutineDefinition, 'id' | 'name'>,
  bucket: TodayRoutine['bucket'],
): RoutineChoices {
  const next = new Map(choices)
  const isInList = routines.some(routine => routine.id === id)
  const isPicked = choices.has(id) ? choices.get(id) !== null : isInList
  // Back to how it was.
  next.delete(id)
  if (isPicked && isInList) next.set(id, null)
  if (!isPicked && !isInList) next.set(id, { id, name, bucket, startTime: null })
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

/** `owner`: in a household, the user for whom it was picked. What nobody owned and stays is theirs from now on. */
export function withChoices(day: RoutineDay, choices: RoutineChoices, owner: string | null, now: Date): RoutineDay {
  const { todayRoutines, removedTodayRoutineIds } = day
  const owned = owner ? { ownerSyncId: owner } : null
  const ids = new Set(todayRoutines.map(({ id }) => id))
  const kept = todayRoutines.flatMap(routine => {
    const choice = choices.get(routine.id)
    if (choice === null) return []
    const isClaimed = owned && !routine.ownerSyncId
    if (!choice && !isClaimed) return routine
    const time = choice && { startTime: choice.startTime, isAllDay: !choice.startTime }
    return { ...routine, ...time, ...(isClaimed && owned), lastModified: stampAfter(now, routine.lastModified) }
  })
  const removed = { ...removedTodayRoutineIds }
  const added = [...choices.values()].flatMap((choice): TodayRoutine[] => {
    if (!choice || ids.has(choice.id)) return []
    const lastModified = stampAfter(now, removed[choice.id])
    delete removed[choice.id]
    return [{ duration: defaultMinutes, ...owned, ...choice, isAllDay: !choice.startTime, lastModified }]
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
