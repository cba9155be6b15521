import {
  flag,
  type Kind,
  listOf,
  mapOf,
  number,
  orNull,
  record,
  recordId,
  text,
  type ValueOf,
} from '../../lib/recordKinds'

const routineDefinitionKind = record(
  { id: recordId as Kind<string>, name: text, ownerSyncId: text, lastModified: text },
  ['id', 'name'],
)
/** A small recurring activity that the user can pick for a day. */
export type RoutineDefinition = ValueOf<typeof routineDefinitionKind>

export type RoutineBucket =
  'monday' | 'tuesday' | 'wednesday' | 'thursday' | 'friday' | 'saturday' | 'sunday' | 'everyday'
type RoutineDefinitions = Record<RoutineBucket, RoutineDefinition[]>
export const routineDefinitionsKind = mapOf(listOf(routineDefinitionKind)) as Kind<RoutineDefinitions>

export const todayRoutineKind = record(
  {
    id: recordId as Kind<string>,
    name: text,
    bucket: text<RoutineBucket>,
    startTime: orNull(text),
    duration: orNull(number),
    isAllDay: flag,
    ownerSyncId: text,
    lastModified: text,
  },
  ['id', 'name'],
  { bucket: 'everyday' },
)
/** A routine picked for today; it keeps the id of its definition. */
export type TodayRoutine = ValueOf<typeof todayRoutineKind>

/** One for every day, then the week from Sunday. */
export const buckets: RoutineBucket[] = [
  'everyday',
  'sunday',
  'monday',
  'tuesday',
  'wednesday',
  'thursday',
  'friday',
  'saturday',
]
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
