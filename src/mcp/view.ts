import type { Area } from '../goals'
import type { UserRosterEntry } from '../household'
import type { Frame } from '../lib/busyTime'
import type { RoutineState } from '../lib/routineItems'
import type { BucketConfig } from '../routines'
import type { RetiredTaskMap } from '../sync'
import type { DailyNotes, Plans, TombstoneMap, VisibilityTest } from '../tasks'

/** The planner at the moment of a request, as its user sees it. */
export interface McpView extends Plans, RoutineState {
  now: Date
  /** For a change that comes without an id of its own. */
  newId: string
  todayDate: string
  /** The user's own. */
  frames: Frame[]
  areas: Area[]
  dailyNotes: DailyNotes
  bucketConfig: BucketConfig
  isVisibleForUser: VisibilityTest
  weekStartDay: number
  users: UserRosterEntry[]
  retiredTaskIds: RetiredTaskMap
  deletedGoalIds: TombstoneMap
  deletedProjectIds: TombstoneMap
}

/** What a write changes of it. */
export type PlanChanges = Partial<Plans & Pick<McpView, 'deletedGoalIds' | 'deletedProjectIds'>>
