import type { Merging } from '../../sync/merge/rules'
import type { SyncData } from '../../sync/merge/syncData'
import { changedAt, type Entity, splitEntityId } from './entities'

export interface PulledRow {
  entityId: string
  /** Null for a row that was deleted. */
  entity: Entity | null
  /** In ms; Infinity when nobody knows. */
  deletedAt: number
  /** There is no room for a backup of what it takes away. */
  waits?: boolean
}

/** Rows that are being merged with the planner. */
export interface RowMerge {
  data: SyncData
  /** What the living rows hold, by key as in the planner. */
  pulled: SyncData
  rows: ReadonlyMap<string, PulledRow>
  /** What planner and server last agreed on. */
  entityOf(entityId: string): Entity | undefined
  merging: Merging
  /** Collects the ids of rows that the server must hold otherwise. */
  dirty: Set<string>
}

/** Whether the deletion of a row takes the planner's copy along. One that was changed after it goes back to the server. */
export function isGoneWithRow({ entityId, deletedAt }: PulledRow, own: unknown, { dirty }: RowMerge): boolean {
  if (own === undefined) return false
  // What was done is never deleted, only marked so.
  if (changedAt(own) <= deletedAt && splitEntityId(entityId)[0] !== 'ruzaRecords') return true
  dirty.add(entityId)
  return false
}
