/*
 * Draws one hour of the week's gutter: its name, and at the edges of the chosen hours a button
 * that unfolds or folds the remaining hours. The button also counts the tasks of the whole week
 * that lie outside the chosen hours. Whether all hours are shown is kept by the parent, which
 * hears of a press through the callback.
 */
import { useAppContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { useTranslation } from '../../ui/useTranslation'
import { gutterHourLabel } from '../grid/hourLabels'
import type { HourSpan } from '../grid/timeGeometry'
import { hiddenHoursToggleLabel, hiddenHoursTogglePlacement, hiddenTaskCounts } from '../switching/hourWindow'

interface WeekGutterHourProps {
  hour: number
  zoom: number
  chosenHours: HourSpan
  showsAll: boolean
  onToggle(): void
}

/** Every third hour is named. The first and the last of the chosen hours show and hide the others. */
export function WeekGutterHour({ hour, zoom, chosenHours, showsAll, onToggle }: WeekGutterHourProps) {
  const { use24HourClock } = useAppContext()
  // Without a side the hour has no button. At the top the button, which bears an hour itself,
  // takes the place of the name: 6 and 9 are named and 7 is not, but 6 goes unnamed if its button
  // is the top one.
  const side = hiddenHoursTogglePlacement(hour, chosenHours)
  const { text, suffix } = gutterHourLabel(hour, use24HourClock)
  return (
    <div className={side ? 'relative h-full' : ''}>
      {hour % 3 === 0 && side !== 'top' && (
        <p aria-hidden className="pr-1.5 text-right text-[0.6875rem] whitespace-nowrap" style={{ zoom }}>
          {text} {suffix}
        </p>
      )}
      {side && <HiddenHoursToggle side={side} chosenHours={chosenHours} showsAll={showsAll} onToggle={onToggle} />}
    </div>
  )
}

type HiddenHoursToggleProps = Omit<WeekGutterHourProps, 'hour' | 'zoom'> & { side: 'top' | 'bottom' }

function HiddenHoursToggle({ side, chosenHours, showsAll, onToggle }: HiddenHoursToggleProps) {
  const { t } = useTranslation()
  const { use24HourClock, weekViewDates, getDayDisplayForDate } = useAppContext()
  // The days are joined into one list first, so the count is that of the week and not of a single
  // day.
  const { above, below } = hiddenTaskCounts(
    weekViewDates.flatMap(date => getDayDisplayForDate(toDateKey(date))),
    chosenHours,
  )
  // The arrow below compares this with showsAll. Folded, the top button points up and the bottom
  // one down, towards the hours they add; unfolded, both point inwards.
  const isTop = side === 'top'
  // With 2 tasks above and 5 below, the top button says 2 and the bottom one 5. Once all hours are
  // shown nothing is hidden, and 0 drops both number and tooltip.
  const count = showsAll ? 0 : isTop ? above : below
  const label = hiddenHoursToggleLabel(isTop ? chosenHours.startHour : chosenHours.endHour, use24HourClock)
  return (
    <button
      type="button"
      aria-expanded={showsAll}
      title={count > 0 ? t('settings.weekTimelineHidden', { count }) : undefined}
      onClick={onToggle}
      className={`absolute right-1 z-1 rounded-sm text-[0.625rem]/4 font-semibold whitespace-nowrap text-accent after:absolute after:-inset-1 hover:bg-accent-well ${isTop ? 'top-0' : 'bottom-0'}`}
    >
      {isTop === showsAll ? '▼' : '▲'} {label}
      {count > 0 && ` · ${count}`}
    </button>
  )
}
