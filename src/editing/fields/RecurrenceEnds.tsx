/*
 * Says when a series stops: never, on a date, or after a number of times. RecurrenceEndsField ties
 * the choice to the new task's draft, while RecurrenceEnds knows only a rule and a callback and
 * can serve another owner. Each report carries a date, a count or neither, so the two are never
 * sent together.
 */
import { type ReactNode, useState } from 'react'
import { useAppContext, useWatchedPart } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { firstSeriesDay } from '../../tasks'
import { scrollOn } from '../../ui/scrollOn'
import { useTranslation } from '../../ui/useTranslation'
import { useNewTask } from '../newTaskContext'
import { DatePickerModal } from '../pickers/DatePickerModal'
import { mostOccurrences, type RecurrenceEnd, readOccurrences, withEnd } from '../recurrenceRules'
import type { FieldProps } from './FieldButton'

export function RecurrenceEndsField({ field }: { field: Pick<FieldProps['field'], 'label' | 'text'> }) {
  const { setNewTask, taskDraft } = useAppContext()
  const { recurrence } = useNewTask()
  const firstDay = useWatchedPart(taskDraft, firstSeriesDay)
  // The end is merged into the rule that the draft has at that moment. A draft without a rule is
  // handed back as it is, since there is nothing to end.
  return (
    <div className="grid gap-1">
      <span aria-hidden className="text-sm text-soft">
        {field.label}
      </span>
      <RecurrenceEnds
        label={field.label}
        rule={recurrence ?? {}}
        firstDay={firstDay}
        dateText={field.text}
        onChange={end =>
          setNewTask(task => (task.recurrence ? { ...task, recurrence: withEnd(task.recurrence, end) } : task))
        }
      />
    </div>
  )
}

/** In place of the field until there is a rule that can end. */
export function NoRecurrenceEnds() {
  // Draws the real field, so that the same controls show; `inert` keeps focus and presses away
  // from them.
  const { t } = useTranslation()
  return (
    <div inert className="col-span-full opacity-50">
      <RecurrenceEndsField field={{ label: t('task.recurrenceEnds'), text: t('recurrence.onDate') }} />
    </div>
  )
}

interface RecurrenceEndsProps {
  label: string
  rule: RecurrenceEnd
  /** The series can't end before it. */
  firstDay: string | undefined
  /** On the button for an end date. */
  dateText: ReactNode
  /**
   * Gets the end alone and not the whole rule, empty for never. Joining it to the rest of the rule
   * is the caller's part.
   */
  onChange(end: RecurrenceEnd): void
}

/**
 * The count that a press on the third choice starts with. It can't be 0, which would read as no
 * count and leave the choice unmarked.
 */
const firstCount = 10

/** Never, on a date, or after some times. */
export function RecurrenceEnds({ label, rule, firstDay = '', dateText, onChange }: RecurrenceEndsProps) {
  const { t } = useTranslation()
  const { endDate, maxOccurrences } = rule
  // Without an end date the picker opens on today, or on the first day if the series starts later.
  const today = toDateKey(new Date())
  // Day keys are compared as strings. An unknown first day is the empty string, and nothing sorts
  // before that, so no date is then too early.
  const isTooEarly = Boolean(endDate && endDate < firstDay)
  const [isPicking, setPicking] = useState(false)
  // What is marked comes from the rule and not from the last press. The date choice only opens the
  // picker, so closing that without a day leaves the former choice marked.
  const choices = [
    { text: t('common.never'), isChosen: !endDate && !maxOccurrences, choose: () => onChange({}) },
    { text: dateText, isChosen: Boolean(endDate), choose: () => setPicking(true) },
    {
      text: t('recurrence.after'),
      isChosen: Boolean(maxOccurrences),
      // A count that is there stays: with 5 set, another press does nothing instead of going back
      // to 10.
      choose: () => maxOccurrences || onChange({ maxOccurrences: firstCount }),
    },
  ]
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields
    <div role="group" aria-label={label} className="flex flex-wrap items-center gap-x-3 gap-y-2">
      <div className="flex rounded-md bg-well p-1">
        {choices.map(({ text, isChosen, choose }, index) => (
          <button
            key={index}
            type="button"
            aria-pressed={isChosen}
            data-wrong={(isChosen && isTooEarly) || undefined}
            onClick={choose}
            className="min-h-9 rounded-sm px-3 leading-4.5 text-soft transition-colors max-zoomed-phone:px-1 hover:text-ink aria-pressed:bg-surface aria-pressed:text-ink aria-pressed:shadow-card pointer-coarse:min-h-touch"
          >
            {text}
          </button>
        ))}
      </div>
      {maxOccurrences && <CountField count={maxOccurrences} onChange={count => onChange({ maxOccurrences: count })} />}
      {isTooEarly && (
        <p role="alert" className="text-sm text-red">
          {t('recurrence.endsTooEarly')}
        </p>
      )}
      {isPicking && (
        <DatePickerModal
          value={endDate || (today < firstDay ? firstDay : today)}
          min={firstDay}
          onChange={date => onChange({ endDate: date })}
          onClose={() => setPicking(false)}
        />
      )}
    </div>
  )
}

/** Holds whatever is typed, so that 10 can become 5; only a count counts. */
function CountField({ count, onChange }: { count: number; onChange(count: number): void }) {
  const { t } = useTranslation()
  // Takes the count only when the field appears. Choosing never removes the field, so coming back
  // to a count starts it afresh with 10.
  const [text, setText] = useState(String(count))
  return (
    <label className="flex items-center gap-2">
      <input
        type="number"
        min={1}
        max={mostOccurrences}
        value={text}
        onChange={event => {
          // The text follows every keystroke, while the rule keeps its last good count until the
          // text reads as one again. If the field is left empty, that last count comes back into
          // it.
          setText(event.target.value)
          const typed = readOccurrences(event.target.value)
          if (typed) onChange(typed)
        }}
        onBlur={() => text || setText(String(count))}
        onWheel={scrollOn}
        className="min-h-touch w-20 field-frame px-3 invalid:border-red"
      />
      {t('recurrence.times')}
    </label>
  )
}
