/*
 * Maps each kind of next step to what its row offers: a control, a button, a plain text, a
 * finished step with undo, or nothing.
 */
import type { NextStep } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { type CarryRowProps, ContinueControl, DoneStep, StepButton } from './NextStepControls'

interface CheckDoCarryRowProps extends CarryRowProps {
  step: NextStep
}

/** What comes next for a task that was worked on. */
export function CheckDoCarryRow({ step, onUndo, ...row }: CheckDoCarryRowProps) {
  const { t } = useTranslation()
  const { carry, texts, outcome } = row
  switch (step.kind) {
    case 'continue':
      return <ContinueControl step={step} {...row} />
    case 'moved': {
      const { task, slot } = step
      const continuedTo = outcome?.kind === 'continued' ? outcome.slot : null
      // Undo is offered only if the slot chosen in this row is still the task's slot. Continued
      // here to 14:00 but now at 15:00, the task gets just the text; so does one without an
      // outcome, as undefined never equals the slot's date.
      if (continuedTo?.date !== slot.date || continuedTo.startTime !== slot.startTime)
        return t('ruza.check.next', { slot: texts.slotText(slot) })
      return (
        <DoneStep task={task} onUndo={onUndo}>
          {t('ruza.check.continued', { slot: texts.slotText(slot) })}
        </DoneStep>
      )
    }
    case 'schedule':
      return (
        <StepButton task={step.task} onClick={() => carry.editOn(step.task, step.date)}>
          {t('ruza.check.schedule')}
        </StepButton>
      )
    case 'followUp':
      return (
        <StepButton task={step.task} onClick={() => carry.openTaskBeside(step.task)}>
          {t('ruza.check.followUp')}
        </StepButton>
      )
    case 'none':
      return null
  }
}
