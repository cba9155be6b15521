/*
 * Draws the fields that kinds of frames have in common and leaves the rest to its caller. It holds
 * no values itself: each control passes its own field to onChange, and the caller gives the new
 * fields back with the next render. The caller also decides what submitting does and which problem
 * is shown, and fills the slots for the notice, the days, the extra button and further controls.
 */
import type { ReactNode } from 'react'
import { useBusyWhile } from '../../core'
import { Button } from '../../ui/Button'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { ColorSwatches } from '../../ui/ColorSwatches'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import { FrameTimes } from './FrameTimes'
import type { FrameFields } from './frameFields'
import { Problem, type SaveProblem } from './Problem'

type BasicFields = Pick<FrameFields, 'label' | 'start' | 'end' | 'color' | 'energyLevel'>

interface FrameFormProps {
  fields: BasicFields
  /**
   * Gets just the fields that changed, so the caller has to merge them into what it holds.
   */
  onChange(changes: Partial<BasicFields>): void
  isChanged: boolean
  /** Above everything else. */
  notice: ReactNode
  /**
   * Changes how the times are shown, not what onChange reports. Without it FrameTimes shows them
   * as they are.
   */
  formatTime?(time: string): string
  problem: SaveProblem
  submitLabel: string
  onSubmit(): void
  onCancel(): void
  /** When the frame holds, between its name and its times. */
  days?: ReactNode
  /** Beside the buttons. */
  extra?: ReactNode
  children?: ReactNode
}

/** What every frame has. */
export function FrameForm({ fields, onChange, formatTime, notice, days, extra, children, ...form }: FrameFormProps) {
  const { t } = useTranslation()
  // Counts as busy from the first change on, not from the moment the form opens.
  useBusyWhile(form.isChanged)
  return (
    <form
      noValidate
      onSubmit={event => {
        // Without this the browser would send the form itself and load the page anew. Its own
        // field checks are off through noValidate, so an empty name reaches onSubmit as well and
        // the caller has to check it.
        event.preventDefault()
        form.onSubmit()
      }}
      className="grid grid-cols-1 gap-4"
    >
      {notice}
      <Problem problem={form.problem} />
      <TextField
        label={t('habit.habitName')}
        placeholder={t('frames.namePlaceholder')}
        autoFocus
        value={fields.label}
        onChange={event => onChange({ label: event.target.value })}
      />
      {days}
      <FrameTimes start={fields.start} end={fields.end} format={formatTime} onChange={onChange} />
      <div className="grid gap-1">
        <span className="text-sm text-soft">{t('common.color')}</span>
        <ColorSwatches
          of="frame"
          className="-mx-1 flex flex-wrap"
          color={fields.color}
          onChoose={color => onChange({ color })}
        />
      </div>
      <div className="grid gap-1">
        <span className="text-sm text-soft">{t('frames.energyLevel')}</span>
        <ChoiceBar
          look="segments"
          label={t('frames.energyLevel')}
          choices={[
            { value: 'low', label: t('task.lowPriority') },
            { value: 'medium', label: t('task.mediumPriority') },
            { value: 'high', label: t('task.highPriority') },
          ]}
          value={fields.energyLevel}
          onChange={energyLevel => onChange({ energyLevel })}
        />
      </div>
      {children}
      <div className="flex flex-wrap justify-end gap-3">
        {extra && <span className="mr-auto">{extra}</span>}
        <Button onClick={form.onCancel}>{t('common.cancel')}</Button>
        <Button type="submit" look="primary">
          {form.submitLabel}
        </Button>
      </div>
    </form>
  )
}
