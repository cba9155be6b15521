import type { DayRoutine } from '../lib/routineItems'

/** A small recurring activity that the user can pick for a day. */
export interface RoutineDefinition {
  id: string
  name: string
  ownerSyncId?: string
  lastModified?: string
}

export type RoutineBucket =
  'monday' | 'tuesday' | 'wednesday' | 'thursday' | 'friday' | 'saturday' | 'sunday' | 'everyday'
export type RoutineDefinitions = Record<RoutineBucket, RoutineDefinition[]>

/** A routine picked for today; it keeps the id of its definition. */
export interface TodayRoutine extends DayRoutine {
  id: string
  name: string
  bucket: RoutineBucket
  ownerSyncId?: string
}

export const emptyBuckets: RoutineDefinitions = {
  monday: [],
  tuesday: [],
  wednesday: [],
  thursday: [],
  friday: [],
  saturday: [],
  sunday: [],
  everyday: [],
}
