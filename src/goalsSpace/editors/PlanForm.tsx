/*
 * Gives the goal and project editors a common form with its buttons, and two fields they share,
 * for colour and status. None of these parts keeps the values: they show what they are given and
 * report each choice, while the editor owns the draft. The submit handler runs only when the
 * editor says the form can be saved.
 */
import type { ReactNode } from 'react'
import { useBusyWhile } from '../../core'
import type { PlanStatus } from '../../goals'
import { Button } from '../../ui/Button'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { ColorSwatches } from '../../ui/ColorSwatches'
import { fieldsOf } from '../../ui/lostField'
import { useTranslation } from '../../ui/useTranslation'

interface PlanFormProps {
  /**
   * Whether the draft differs from where it began; it marks the app as busy for that long.
   */
  isChanged: boolean
  canSave: boolean
  submitLabel: string
  onSubmit(): void
  onCancel(): void
  /** Beside the buttons, such as one that deletes. */
  extra?: ReactNode
  children: ReactNode
}

/** The frame of the editors for goals and projects. */
export function PlanForm({ isChanged, canSave, submitLabel, onSubmit, onCancel, extra, children }: PlanFormProps) {
  const { t } = useTranslation()
  useBusyWhile(isChanged)
  return (
    <form
      onSubmit={event => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault()
        // Checked here as well as on the button, so the rule holds however the submit event came
        // about.
        if (canSave) onSubmit()
      }}
      className="grid grid-cols-1 gap-4"
      {...fieldsOf('plan')}
    >
      {children}
      <div className="flex flex-wrap justify-end gap-3">
        {extra && <span className="mr-auto">{extra}</span>}
        <Button onClick={onCancel}>{t('common.cancel')}</Button>
        <Button type="submit" look="primary" disabled={!canSave}>
          {submitLabel}
        </Button>
      </div>
    </form>
  )
}

export function ColorChoice({ color, onChoose }: { color: string; onChoose(color: string): void }) {
  const { t } = useTranslation()
  return (
    <div className="grid gap-1">
      <span className="text-sm text-soft">{t('common.color')}</span>
      <ColorSwatches className="-mx-1 flex flex-wrap" color={color} onChoose={onChoose} />
    </div>
  )
}

interface StatusChoiceProps {
  status: PlanStatus
  onChoose(status: PlanStatus): void
  /** Why it can't be completed yet. */
  barrier: string | null
}

/**
 * A barrier locks the completed choice only for a plan that isn't completed yet. With an open task
 * left, an active project can't be completed but can be archived; one already completed keeps its
 * choice enabled, though the reason is still shown below.
 */
export function StatusChoice({ status, onChoose, barrier }: StatusChoiceProps) {
  const { t } = useTranslation()
  return (
    <div className="grid gap-1">
      <span className="text-sm text-soft">{t('common.status')}</span>
      <ChoiceBar
        look="segments"
        label={t('common.status')}
        choices={[
          { value: 'active', label: t('common.active') },
          { value: 'completed', label: t('common.completed'), isDisabled: barrier !== null && status !== 'completed' },
          { value: 'archived', label: t('common.archived') },
        ]}
        value={status}
        onChange={onChoose}
      />
      {barrier && <p className="text-sm text-soft">{barrier}</p>}
    </div>
  )
}
