/*
 * Lets an hour and a minute be picked on a clock face and hands the time over only on OK. Both are
 * kept as state in 24-hour numbers, whichever clock is shown. `clockDial` turns them into places
 * for buttons and hand, `ClockFace` draws these, and a press comes back through `pick`. Cancelling
 * or closing drops the state.
 */
import { X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { timeToMinutes } from '../../lib/civilDate'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { Layer } from '../../ui/Layer'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { type ClockRing, clockDial, clockTime, hourOnFace, otherHalf } from './clockDial'

interface TimePickerDialogProps {
  /** "HH:MM", as is the answer. */
  value: string
  onChange(time: string): void
  onClose(): void
  isTablet: boolean
  use24HourClock: boolean
}

/** Picks a time of day on a clock face: first the hour, then the minute. */
export function TimePickerDialog({ value, onChange, onClose, isTablet, use24HourClock }: TimePickerDialogProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  // `value` is read only when the dialog mounts; a later change of it isn't taken up. "12:30" is
  // 750 minutes, which gives hour 12 here and minute 30 below.
  const [hour, setHour] = useState(() => Math.floor(timeToMinutes(value) / 60))
  const [minute, setMinute] = useState(() => timeToMinutes(value) % 60)
  const [ring, setRing] = useState<ClockRing>('hour')
  // Gives the words for "hour" and "minute" in the user's language, so they need no translation
  // keys.
  const unitName = new Intl.DisplayNames(language, { type: 'dateTimeField' })

  // A button's value is already an hour of the whole day: with hour 15 on the 12-hour face, the
  // button "3" answers 15. After an hour the minutes follow by themselves; after a minute the ring
  // stays, so the choice can still be changed.
  const pick = (picked: number) => {
    if (ring === 'minute') return setMinute(picked)
    setHour(picked)
    setRing('minute')
  }
  // Cuts the two halves out of "HH:MM" to keep the leading zero: minute 5 makes "00:05" and so
  // "05". The 12-hour clock shows its hour without one, 15 as "3".
  const units = [
    { unit: 'hour', text: use24HourClock ? clockTime(hour, 0).slice(0, 2) : String(hourOnFace(hour)) },
    { unit: 'minute', text: clockTime(0, minute).slice(3) },
  ] as const

  return (
    <Layer
      level={90}
      onClose={onClose}
      aria-label={t('shortcuts.setTime')}
      backdrop={{ className: 'grid place-items-center overflow-y-auto bg-black/40 p-3' }}
      className="animate-appear rounded-xl bg-surface p-4 shadow-float"
    >
      <div className="flex items-center justify-between pl-2">
        <h2 className="text-sm font-semibold text-soft uppercase">{t('shortcuts.setTime')}</h2>
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={20} />
        </IconButton>
      </div>

      <div className="mb-4 flex items-center justify-center gap-1 text-3xl font-semibold tabular-nums">
        {units.map(({ unit, text }) => (
          <span key={unit} className="contents">
            {unit === 'minute' && ':'}
            <button
              type="button"
              aria-label={t('common.fieldWithValue', { field: unitName.of(unit), value: text })}
              aria-pressed={ring === unit}
              onClick={() => setRing(unit)}
              className="min-w-16 rounded-md bg-well px-2 transition-colors hover:bg-accent-well aria-pressed:bg-accent aria-pressed:text-on-accent"
            >
              {text}
            </button>
          </span>
        ))}
        {!use24HourClock && (
          <Button className="ml-2 text-base" onClick={() => setHour(otherHalf)}>
            {dayPeriod(hour < 12, language)}
          </Button>
        )}
      </div>

      <ClockFace
        key={ring}
        label={unitName.of(ring)}
        dial={clockDial({ hour, minute, ring, use24HourClock, isTablet })}
        onPick={pick}
      />

      <div className="mt-4 grid grid-cols-2 gap-2">
        <Button onClick={onClose}>{t('common.cancel')}</Button>
        <Button
          look="primary"
          onClick={() => {
            // The first time that the owner hears of the choice. A minute that no button has, such
            // as 7, is kept if it wasn't picked anew.
            onChange(clockTime(hour, minute))
            onClose()
          }}
        >
          {t('common.ok')}
        </Button>
      </div>
    </Layer>
  )
}

/** The word for the half of the day that a language writes beside the hour. */
function dayPeriod(isMorning: boolean, language: string): string {
  const format = new Intl.DateTimeFormat(language, { hour: 'numeric', hour12: true, timeZone: 'UTC' })
  // The moment is given in UTC and formatted in UTC, so 9 and 15 o'clock stay in their halves of
  // the day whatever the time zone of the device.
  const parts = format.formatToParts(Date.UTC(2024, 0, 1, isMorning ? 9 : 15))
  // A language whose format yields no such part gets AM or PM.
  return parts.find(({ type }) => type === 'dayPeriod')?.value ?? (isMorning ? 'AM' : 'PM')
}

interface ClockFaceProps {
  label: string | undefined
  dial: ReturnType<typeof clockDial>
  onPick(value: number): void
}

/**
 * The dialog gives it the ring as `key`, so it mounts anew at each change of ring. The effect
 * below counts on that, as it runs only at mounting.
 */
function ClockFace({ label, dial, onPick }: ClockFaceProps) {
  // Places are in pixels from the upper left corner of the face. The drawing has a `viewBox` of
  // the same size, so hand and buttons share them.
  const { diameter, buttons, hand } = dial
  const face = useRef<HTMLDivElement>(null)

  // The hour that was pressed has gone with its ring, and the focus with it.
  useEffect(() => {
    // The focus falls back to the body when its element is removed. If it is anywhere else, say on
    // the button above that switched the ring, it is left there.
    if (document.activeElement !== document.body) return
    // Without a chosen button, as at minute 7, the first one takes the focus.
    const next =
      face.current?.querySelector<HTMLElement>('[aria-pressed=true]') ?? face.current?.querySelector('button')
    next?.focus()
  }, [])

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields
    <div
      ref={face}
      role="group"
      aria-label={label}
      className="relative mx-auto rounded-full bg-well"
      style={{ width: diameter, height: diameter }}
    >
      <svg viewBox={`0 0 ${diameter} ${diameter}`} aria-hidden className="absolute inset-0 text-accent">
        <line x1={diameter / 2} y1={diameter / 2} x2={hand.x} y2={hand.y} stroke="currentColor" strokeWidth={2} />
        <circle cx={diameter / 2} cy={diameter / 2} r={4} fill="currentColor" />
        <circle cx={hand.x} cy={hand.y} r={14} fill="currentColor" opacity={0.25} />
      </svg>
      {buttons.map(({ value, label, x, y, size, isChosen, isInner }) => (
        <button
          key={value}
          type="button"
          aria-pressed={isChosen}
          onClick={() => onPick(value)}
          style={{ left: x - size / 2, top: y - size / 2, width: size, height: size }}
          className={`absolute grid place-items-center rounded-full tabular-nums transition-colors hover:bg-accent-well aria-pressed:bg-accent aria-pressed:text-on-accent ${isInner ? 'text-sm text-soft' : ''}`}
        >
          {label}
        </button>
      ))}
    </div>
  )
}
