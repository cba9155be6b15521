/*
 * Offers the progress of a Do as a select with a hint beneath that explains the state of
 * "completed". The value, the lock and the change handler go to the select, while the remaining
 * props travel together as one state to hintOf and also decide whether "completed" is among the
 * choices. Nothing is stored here: a choice goes out through onChange and comes back as value.
 */
import type { ParseKeys } from 'i18next'
import { useId } from 'react'
import { useDoTexts } from '../../editing'
import { SelectField } from '../../ui/SelectField'
import { useTranslation } from '../../ui/useTranslation'
import { type DoProgress, doProgresses, type RuzaRecord } from '../records'

interface DoProgressFieldProps {
  value: DoProgress
  onChange(progress: DoProgress): void
  isLocked: boolean
  record?: RuzaRecord
  canComplete: boolean
  /** "Completed" was chosen, and is out of reach since. */
  isBlocked: boolean
  taskCompleted: boolean
  offersTask: boolean
}

export function DoProgressField({ value, onChange, isLocked, ...state }: DoProgressFieldProps) {
  const { t } = useTranslation()
  const { progressOf } = useDoTexts()
  const hintId = useId()
  const { record, canComplete, isBlocked } = state
  const hint = hintOf(state)
  // A value or stored progress of "completed" keeps its option even when canComplete is false, or
  // the select would hold a value that it has no option for.
  const offersCompleted = canComplete || value === 'completed' || record?.progress === 'completed'
  return (
    <div className="grid grid-cols-1 gap-1">
      <SelectField
        label={t('ruza.view.progressLabel')}
        aria-describedby={hintId}
        disabled={isLocked}
        value={value}
        choices={doProgresses
          .filter(progress => progress !== 'completed' || offersCompleted)
          .map(progress => ({ value: progress, label: progressOf(progress) }))}
        onChange={({ target }) => onChange(target.value as DoProgress)}
      />
      <p
        id={hintId}
        role={isBlocked ? 'status' : undefined}
        className={`text-sm ${isBlocked ? 'text-red' : 'text-soft'}`}
      >
        {hint && t(hint)}
      </p>
    </div>
  )
}

/** Why "Completed" is offered, or isn't. */
function hintOf(state: Omit<DoProgressFieldProps, 'value' | 'onChange' | 'isLocked'>): ParseKeys | null {
  const { record, canComplete, isBlocked, taskCompleted, offersTask } = state
  // The order decides: a blocked completion is reported even when the stored Do is already
  // completed.
  if (isBlocked) return 'ruza.view.completionUnavailable'
  if (record?.progress === 'completed') return 'ruza.view.completedStays'
  // A new Do gets no hint here, whether or not it can be completed.
  if (!record || canComplete) return null
  if (record.source === 'completion') return 'ruza.view.checkTaskAgain'
  if (record.taskId === null) return null
  if (offersTask) return 'ruza.view.completeTaskInstead'
  return taskCompleted ? 'ruza.view.taskAlreadyDone' : 'ruza.view.linkedNoCompletion'
}
