import { stampAfter } from '../../lib/mergeStamp'
import { mergeRuzaRecordsById, sameRecordData } from '../pickRecord'
import { completionAllowed, normalizeRuzaRecord, type RuzaRecord } from '../records'

// Takes back a write of one Do, and makes it again, as long as nothing else has changed that Do.

export interface RuzaUndoStep {
  id: string
  /** Null when the write made the Do. */
  before: RuzaRecord | null
  after: RuzaRecord
  /** What the next undo or redo has to find. */
  expect: RuzaRecord
}

export const createRuzaUndoStep = (before: RuzaRecord | null, after: RuzaRecord): RuzaUndoStep => ({
  id: after.id,
  before,
  after,
  expect: after,
})

type UndoneRecord = { conflict: true } | { blocked: 'completion' } | { record: RuzaRecord; replaces: RuzaRecord }

export function applyRuzaUndoStep(
  { id, before, after, expect }: RuzaUndoStep,
  direction: 'undo' | 'redo',
  records: RuzaRecord[],
  now: Date,
  isTaskCompleted: (record: RuzaRecord) => boolean,
): UndoneRecord {
  const copies = records.filter(record => record?.id === id)
  const [current] = mergeRuzaRecordsById(copies, [])
  // Undoing a later step has brought it back with a time of its own.
  if (!current || !sameRecordData({ ...current, updatedAt: expect.updatedAt }, expect)) return { conflict: true }
  const target = direction === 'redo' ? after : (before ?? { ...after, deleted: true })
  const completes = !target.deleted && target.progress === 'completed' && current.progress !== 'completed'
  if (completes && !completionAllowed(target, { taskCompleted: isTaskCompleted(target) }))
    return { blocked: 'completion' }
  const record = normalizeRuzaRecord({ ...target, updatedAt: stampAfter(now, current.updatedAt) })
  return { record, replaces: current }
}
