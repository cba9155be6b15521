import { useAppContext } from '../../core'
import { minuteOfDay, toDateKey } from '../../lib/civilDate'
import { useInTurn } from '../days/useInTurn'
import { useDayHourHeight } from '../grid/useHourHeight'
import { DayViewColumn } from './DayViewColumn'

/** All hours of a day at once, in three columns. */
export function DayTimeline() {
  const { calendarRef, stickyHeaderRef, dayViewColumns, thisMinute } = useAppContext()
  const hourHeight = useDayHourHeight(calendarRef, stickyHeaderRef)
  const today = toDateKey(thisMinute)
  const [columns, onPress] = useInTurn(dayViewColumns)
  return (
    <div className="flex overflow-y-clip bg-surface" {...onPress}>
      {columns.map(({ dateStr, startHour, endHour }, index) => (
        <DayViewColumn
          // By place: the next day takes over the hours of this one
          key={index}
          date={dateStr}
          startHour={startHour}
          endHour={endHour}
          hourHeight={hourHeight}
          zoom={1}
          isFirst={index === 0}
          nowMinute={dateStr === today ? minuteOfDay(thisMinute) : null}
        />
      ))}
    </div>
  )
}
