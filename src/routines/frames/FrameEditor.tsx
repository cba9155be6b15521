/*
 * Edits one frame, or makes a new one when none is given. The typed fields live in a kept form,
 * and every control reports its part of them through change. Saving builds a full record from the
 * frame and these fields, checks it against the frames that count for the viewed person, and
 * either shows the problem or stores the record and closes. FrameForm draws what it shares with
 * other forms; the weekdays, the buffer, the tags, the switch and the delete button are put into
 * it from here.
 */
import { Trash2 } from 'lucide-react'
import { useId, useState } from 'react'
import { useAppContext, useFeatureContext, useKeptForm } from '../../core'
import type { Frame } from '../../lib/busyTime'
import { dayAtNoon, weekdayOfDate } from '../../lib/civilDate'
import { weekdayName } from '../../lib/dateLabels'
import { formatDateForLocale } from '../../lib/localeText'
import { Button } from '../../ui/Button'
import { Choice, Choices } from '../../ui/ChoiceBar'
import { LeftOverNotice } from '../../ui/LeftOverNotice'
import { Switch } from '../../ui/Switch'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { FrameForm } from './FrameForm'
import { type FrameFields, fieldsOfFrame, validateFrame, withTypedFields } from './frameFields'

const weekdays = [0, 1, 2, 3, 4, 5, 6]
/**
 * Gives a new array and leaves the old one as it was, since that one belongs to the form's state.
 * An added value goes to the end: 2 toggled into [1, 3] gives [1, 3, 2], which is why FrameDays
 * sorts the result. Single digits sort rightly even as text.
 */
const toggled = <Value,>(values: Value[], value: Value) =>
  values.includes(value) ? values.filter(other => other !== value) : [...values, value]

interface FrameEditorProps {
  /** None for a new frame. */
  frame?: Frame
  onClose(): void
}

export function FrameEditor({ frame, onClose }: FrameEditorProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { allTags } = useAppContext()
  const { gtdFrames, saveFrame, deleteFrame, multiUserEnabled, ownedBy, hrViewUserSyncId } = useFeatureContext()
  // The key keeps the forms of different frames apart, as in "frame:hers". New frames share
  // "frame:new", so what is left over from one unfinished new frame belongs to the next.
  const kept = useKeptForm(`frame:${frame?.id ?? 'new'}`, () => fieldsOfFrame(frame))
  const { form: fields, changes, isLeftOver, change, drop } = kept
  // What the frame has can be taken from it, also when only others' tasks bear it.
  const tags = multiUserEnabled ? [...new Set([...allTags, ...fields.tagAffinity])] : allTags
  // The text sits in an object so that a second failure with the same words is still a change of
  // state.
  const [problem, setProblem] = useState({ text: '' })
  // Cancelling, saving and deleting all leave through here, so that the kept form is ended before
  // the editor goes.
  const close = () => {
    kept.end()
    onClose()
  }

  // The order matters: the record is checked before it is stored, and close comes last because it
  // ends the form that holds the typed fields.
  function save() {
    const record = withTypedFields(gtdFrames, frame, fields)
    // Frames of other people stand in their days, not in this one's.
    const besides = gtdFrames.filter(other => ownedBy(other, hrViewUserSyncId))
    const text = validateFrame(record, besides, t, language)
    // Set in either case, so that an empty text clears the problem of an earlier try.
    setProblem({ text })
    if (text) return
    saveFrame(record)
    close()
  }
  return (
    <FrameForm
      fields={fields}
      onChange={change}
      isChanged={Object.keys(changes).length > 0}
      notice={isLeftOver && <LeftOverNotice onDrop={drop} />}
      problem={problem}
      submitLabel={t(frame ? 'task.saveChanges' : 'frames.createFrame')}
      onSubmit={save}
      onCancel={close}
      days={<FrameDays fields={fields} onChange={change} />}
      extra={
        frame && (
          <Button
            look="danger"
            className="-ml-4"
            onClick={() => {
              // The editor closes when deleteFrame reports success. Otherwise it stays open with
              // its fields and says that the frame was not deleted.
              if (deleteFrame(frame.id)) close()
              else setProblem({ text: t('frames.notDeleted') })
            }}
          >
            <Trash2 size={18} />
            {t('common.delete')}
          </Button>
        )
      }
    >
      <label className="grid gap-1">
        <span className="text-sm text-soft">{t('frames.taskBuffer', { minutes: fields.bufferMinutes })}</span>
        <input
          type="range"
          min={0}
          max={30}
          step={5}
          value={fields.bufferMinutes}
          onChange={event => change({ bufferMinutes: event.target.valueAsNumber })}
          className="min-h-touch accent-accent"
        />
      </label>
      {tags.length > 0 && (
        <div className="grid gap-1">
          <span className="text-sm text-soft">{t('frames.tagAffinity')}</span>
          <Choices>
            {tags.map(tag => (
              <Choice
                key={tag}
                isChosen={fields.tagAffinity.includes(tag)}
                onPress={() => change({ tagAffinity: toggled(fields.tagAffinity, tag) })}
              >
                #{tag}
              </Choice>
            ))}
          </Choices>
        </div>
      )}
      <Switch label={t('common.enabled')} checked={fields.enabled} onChange={enabled => change({ enabled })} />
    </FrameForm>
  )
}

interface FrameDaysProps {
  fields: FrameFields
  onChange(changes: Partial<FrameFields>): void
}

/** The frame's weekdays; or its only date, from which it can be made to return each week. */
function FrameDays({ fields: { days, singleDate }, onChange }: FrameDaysProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const id = useId()
  // A single date takes precedence over the weekdays. Making the frame recurring clears singleDate
  // and sets days in the same change, so the next render shows the buttons below with that date's
  // weekday pressed. A date that yields no weekday falls back to day 0.
  if (singleDate) {
    const date = formatDateForLocale(dayAtNoon(singleDate), { dateStyle: 'full' }, language)
    return (
      <div className="grid gap-1">
        <span className="text-sm text-soft">{t('goals.hzSchedule')}</span>
        <div className="flex flex-wrap items-center justify-between gap-2">
          <span>
            {date} · {t('frames.oneTime')}
          </span>
          <Button onClick={() => onChange({ singleDate: undefined, days: [weekdayOfDate(singleDate) ?? 0] })}>
            {t('goals.hzRecurring')}
          </Button>
        </div>
      </div>
    )
  }
  return (
    <fieldset aria-labelledby={id} className="grid gap-1">
      <span id={id} className="text-sm text-soft">
        {t('common.days')}
      </span>
      <div className="flex flex-wrap gap-1">
        {weekdays.map(day => (
          <button
            key={day}
            type="button"
            aria-pressed={days.includes(day)}
            onClick={() => onChange({ days: toggled(days, day).sort() })}
            className="min-h-touch min-w-fit grow basis-0 rounded-md px-1 border border-edge text-sm transition-colors hover:bg-well aria-pressed:border-accent aria-pressed:bg-accent-well aria-pressed:text-accent"
          >
            {weekdayName(day, 'short', language)}
          </button>
        ))}
      </div>
    </fieldset>
  )
}
