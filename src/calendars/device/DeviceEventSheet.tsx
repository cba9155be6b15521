/*
 * Shows the sheet in which an event of a device calendar is edited. The sync context says which
 * event is open and takes the result, while the fields work on a form kept under the event's id.
 * Each field passes only its own part to `change`, and nothing reaches the calendar code until the
 * form is submitted or the event is reloaded. Both of these ways call `end` before they hand over.
 */
import { type FormEvent, useState } from 'react'
import { useAppContext, useKeptForm, useSyncContext } from '../../core'
import { DatePickerModal, durationChoices, FieldButton, SheetDialog, TimePickerDialog } from '../../editing'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import type { Task } from '../../tasks'
import { Button } from '../../ui/Button'
import { ColorSwatches, Swatch } from '../../ui/ColorSwatches'
import { Labelled } from '../../ui/Labelled'
import { LeftOverNotice } from '../../ui/LeftOverNotice'
import { SelectField } from '../../ui/SelectField'
import { Switch } from '../../ui/Switch'
import { TextField } from '../../ui/TextField'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { formOf } from './eventForm'

/** Changes an event of the device's own calendars. */
export function DeviceEventSheet() {
  const event = useSyncContext().mobileEditingNativeEvent
  // The key makes React build the sheet anew for another event. Otherwise an open picker would
  // stay from the one before.
  return event && <EventSheet key={event.id} event={event} />
}

/**
 * A component of its own, since its hooks need an event and may not be called only at times.
 */
function EventSheet({ event }: { event: Task }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { isTablet, use24HourClock, formatTime } = useAppContext()
  const { closeNativeEvent, saveMobileEditNativeEvent, clearNativeEventOverride } = useSyncContext()
  // The id in the name keeps the forms of different events apart. `isLeftOver` brings up a notice,
  // whose button calls `drop`.
  const { form, change, isLeftOver, drop, end } = useKeptForm(`device-event:${event.id}`, () => formOf(event))
  // One state for both pickers, so that they can't be open at once.
  const [openPicker, setOpenPicker] = useState<'date' | 'time' | null>(null)
  const { title, date, startTime, duration, isAllDay, color, notes } = form
  // An empty colour becomes undefined too, so that no inline style is set. The dot then falls back
  // to its grey class, and the swatch for the calendar's colour gets a border to be seen at all.
  const calendarColor = event.nativeCalendarColor || undefined

  const submit = (submission: FormEvent) => {
    // Without this the browser would send the form itself and load the page anew.
    submission.preventDefault()
    end()
    // The whole form goes, not only what was changed. For an all-day event it still holds a time
    // and a duration: their fields are merely disabled, and show the old values again once the
    // switch is turned off.
    saveMobileEditNativeEvent(form)
  }
  // Closing the sheet calls neither `end` nor save. An empty `color` stands for the calendar's
  // own: the dot then takes its inline colour, while a chosen one is a class, for which the inline
  // colour has to be left out. The pickers stand beside the form, not in it, so their buttons are
  // no part of it. A select gives its value as text, hence the conversion of the duration to a
  // number.
  return (
    <SheetDialog
      historyKey="tlNativeEventEditor"
      title={t('task.editEvent')}
      closeLabel={t('common.close')}
      onClose={closeNativeEvent}
    >
      <form onSubmit={submit} className="grid grid-cols-1 gap-4">
        {event.calendarName && (
          <p className="flex items-center gap-2 text-soft">
            <span
              className={`size-3 shrink-0 rounded-full ${color || 'bg-soft'}`}
              style={{ backgroundColor: color ? undefined : calendarColor }}
            />
            <span className="wrap-anywhere">{t('task.fromCalendar', { calendar: event.calendarName })}</span>
          </p>
        )}
        {isLeftOver && <LeftOverNotice onDrop={drop} />}
        <TextField
          label={t('task.title')}
          autoComplete="off"
          value={title}
          onChange={({ target }) => change({ title: target.value })}
        />
        <fieldset>
          <legend className="text-sm text-soft">{t('task.colorOverride')}</legend>
          <div className="-mx-1 grid w-max grid-cols-5 gap-x-4 sm:grid-cols-10 sm:gap-x-0">
            <Swatch
              label={t('task.useCalendarColor')}
              isChosen={!color}
              onChoose={() => change({ color: '' })}
              className={calendarColor ? 'text-white' : 'border border-edge'}
              color={calendarColor}
            />
            <ColorSwatches color={color} onChoose={name => change({ color: name })} className="contents" />
          </div>
        </fieldset>
        <div className="grid grid-cols-2 gap-3">
          <FieldButton
            field={{
              label: t('task.date'),
              text: formatDateForLocale(
                dayAtNoon(date),
                { weekday: 'short', month: 'short', day: 'numeric' },
                language,
              ),
              isDisabled: false,
            }}
            onClick={() => setOpenPicker('date')}
          />
          <FieldButton
            field={{
              label: t('task.time'),
              text: isAllDay ? t('task.allDay') : formatTime(startTime),
              isDisabled: isAllDay,
            }}
            onClick={() => setOpenPicker('time')}
          />
          <SelectField
            label={t('task.duration')}
            disabled={isAllDay}
            value={duration}
            choices={durationChoices(duration).map(value => ({
              value,
              label: t('common.minutesShort', { count: value }),
            }))}
            onChange={({ target }) => change({ duration: Number(target.value) })}
          />
          <div className="self-end">
            <Switch label={t('task.allDay')} checked={isAllDay} onChange={checked => change({ isAllDay: checked })} />
          </div>
        </div>
        <Labelled label={t('task.notes')}>
          <textarea
            rows={3}
            placeholder={t('task.notesPlaceholder')}
            value={notes}
            onChange={({ target }) => change({ notes: target.value })}
            className="w-full resize-none field-frame px-3 py-2"
          />
        </Labelled>
        <Button type="submit" look="primary">
          {t('task.saveChanges')}
        </Button>
        <Button
          look="text"
          className="-mt-2"
          onClick={() => {
            end()
            // This takes the event as it was opened, not the form, so what was typed is not passed
            // on.
            clearNativeEventOverride(event)
          }}
        >
          {t('task.reloadFromCalendar')}
        </Button>
      </form>
      {openPicker === 'date' && (
        <DatePickerModal value={date} onChange={day => change({ date: day })} onClose={() => setOpenPicker(null)} />
      )}
      {openPicker === 'time' && (
        <TimePickerDialog
          value={startTime}
          onChange={time => change({ startTime: time })}
          onClose={() => setOpenPicker(null)}
          isTablet={isTablet}
          use24HourClock={use24HourClock}
        />
      )}
    </SheetDialog>
  )
}
