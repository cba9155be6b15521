/*
 * Shows a start and an end as two buttons and opens one time picker for whichever was pressed. The
 * times belong to the caller: a picked time goes out through onChange and comes back as a prop.
 * Midnight is translated on the way, since an end at midnight is "24:00" here but "00:00" on the
 * clock.
 */
import { useId, useState } from 'react'
import { useAppContext } from '../../core'
import { TimePickerDialog } from '../../editing'
import { useTranslation } from '../../ui/useTranslation'

interface FrameTimesProps {
  /** "HH:MM", the end up to "24:00". */
  start: string
  end: string
  startLabel?: string
  format?(time: string): string
  /**
   * Carries one side per call, so the caller merges it with the other. An end picked as "00:00"
   * arrives as "24:00" and thus sorts after any start; a start of "00:00" stays.
   */
  onChange(time: { start: string } | { end: string }): void
}

/** When a frame or a session begins and ends; a press opens the clock. */
export function FrameTimes({ start, end, startLabel, format = time => time, onChange }: FrameTimesProps) {
  const { t } = useTranslation()
  const { isTablet, use24HourClock } = useAppContext()
  // The side whose clock is open, or null for neither.
  const [picked, pick] = useState<'start' | 'end' | null>(null)
  const id = useId()
  const times = { start, end }
  return (
    <div className="grid grid-cols-2 gap-3">
      {(['start', 'end'] as const).map(side => (
        <div key={side} className="grid gap-1">
          <span id={`${id}-${side}`} className="text-sm text-soft">
            {(side === 'start' && startLabel) || t(`common.${side}`)}
          </span>
          <button
            type="button"
            id={`${id}-${side}-time`}
            aria-labelledby={`${id}-${side} ${id}-${side}-time`}
            onClick={() => pick(side)}
            className="min-h-touch field-frame px-3 text-left tabular-nums hover:bg-well"
          >
            {format(times[side])}
          </button>
        </div>
      ))}
      {picked && (
        <TimePickerDialog
          // The face has one midnight.
          value={times[picked] === '24:00' ? '00:00' : times[picked]}
          onChange={time => onChange(picked === 'start' ? { start: time } : { end: time === '00:00' ? '24:00' : time })}
          onClose={() => pick(null)}
          isTablet={isTablet}
          use24HourClock={use24HourClock}
        />
      )}
    </div>
  )
}
