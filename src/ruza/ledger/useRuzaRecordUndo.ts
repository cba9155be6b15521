/*
 * Gives each write of a Do a pair of undo and redo actions in the planner's history. A step is
 * made from the copies before and after the write. When it is run, it is applied to the working
 * set of that moment, and the outcome is written through recordRuza together with the copy it
 * replaces. Both directions share one step object, which is brought up to date after each success.
 */
import type { TFunction } from 'i18next'
import { useCommands } from '../../core'
import type { RecurringTask, Task } from '../../tasks'
import type { RuzaRecord } from '../records'
import { buildRecordTaskResolver } from '../recordTasks'
import type { RuzaWriteResult } from './recordController'
import { applyRuzaUndoStep, createRuzaUndoStep, type RuzaUndoStep } from './undoStep'

interface StepResult {
  ok: boolean
  message: string
}

interface RecordUndoInput {
  readRuzaWorkingSet(): RuzaRecord[] | undefined
  recordRuza(records: RuzaRecord[], replaced: RuzaRecord[]): Promise<RuzaWriteResult>
  pushUndoAction(action: { undo(): Promise<StepResult>; redo(): Promise<StepResult> }): void
  tasks: Task[]
  unscheduledTasks: Task[]
  expandedRecurringTasks: Task[]
  recurringTasks: RecurringTask[]
  t: TFunction
}

type Direction = 'undo' | 'redo'

/** Gives the writes of single Dos their steps in the planner's history. */
export function useRuzaRecordUndo(input: RecordUndoInput) {
  const { t, readRuzaWorkingSet, recordRuza, pushUndoAction } = input

  function isTaskCompleted(record: RuzaRecord): boolean {
    const { tasks, unscheduledTasks, expandedRecurringTasks, recurringTasks } = input
    const taskLookup = [...tasks, ...unscheduledTasks, ...expandedRecurringTasks]
    // A record whose task isn't found counts as not completed.
    return buildRecordTaskResolver({ taskLookup, recurringTasks })(record)?.completed === true
  }

  /** At the time of the step, when the planner may be another one than at that of the write. */
  const { take } = useCommands({
    async take(step: RuzaUndoStep, direction: Direction): Promise<StepResult> {
      // Read anew on each run. Without a working set the step fails before anything is written.
      const records = readRuzaWorkingSet()
      if (!records) return { ok: false, message: t('ruza.undo.failed') }
      const undone = applyRuzaUndoStep(step, direction, records, new Date(), isTaskCompleted)
      if ('conflict' in undone) return { ok: false, message: t('ruza.undo.changed') }
      if ('blocked' in undone) return { ok: false, message: t('ruza.undo.completionBlocked') }
      const result = await recordRuza([undone.record], [undone.replaces])
      // A held write counts as done. Any other failure leaves step.expect as it was.
      if (!result.ok && !result.held) {
        const message = t(result.error === 'recordChanged' ? 'ruza.undo.changed' : 'ruza.undo.failed')
        return { ok: false, message }
      }
      // The next run starts from the copy just written: a redo goes by the undone copy, not by
      // that of the first write.
      step.expect = undone.record
      return { ok: true, message: t(direction === 'undo' ? 'ruza.undo.undone' : 'ruza.undo.redone') }
    },
  })

  return useCommands({
    /** To be called after each write that succeeded; `before` is null for a new Do. */
    recordRuzaUndo(before: RuzaRecord | null, after: RuzaRecord) {
      const step = createRuzaUndoStep(before, after)
      pushUndoAction({ undo: () => take(step, 'undo'), redo: () => take(step, 'redo') })
    },
  })
}
