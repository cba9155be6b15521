/*
 * Chooses how many minutes the new task takes, from a list that durationChoices makes with the
 * present duration in hand.
 */
import { useAppContext } from '../../core'
import { SelectField } from '../../ui/SelectField'
import { useTranslation } from '../../ui/useTranslation'
import { durationChoices } from '../editorModel'
import { useNewTask } from '../newTaskContext'
import type { FieldProps } from './FieldButton'

export function DurationField({ field }: FieldProps) {
  const { t } = useTranslation()
  const { setNewTask } = useAppContext()
  const { duration } = useNewTask()
  // A select hands back its value as a string, so it is made a number again before it goes into
  // the draft.
  return (
    <SelectField
      label={field.label}
      disabled={field.isDisabled}
      value={duration}
      choices={durationChoices(duration).map(value => ({
        value,
        label: t('common.minutesShort', { count: value }),
      }))}
      onChange={event => setNewTask(task => ({ ...task, duration: Number(event.target.value) }))}
    />
  )
}
