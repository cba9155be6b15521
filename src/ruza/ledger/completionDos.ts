import { sameRecordData } from '../pickRecord'
import { addCompletionAttempt, instantOf, isIsoTimestamp, type RuzaRecord, reassessRuzaRecord } from '../records'
import { completionIdDate } from '../recordTasks'
import type { CompletionEdge, CompletionEdges } from './completionEdges'

// The Dos that follow from completed and reopened tasks.

/** The Dos that became partial because their tasks were opened again. Unchanged, they return with their completion. */
export type ReopenReceipts = ReadonlyMap<string, RuzaRecord>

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
  reopenReceipts?: ReopenReceipts
}

/** The Dos to write: new ones, and new versions of known ones. */
export function buildLedgerRecords(
  { completions, uncompletions }: CompletionEdges,
  records: RuzaRecord[],
  { observedAt, reopenReceipts = new Map() }: LedgerMoment,
): RuzaRecord[] {
  const ids = new Set([...completions, ...uncompletions].map(({ id }) => id))
  const known = new Map(records.filter(record => ids.has(record?.id)).map(record => [record.id, record]))
  let built: RuzaRecord[] = []

  function complete({ id, taskId, title, date, planSnapshot, completedAt }: CompletionEdge) {
    const record = known.get(id)
    const isReturning =
      record?.progress === 'partial' && !record.deleted && sameRecordData(record, reopenReceipts.get(id))
    if (isReturning) {
      const stamp = nextLedgerStamp(record, completedAt, observedAt)
      built.push(reassessRuzaRecord(record, 'completed', stamp, { taskCompleted: true }))
    }
    if (record) return
    if (completedAt === null) throw new TypeError('No time of completion')
    const createdAt = strictInstant(completedAt)
    const point = { timing: 'untimed', startTime: null, endDate: null, endTime: null } as const
    built = addCompletionAttempt(built, {
      ...point,
      ...{ id, taskId, title, date, planSnapshot, createdAt, updatedAt: createdAt, observedAt },
    })
  }
  function reopen({ id, uncheckedAt }: CompletionEdges['uncompletions'][number]) {
    const record = known.get(id)
    if (record?.progress !== 'completed' || record.deleted) return
    built.push(reassessRuzaRecord(record, 'partial', nextLedgerStamp(record, uncheckedAt, observedAt)))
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

/** A new completion of the same task, or day of a series, leaves the earlier one as it is. */
export function updateReopenReceipts(
  receipts: ReopenReceipts,
  { completions, uncompletions }: CompletionEdges,
  builtRecords: RuzaRecord[],
): ReopenReceipts {
  const next = new Map(receipts)
  for (const edge of completions) {
    for (const [id, record] of next) {
      if (record.taskId === edge.taskId && completionIdDate(record) === completionIdDate(edge)) next.delete(id)
    }
  }
  for (const { id } of uncompletions) {
    next.delete(id)
    const record = builtRecords.findLast(built => built.id === id)
    if (record?.progress === 'partial' && !record.deleted) next.set(id, record)
  }
  return next
}
