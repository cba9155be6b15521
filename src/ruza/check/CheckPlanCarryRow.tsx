/*
 * Shows a task that was not started, with its plan and the steps that may follow. Steps runs an
 * action through carry and records its outcome with setOutcome; once the caller says the task has
 * left, that outcome is told with an undo in place of the buttons.
 */
import { useTranslation } from '../../ui/useTranslation'
import { currentTimedPlan } from '../dayModel'
import { CheckTitle } from './CheckTitle'
import { type CarryRowProps, ContinueControl, DoneStep, StepButton } from './NextStepControls'
import type { NotStartedItem } from './nextSteps'

interface CheckPlanCarryRowProps extends CarryRowProps {
  item: NotStartedItem
  /** By the step that was chosen here. */
  hasLeft: boolean
}

/** A task that was never started, and what comes next for it. */
export function CheckPlanCarryRow({ item, ...row }: CheckPlanCarryRowProps) {
  const { t } = useTranslation()
  const { task, allDay } = item
  // Read from the task itself, and shown only if the item isn't for the whole day.
  const plan = currentTimedPlan(task)
  return (
    <li data-row className="grid gap-2 rounded-lg border p-3">
      <CheckTitle title={task.title} task={task} />
      <p>{allDay ? t('task.allDay') : plan && row.texts.planText(plan)}</p>
      <div className="flex flex-wrap items-center gap-1 empty:hidden">
        <Steps item={item} {...row} />
      </div>
    </li>
  )
}

function Steps({ item, hasLeft, onUndo, ...row }: CheckPlanCarryRowProps) {
  const { t } = useTranslation()
  const { carry, texts, outcome, setOutcome } = row
  const { task, action: step, recurring } = item
  // A clash is no finished step, so it falls through and the controls stay for another try.
  if (hasLeft && outcome && outcome.kind !== 'clash') {
    // Functions, so only the text for the kind at hand is built. The test inside continued is
    // there for the type of slot.
    const told = {
      continued: () =>
        t('ruza.check.continued', { slot: outcome.kind === 'continued' && texts.slotText(outcome.slot) }),
      project: () => t('ruza.check.movedToProject'),
      inbox: () => t('ruza.check.movedToInbox'),
      deleted: () => t('ruza.check.deleted'),
    }
    return (
      <DoneStep task={task} onUndo={onUndo}>
        {told[outcome.kind]()}
      </DoneStep>
    )
  }
  if (recurring) return t('ruza.check.recurringNotStarted')
  if (step.kind !== 'continue') return null
  // The value of unschedule names the target, 'project' or another, and serves as both the choice
  // of label and the kind of the outcome.
  const { unschedule, remove } = step
  return (
    <>
      <ContinueControl step={step} {...row} />
      {unschedule && (
        <StepButton
          task={task}
          look="text"
          onClick={() => {
            // Any result but 'done' leaves the outcome untouched, so the row doesn't report a move
            // that didn't happen.
            if (carry.unscheduleTask(task) === 'done') setOutcome({ kind: unschedule })
          }}
        >
          {unschedule === 'project' ? t('ruza.check.moveToProject') : t('task.moveToInbox')}
        </StepButton>
      )}
      {remove && (
        <StepButton
          task={task}
          look="danger"
          onClick={() => {
            if (carry.deleteTask(task) === 'done') setOutcome({ kind: 'deleted' })
          }}
        >
          {t('common.delete')}
        </StepButton>
      )}
    </>
  )
}
