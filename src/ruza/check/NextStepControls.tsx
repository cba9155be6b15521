/*
 * Offers the step of one row and tells what came of it. ContinueControl runs carry.continueTask
 * and hands the result to the row's setOutcome; the outcome returns as a prop, so no state is kept
 * here. After a clash, an alert and an edit button take the place of the continue button.
 */
import type { ComponentProps, ReactNode } from 'react'
import { displayTitle } from '../../lib/titleText'
import type { ContinueStep, PlannedSlot, Task } from '../../tasks'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import type { CheckCarryActions } from './useCheckCarryActions'
import type { CheckTexts } from './useCheckTexts'

/** What a row tells of the step that was chosen in it. */
export type CarryOutcome =
  | { kind: 'continued'; slot: PlannedSlot }
  | { kind: 'project' | 'inbox' | 'deleted' }
  /** The step was refused: something else stands there. */
  | { kind: 'clash'; event: string }

export interface CarryRowProps {
  carry: CheckCarryActions
  texts: CheckTexts
  outcome?: CarryOutcome
  setOutcome(outcome: CarryOutcome): void
  /** Only while the row's own change is what undo would take back. */
  onUndo?(): void
}

interface StepButtonProps extends ComponentProps<typeof Button> {
  task: Task
  children: string
}

/**
 * Rows can show the same words, so the accessible label adds the task's title to them; that is why
 * children must be a plain string. The props are spread last, so a className or aria-label from
 * the caller replaces the one set here.
 */
export function StepButton({ task, ...button }: StepButtonProps) {
  const { t } = useTranslation()
  const label = `${button.children}${t('common.colon')}${displayTitle(task.title)}`
  return <Button className="text-sm text-balance" aria-label={label} {...button} />
}

interface DoneStepProps extends Pick<CarryRowProps, 'onUndo'> {
  task: Task
  children: ReactNode
}

export function DoneStep({ task, onUndo, children }: DoneStepProps) {
  const { t } = useTranslation()
  return (
    <>
      <span role="status" className="text-green">
        {children}
      </span>
      {onUndo && (
        <StepButton task={task} look="text" onClick={onUndo}>
          {t('shortcuts.undoAction')}
        </StepButton>
      )}
    </>
  )
}

interface ContinueControlProps extends Omit<CarryRowProps, 'onUndo'> {
  step: ContinueStep
}

export function ContinueControl({ step, carry, texts, outcome, setOutcome }: ContinueControlProps) {
  const { t } = useTranslation()
  const { task } = step
  const { isAllDay, duration: minutes } = step.slot
  const slot = texts.slotText(step.slot)
  if (outcome?.kind === 'clash') {
    // Empty for an event without a label, which picks the wording without a name.
    const { event } = outcome
    return (
      <>
        <span role="alert" className="mr-2 text-gold wrap-anywhere">
          {event ? t('ruza.check.clash', { slot, event }) : t('ruza.check.clashUnnamed', { slot })}
        </span>
        <StepButton task={task} onClick={() => carry.editOn(task, step.slot.date)}>
          {t('common.edit')}
        </StepButton>
      </>
    )
  }

  // A stale result sets no outcome: nothing was changed, and the button stays as it was.
  function proceed() {
    const result = carry.continueTask(step)
    if (result === 'done') setOutcome({ kind: 'continued', slot: step.slot })
    else if (result !== 'stale') setOutcome({ kind: 'clash', event: result.clashesWith })
  }
  // A timed slot whose duration is null or 0 is worded like a whole day, so no empty number of
  // minutes is shown.
  return (
    <StepButton task={task} onClick={proceed}>
      {isAllDay || !minutes ? t('ruza.check.continueAllDay', { slot }) : t('ruza.check.continue', { slot, minutes })}
    </StepButton>
  )
}
