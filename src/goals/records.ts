// Areas of life group goals, goals group projects, and projects group tasks. Fields that other features add travel
// through every operation unchanged.

import {
  anything,
  civilDate,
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
} from '../lib/recordKinds'

export type PlanStatus = 'active' | 'completed' | 'archived'

const commonFields = { id: recordId as Kind<string>, createdAt: text, updatedAt: text }

const planFields = {
  ...commonFields,
  title: text,
  description: text,
  status: text<PlanStatus>,
  color: text,
  /** Empty or absent: everybody. */
  assignedUserSyncIds: listOf(text),
  targetDate: civilDate,
}
const planDefaults: { status: PlanStatus } = { status: 'active' }

export const goalKind = record(
  { ...planFields, areaId: text, startDate: civilDate, hideStalled: flag },
  ['id', 'title'],
  planDefaults,
)

export interface Goal extends ValueOf<typeof goalKind> {
  [field: string]: unknown
}

/** When somebody means to work on a project, and when they have. */
const sessionConfigKind = record(
  {
    enabled: flag,
    /** Absent counts as true. */
    isRecurring: flag,
    /** Weekdays, such as "monday". */
    scheduledDays: listOf(text),
    /** The date of a session that happens once. */
    scheduledDate: orNull(civilDate),
    scheduledTime: text,
    scheduledDuration: number,
    /** For one date each. */
    scheduledTimeOverrides: mapOf(text),
    scheduledDurationOverrides: mapOf(number),
    skippedDates: listOf(civilDate),
    /** Those with people count for these alone. */
    completions: listOf<{ date: string; assignedUserSyncIds?: string[]; [field: string]: unknown }>(
      record({ date: civilDate, assignedUserSyncIds: listOf(text) }, ['date']),
    ),
    createdAt: text,
    color: text,
    icon: text,
    templateTasks: listOf(anything),
  },
  [],
  { enabled: false },
)

export interface HyperZelvoSessionConfig extends ValueOf<typeof sessionConfigKind> {
  [field: string]: unknown
}

export const projectKind = record(
  {
    ...planFields,
    /** Absent for a standalone project. */
    goalId: text,
    /** Among the projects of the same goal; absent until one of them was moved. */
    sortOrder: number,
    archived: flag,
    hyperzelvo: orNull(sessionConfigKind),
    /** When the session of each date was last changed on its own. */
    exceptionStamps: mapOf(text),
    /** When the sessions were last changed as a whole. */
    ruleChangedAt: text,
  },
  ['id', 'title'],
  planDefaults,
)

export interface Project extends ValueOf<typeof projectKind> {
  [field: string]: unknown
}

export const areaKind = record({ ...commonFields, name: text, color: text, order: number }, ['id'], {
  name: '',
  color: 'bg-blue-500',
})

export interface Area extends ValueOf<typeof areaKind> {
  [field: string]: unknown
}
