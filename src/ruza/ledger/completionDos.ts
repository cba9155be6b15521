import { sameRecordData } from '../pickRecord'
import {
  addCompletionAttempt,
  deleteRuzaRecord,
  instantOf,
  isIsoTimestamp,
  normalizeRuzaRecord,
  type RuzaRecord,
  reassessRuzaRecord,
} from '../records'
import { completionIdDate } from '../recordTasks'
import type { CompletionEdge, CompletionEdges } from './completionEdges'

// The Dos that follow from completed and reopened tasks.

/** What the planner has made of Dos by itself. Those that nobody has changed since return, or go, with their completion. */
export interface Receipts {
  /** Those that became partial because their tasks were opened again. */
  reopened: ReadonlyMap<string, RuzaRecord>
  /** Those of ticks, as the tick left them or as they went when it was undone. */
  ticked: ReadonlyMap<string, RuzaRecord>
}

export const noReceipts = (): Receipts => ({ reopened: new Map(), ticked: new Map() })

/** Whether nobody has edited the Do of a tick. Opening the task again is no edit. */
function isAsTicked(record: RuzaRecord, ticked: RuzaRecord | undefined): boolean {
  const { progress, updatedAt, observedAt } = record
  const isOwnProgress = progress === 'completed' || progress === 'partial'
  return isOwnProgress && ticked !== undefined && sameRecordData({ ...ticked, progress, updatedAt, observedAt }, record)
}

/** Whether a Do is still as the planner has left it. An edit that was undone has brought it back with a time of its own. */
const isAsLeft = (record: RuzaRecord, left: RuzaRecord | undefined) =>
  left !== undefined && sameRecordData({ ...record, updatedAt: left.updatedAt }, left)

/** Other services write times with six digits of a second, or without seconds. */
const strictInstant = (stamp: string) => (isIsoTimestamp(stamp) ? stamp : new Date(stamp).toISOString())

/** The version of a changed Do: the time of the event, unless the Do is later. */
function nextLedgerStamp(record: RuzaRecord, eventTime: string | null, observedAt: string): string {
  const last = instantOf(record.updatedAt)
  const later = [eventTime, observedAt].find(stamp => stamp !== null && Date.parse(stamp) > last)
  return later ? strictInstant(later) : new Date(last + 1).toISOString()
}

interface LedgerMoment {
  observedAt: string
  receipts?: Receipts
  /** The tasks were opened by undo. */
  byUndo?: boolean
}

/** The Dos to write: new ones, and new versions of known ones. */
export function buildLedgerRecords(
  { completions, uncompletions }: CompletionEdges,
  records: RuzaRecord[],
  { observedAt, receipts = noReceipts(), byUndo }: LedgerMoment,
): RuzaRecord[] {
  const ids = new Set([...completions, ...uncompletions].map(({ id }) => id))
  const known = new Map(records.filter(record => ids.has(record?.id)).map(record => [record.id, record]))
  let built: RuzaRecord[] = []

  function complete({ completedAt, ...edge }: CompletionEdge) {
    const { id } = edge
    const record = known.get(id)
    const isReturning = record?.progress === 'partial' && !record.deleted && isAsLeft(record, receipts.reopened.get(id))
    if (isReturning) {
      const stamp = nextLedgerStamp(record, completedAt, observedAt)
      built.push(reassessRuzaRecord(record, 'completed', stamp, { taskCompleted: true }))
    }
    if (record?.deleted && isAsLeft(record, receipts.ticked.get(id))) {
      const updatedAt = nextLedgerStamp(record, completedAt, observedAt)
      built.push(normalizeRuzaRecord({ ...record, deleted: false, progress: 'completed', updatedAt }))
    }
    if (record) return
    if (completedAt === null) throw new TypeError('No time of completion')
    const createdAt = strictInstant(completedAt)
    const point = { timing: 'untimed', startTime: null, endDate: null, endTime: null } as const
    built = addCompletionAttempt(built, {
      ...point,
      ...edge,
      ...{ createdAt, updatedAt: createdAt, observedAt },
    })
  }
  function reopen({ id, uncheckedAt, isReplaced }: CompletionEdges['uncompletions'][number]) {
    const record = known.get(id)
    if (!record || record.deleted) return
    const stamp = nextLedgerStamp(record, uncheckedAt, observedAt)
    if ((byUndo || isReplaced) && isAsTicked(record, receipts.ticked.get(id)))
      built.push(deleteRuzaRecord(record, stamp))
    else if (!isReplaced && record.progress === 'completed') built.push(reassessRuzaRecord(record, 'partial', stamp))
  }

  /** One that can't become a Do must not keep the others from it. */
  function attempt<Edge extends { id: string }>(edges: Edge[], build: (edge: Edge) => void, failure: string) {
    for (const edge of edges) {
      try {
        build(edge)
      } catch (error) {
        console.warn(failure, edge.id, error instanceof Error ? error.message : error)
      }
    }
  }
  attempt(completions, complete, '[ruza] completion not recorded:')
  attempt(uncompletions, reopen, '[ruza] un-completion not recorded:')
  return built
}

/** `builtRecords` are those of these edges; `ledger` is what stood before. */
export function updateReceipts(
  { reopened, ticked }: Receipts,
  { completions, uncompletions }: CompletionEdges,
  builtRecords: RuzaRecord[],
  ledger: RuzaRecord[],
): Receipts {
  const next = { reopened: new Map(reopened), ticked: new Map(ticked) }
  const findBuilt = (id: string) => builtRecords.findLast(built => built.id === id)
  for (const edge of completions) {
    // A new completion of the same task, or day of a series, leaves the earlier one as it is.
    for (const [id, record] of reopened) {
      if (record.taskId === edge.taskId && completionIdDate(record) === completionIdDate(edge)) next.reopened.delete(id)
    }
    const record = findBuilt(edge.id) ?? ledger.find(known => known?.id === edge.id)
    if (record && !record.deleted) next.ticked.set(edge.id, record)
  }
  for (const { id } of uncompletions) {
    next.reopened.delete(id)
    const record = findBuilt(id)
    if (record?.deleted) next.ticked.set(id, record)
    else if (record?.progress === 'partial') next.reopened.set(id, record)
  }
  return next
}
