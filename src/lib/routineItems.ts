import i18n from 'i18next'
import { toDateKey } from './civilDate'

// Today's routines as items of a day. They belong to one date only.

export interface DayRoutine {
  id?: string | number
  name?: string
  startTime?: string | null
  duration?: number | null
  isAllDay?: boolean
  lastModified?: string
}

/** Routine id to the date on which it was done. */
export type RoutineCompletions = Record<string, string | undefined>

export interface RoutineItem {
  id: string
  name: string
  startTime: string | null
  duration: number | null
  isAllDay: boolean
  completed: boolean
}

interface StoredRoutines {
  todayRoutines: DayRoutine[]
  routinesDate?: string | null
  routineCompletions: RoutineCompletions
}

/** The day's routines, untimed first, then by start and name. */
export function routinesForDate(
  { todayRoutines, routinesDate, routineCompletions }: StoredRoutines,
  date: string,
): RoutineItem[] {
  if (routinesDate && routinesDate !== date) return []
  const changedOn = (routine: DayRoutine) => routine.lastModified && toDateKey(new Date(routine.lastModified))
  return todayRoutines
    .filter(routine => routine.id && (routinesDate || changedOn(routine) === date))
    .map(routine => {
      const startTime = (!routine.isAllDay && routine.startTime) || null
      return {
        id: String(routine.id),
        name: routine.name ?? '',
        startTime,
        duration: routine.duration ?? null,
        isAllDay: !startTime,
        completed: routineCompletions[String(routine.id)] === date,
      }
    })
    .sort(
      (a, b) =>
        Number(a.startTime !== null) - Number(b.startTime !== null) ||
        (a.startTime ?? '').localeCompare(b.startTime ?? '') ||
        a.name.localeCompare(b.name, i18n.resolvedLanguage),
    )
}

/** What free-slot search and assistants know of the routines; `todayDate` is the date of the application's clock. */
export interface RoutineState {
  routines?: DayRoutine[]
  routinesDate?: string | null
  routineCompletions?: RoutineCompletions
  routinesEnabled?: boolean
  todayDate?: string
}

export const routineItemId = (routineId: string | number) => `routine-${routineId}`

/** The day's routines as assistants read them; none for any day but today. */
export function routineItemsForDate(
  { routines = [], routinesDate, routineCompletions = {}, routinesEnabled, todayDate }: RoutineState,
  date: string,
) {
  if (routinesEnabled !== true || routinesDate !== date || todayDate !== date) return []
  return routines.flatMap(routine => {
    if (!routine.id) return []
    const startTime = (!routine.isAllDay && routine.startTime) || null
    return {
      id: routineItemId(routine.id),
      type: 'routine' as const,
      title: routine.name ?? '',
      date,
      start_time: startTime,
      duration_minutes: startTime && typeof routine.duration === 'number' ? routine.duration : null,
      all_day: !startTime,
      completed: Boolean(routineCompletions[routine.id]),
      read_only: true as const,
    }
  })
}
