/*
 * The form for correcting one understood task. It has no draft to save or discard: each field
 * sends its part through `onChange` as soon as it changes, and `onDone` only closes the form. Only
 * the title is also kept here, because what is typed and what is reported can differ.
 */
import { useState } from 'react'
import { useAppContext } from '../../core'
import { durationChoices, FieldButton, TimePickerDialog } from '../../editing'
import { isComposing } from '../../lib/composition'
import { priorities, type TaskPriority } from '../../tasks'
import { Button } from '../../ui/Button'
import { SelectField } from '../../ui/SelectField'
import { TextField } from '../../ui/TextField'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useTranslation } from '../../ui/useTranslation'
import { hasUrgency } from './apply/applySpoken'
import { useStepBack } from './useStepBack'
import type { ParsedVoiceTask } from './voiceTypes'

interface VoiceTaskFieldsProps {
  task: ParsedVoiceTask
  /**
   * Gets only the fields that changed; the caller merges them into the task.
   */
  onChange(change: Partial<ParsedVoiceTask>): void
  onDone(): void
}

/** Each change counts at once. */
export function VoiceTaskFields({ task, onChange, onDone }: VoiceTaskFieldsProps) {
  const { t } = useTranslation()
  const { today, formatTime, isMobile, isTablet, use24HourClock } = useAppContext()
  // A time can outlast its day: emptying the date sets only `date` to null, and the time button
  // then shows dashes until there is a day again.
  const { date, time, duration, priority } = task
  // The raw text of the field. Were the field fed from `task.title`, which is trimmed, the space
  // after "buy" would vanish before "milk" could be typed.
  const [title, setTitle] = useState(task.title)
  // Has no setter, so it stays the title with which the form was opened, however often `title`
  // changes. It is reported while the field is blank.
  const [formerTitle] = useState(title)
  const [isPickingTime, setPickingTime] = useState(false)
  const closePicker = () => setPickingTime(false)
  useStepBack('voiceTask', onDone)
  // The picker has its own step back on a phone, so going back closes it first and leaves the form
  // open.
  useHistoryBackClose({ open: isMobile && isPickingTime, key: 'voiceTime', onClose: closePicker, coveredBy: '' })
  return (
    <div className="grid min-w-0 grow grid-cols-2 gap-3 py-2 pr-2">
      <TextField
        label={t('task.title')}
        className="col-span-2"
        value={title}
        autoFocus
        onChange={event => {
          setTitle(event.target.value)
          // A task without a title could not be found again.
          onChange({ title: event.target.value.trim() || formerTitle })
        }}
        onKeyDown={event => {
          // During composition, Enter accepts the composed characters and must not close the form.
          if (event.key !== 'Enter' || isComposing(event.nativeEvent)) return
          // `onDone` may move the focus to a button while the key is still being handled; the
          // default action of Enter could then press that button.
          event.preventDefault()
          onDone()
        }}
      />
      <TextField
        type="date"
        label={t('task.date')}
        value={date ?? ''}
        onChange={event => onChange({ date: event.target.value || null })}
      />
      <FieldButton
        field={{ label: t('task.time'), text: date && time ? formatTime(time) : '––:––', isDisabled: false }}
        onClick={() => setPickingTime(true)}
      />
      <SelectField
        label={t('task.duration')}
        value={duration}
        choices={durationChoices(duration).map(value => ({ value, label: t('voice.minutesShort', { count: value }) }))}
        onChange={event => onChange({ duration: Number(event.target.value) })}
      />
      {hasUrgency(task) && (
        <SelectField
          label={t('task.priority')}
          value={priority}
          choices={priorities.map(({ value, label }) => ({ value, label: t(value ? label : 'voice.priorities.none') }))}
          onChange={event => onChange({ priority: Number(event.target.value) as TaskPriority })}
        />
      )}
      <Button className="col-span-2" onClick={onDone}>
        {t('common.done')}
      </Button>
      {isPickingTime && (
        <TimePickerDialog
          value={time ?? '09:00'}
          // In the inbox a time would be lost.
          onChange={picked => onChange({ time: picked, date: date ?? today })}
          onClose={closePicker}
          isTablet={isTablet}
          use24HourClock={use24HourClock}
        />
      )}
    </div>
  )
}
