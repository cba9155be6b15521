export type DoProgress = 'started' | 'partial' | 'mostly' | 'completed'

/** The plan that a task had when its Do was made. */
export interface PlanSnapshot {
  date: string
  startTime: string
  /** Minutes. */
  duration: number
}

/** A Do: something that was really done, as one entry of the ledger. */
export interface RuzaRecord {
  /** "do:" with task and completion, or "manual:" with a random id: all copies of a Do bear the same one. */
  id: string
  taskId: string | number | null
  title: string
  source: 'completion' | 'manual' | 'focus'
  progress: DoProgress
  deleted: boolean
  createdAt: string
  /** The version: each change sets a later one. */
  updatedAt: string
  observedAt: string
  /** The civil day to which it belongs. */
  date: string
  timing: 'timed' | 'untimed'
  startTime: string | null
  endDate: string | null
  endTime: string | null
  planSnapshot: PlanSnapshot | null
  /** The interval was estimated, not measured. */
  timingBasis?: 'planDuration'
}
