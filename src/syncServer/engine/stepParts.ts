import type { SyncData } from '../../sync/merge/syncData'
import type { OpenPlannerSide } from '../../sync/openPlannerSide'
import type { Agreement } from './agreement'
import type { Baseline } from './baseline'
import type { SealedRows } from './sealedRows'
import type { SyncState } from './syncState'

export interface PlannerAndState
  extends Pick<OpenPlannerSide, 'planner' | 'retentionDays' | 'isStored' | 'keepOdd' | 'isMeUnknownNow'> {
  state: SyncState
  baseline: Baseline
  sealed: SealedRows
  deviceId(): string
  /** Waits for the end of a press: until then nothing may move on the screen. */
  pressEnd(): Promise<void>
  now(): Date
}

export interface StepParts extends PlannerAndState {
  agreement: Agreement
  /** Runs the step on a planner that is up to date with what the user and other windows have changed. */
  inPlanner<T>(step: (data: SyncData, now: Date) => T): T
}
