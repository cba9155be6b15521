import { memo } from 'react'
import { useAppContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'
import { gutterHourLabel } from '../grid/hourLabels'

/** An hour beside its row. Screen readers hear the times of the cards instead. */
export const GutterHour = memo(function GutterHour({ hour }: { hour: number }) {
  const { t } = useTranslation()
  const { isMobile, use24HourClock } = useAppContext()
  const { text, suffix } = gutterHourLabel(hour, use24HourClock)
  return (
    <p aria-hidden className="pt-1 text-center text-xs/4 text-soft">
      {text}
      {suffix && (
        <small className="ml-0.5 text-[0.625rem]">{isMobile ? t(hour < 12 ? 'common.am' : 'common.pm') : suffix}</small>
      )}
    </p>
  )
})
