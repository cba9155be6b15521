/*
 * Draws a dashed line with a labelled button at the start and at the stop of a date's day window,
 * as far as the column shows those minutes. The times come from the feature context by the
 * column's date, the column turns them into pixels, and a press on either label hands the same
 * date to the window's menu.
 */
import { useFeatureContext } from '../../core'
import { timeToMinutes } from '../../lib/civilDate'
import { useTranslation } from '../../ui/useTranslation'
import { shows, type TimelineColumn } from './timelineColumn'

/** When the user means the day to begin and to end. */
export function DayWindowMarkers({ column }: { column: TimelineColumn }) {
  const { t } = useTranslation()
  const { getDayWindow, setDayWindowMenuDate } = useFeatureContext()
  const dayWindow = getDayWindow(column.date)
  const markers = [
    { time: dayWindow?.start, color: '#14b8a6', label: t('strip.markerStart') },
    { time: dayWindow?.stop, color: '#6366f1', label: t('strip.markerEnd') },
  ]
  // A missing time or one outside the column draws nothing. The column's last minute is not
  // included: a stop at 12:00 shows in a column that starts at minute 720, not in one that ends
  // there.
  return markers.map(
    ({ time, color, label }) =>
      time &&
      shows(column, timeToMinutes(time)) && (
        <div
          key={label}
          data-day-window-marker
          // The header covers what reaches above the column, and the first routine has its name in the middle.
          className={`absolute inset-x-0 flex h-0 border-t-2 border-dashed ${timeToMinutes(time) === column.startMinute ? 'isolate items-start justify-end pr-2' : '-translate-y-px items-center justify-center'}`}
          style={{ top: Math.round(column.topOf(timeToMinutes(time))), borderColor: color }}
        >
          <button
            type="button"
            title={t('strip.dayWindow')}
            onClick={event => {
              event.stopPropagation()
              setDayWindowMenuDate(column.date)
            }}
            className="pointer-events-auto relative z-1 -mt-0.5 rounded-sm px-1.5 text-[0.625rem]/4 font-semibold text-white uppercase after:absolute after:-inset-2"
            style={{ backgroundColor: color }}
          >
            {label}
          </button>
        </div>
      ),
  )
}
