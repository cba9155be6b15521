/*
 * Shows the date, start and end of a Do as buttons and opens one picker at a time for them. The
 * form belongs to the caller: pickers and the clear button send partial changes through onChange,
 * and the new values come back in form. The end has no date of its own, so endDateOf derives it,
 * and a line with both dates appears when it differs from the start's.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import { useAppContext } from '../../core'
import { DatePickerModal, FieldButton, TimePickerDialog } from '../../editing'
import { monthAndDay } from '../../lib/dateLabels'
import { IconButton } from '../../ui/IconButton'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import type { DoPoint } from '../doTimes'
import type { RuzaRecord } from '../records'
import { type DoForm, endDateOf } from './doForm'

interface DoTimesFieldsProps {
  form: DoForm
  record?: RuzaRecord
  /** Where a Do without times was recorded. */
  point: DoPoint | null
  isLocked: boolean
  /**
   * Carries only what changes: one field from a picker, all three from the clear button.
   */
  onChange(times: Partial<DoForm>): void
}

/** When the Do was, as three buttons that open a picker each. */
export function DoTimesFields({ form, record, point, isLocked, onChange }: DoTimesFieldsProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { formatTime, isTablet, use24HourClock } = useAppContext()
  // Doubles as the key of the form field, so one time picker serves both start and end by reading
  // form[picked] and writing under the same name.
  const [picked, setPicked] = useState<'date' | 'startTime' | 'endTime' | null>(null)
  const { date, startTime, endTime } = form
  const close = () => setPicked(null)
  const day = (date: string) => monthAndDay(date, 'short', language)
  // From 23:00 to 01:00 on 2024-05-01 this is 2024-05-02, so the line with both dates shows. A
  // record of 24 hours or more keeps its number of days instead.
  const endDate = endDateOf(form, record)
  const button = (field: NonNullable<typeof picked>, label: string, text: string, className?: string) => (
    <FieldButton
      field={{ label, text: text || '—', isDisabled: isLocked }}
      className={className}
      onClick={() => setPicked(field)}
    />
  )
  // A start can be cleared only where a point exists to fall back on. Clearing also resets the
  // date and end to that point, because an empty start beside a changed date or end makes
  // intervalOf throw on writing.
  const canClear = point !== null && startTime !== ''
  const keptFocus = useKeptFocus<HTMLDivElement>()

  return (
    <div className="grid grid-cols-1 gap-1">
      <div className="grid grid-cols-2 gap-2 sm:grid-cols-3" {...keptFocus}>
        <div className="max-sm:col-span-full">{button('date', t('common.date'), day(date))}</div>
        <div data-row className="relative">
          {button('startTime', t('common.start'), formatTime(startTime), canClear ? 'pr-10!' : '')}
          {canClear && (
            <IconButton
              label={t('common.clear')}
              aria-label={`${t('common.clear')}${t('common.colon')}${t('common.start')}`}
              disabled={isLocked}
              className="absolute right-0 bottom-0"
              onClick={() => onChange({ date: point.date, startTime: '', endTime: point.time })}
            >
              <X size={16} />
            </IconButton>
          )}
        </div>
        {button('endTime', t('common.end'), formatTime(endTime))}
      </div>
      {startTime && endDate !== date && (
        <p className="text-sm text-soft">
          {day(date)}, {formatTime(startTime)} – {day(endDate)}, {formatTime(endTime)}
        </p>
      )}
      {picked === 'date' && <DatePickerModal value={date} onChange={date => onChange({ date })} onClose={close} />}
      {(picked === 'startTime' || picked === 'endTime') && (
        <TimePickerDialog
          value={form[picked] || point?.time || startTime || '09:00'}
          onChange={time => onChange({ [picked]: time })}
          onClose={close}
          isTablet={isTablet}
          use24HourClock={use24HourClock}
        />
      )}
    </div>
  )
}
