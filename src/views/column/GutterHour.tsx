import { memo } from 'react'
import { useAppContext } from '../../core'
import { gutterHourLabel } from '../grid/hourLabels'

/** An hour beside its row. Screen readers hear the times of the cards instead. */
export const GutterHour = memo(function GutterHour({ hour }: { hour: number }) {
  const { text, suffix } = gutterHourLabel(hour, useAppContext().use24HourClock)
  return (
    <p aria-hidden className="pt-1 text-center text-xs/4 text-soft">
      {text}
      {suffix && <small className="ml-0.5 text-[0.625rem]">{suffix}</small>}
    </p>
  )
})
