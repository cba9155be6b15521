/*
 * Shows a dialog for the start and stop time of one date, and is open as long as the shared
 * dayWindowMenuDate holds a date. Changes are written at once through setDayWindow or
 * clearDayWindow, so closing neither saves nor undoes them. Choosing a row opens a time picker
 * inside the dialog, and both show what getDayWindow gives for the date.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { TimePickerDialog } from '../../editing'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { IconButton } from '../../ui/IconButton'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { FiguresLine } from './FiguresLine'

/**
 * The usual time is only where the picker begins for a side without a time; nothing is stored
 * until the picker reports a change.
 */
const sides = [
  { side: 'start', label: 'strip.starts', usual: '07:00' },
  { side: 'stop', label: 'strip.ends', usual: '22:00' },
] as const

/** When a day begins and ends for the user. */
export function DayWindowMenu() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { formatTime, isTablet, use24HourClock } = useAppContext()
  const {
    dayWindowMenuDate: date,
    getDayWindow,
    setDayWindow,
    clearDayWindow,
    setDayWindowMenuDate,
  } = useFeatureContext()
  const [pickedSide, pickSide] = useState<(typeof sides)[number] | null>(null)
  const keptFocus = useKeptFocus<HTMLDivElement>()
  // The hooks all stand above this return, since React needs the same ones in each render, with or
  // without a date.
  if (!date) return null
  // Null when neither end is set, and possibly taken from the defaults instead of the date itself.
  // The handlers below spread it, so that a change to one side carries the other along.
  const dayWindow = getDayWindow(date)
  const close = () => setDayWindowMenuDate(null)
  const day = formatDateForLocale(dayAtNoon(date), { weekday: 'long', month: 'short', day: 'numeric' }, language)

  return (
    <Dialog title={`${t('strip.dayWindow')} · ${day}`} closeLabel={t('common.close')} onClose={close}>
      <p className="mb-4 text-soft">{t('strip.dayWindowDesc')}</p>
      <p className="mb-4 font-medium empty:hidden">
        <FiguresLine date={date} />
      </p>
      <div {...keptFocus}>
        {sides.map(row => {
          // With a start of 07:00 and no stop, the first row gets a clear button and the second
          // does not.
          const time = dayWindow?.[row.side]
          return (
            <div key={row.side} data-row className="flex items-center border-t py-1">
              <span className="grow">{t(row.label)}</span>
              <Button
                look="text"
                aria-label={`${t(row.label)}${t('common.colon')}${formatTime(time) || t('strip.set')}`}
                onClick={() => pickSide(row)}
              >
                {formatTime(time) || t('strip.set')}
              </Button>
              {time && (
                <IconButton
                  label={`${t('common.clear')}${t('common.colon')}${t(row.label)}`}
                  onClick={() => setDayWindow(date, { ...dayWindow, [row.side]: null })}
                >
                  <X size={18} />
                </IconButton>
              )}
            </div>
          )
        })}
      </div>
      <div className="mt-4 flex justify-end gap-2">
        {dayWindow && (
          <Button
            look="danger"
            onClick={() => {
              // This leaves an entry without ends for the date, so the defaults no longer show
              // through here. Other days keep theirs.
              clearDayWindow(date)
              close()
            }}
          >
            {t('strip.clearForDay')}
          </Button>
        )}
        <Button look="primary" onClick={close}>
          {t('common.done')}
        </Button>
      </div>
      {pickedSide && (
        <TimePickerDialog
          value={dayWindow?.[pickedSide.side] ?? pickedSide.usual}
          onChange={time => setDayWindow(date, { ...dayWindow, [pickedSide.side]: time })}
          onClose={() => pickSide(null)}
          isTablet={isTablet}
          use24HourClock={use24HourClock}
        />
      )}
    </Dialog>
  )
}
