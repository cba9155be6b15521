import { useRef, useState } from 'react'
import { useAppContext, useCommands, useWindowWidth } from '../../core'
import { minuteOfDay, toDateKey } from '../../lib/civilDate'
import type { TaskId } from '../../tasks'
import { FittedHours } from '../column/FittedHours'
import type { FittedColumnInput } from '../column/fittedColumn'
import { useShownWeek } from '../days/ShownWeek'
import { useWeekHourHeight } from '../grid/useHourHeight'
import { hourWindow } from '../switching/hourWindow'
import { useTimelineZoom } from '../switching/useTimelineZoom'
import { WeekDayColumn } from './WeekDayColumn'
import { WeekGutterHour } from './WeekGutterHour'

/** Seven days beside each other. What they hold opens in a popover. */
export function WeekTimeline() {
  const { weekTimelineStartHour, weekTimelineEndHour, calendarRef, stickyHeaderRef } = useAppContext()
  const [showsAll, setShowsAll] = useState(false)
  const body = useRef<HTMLDivElement>(null)
  const zoom = useTimelineZoom('week', { scrollRef: calendarRef, originRef: body })
  const chosenHours = { startHour: weekTimelineStartHour, endHour: weekTimelineEndHour }
  const { startHour, endHour, visibleHours } = hourWindow(chosenHours, showsAll)
  const hourHeight = useWeekHourHeight(calendarRef, stickyHeaderRef, visibleHours) * zoom
  return (
    <div ref={body} className="relative bg-surface">
      <FittedHours startHour={startHour} endHour={endHour} hourHeight={hourHeight}>
        {hour => (
          <WeekGutterHour
            hour={hour}
            zoom={zoom}
            chosenHours={chosenHours}
            showsAll={showsAll}
            onToggle={() => setShowsAll(!showsAll)}
          />
        )}
      </FittedHours>
      <WeekColumns startHour={startHour} endHour={endHour} hourHeight={hourHeight} zoom={zoom} />
    </div>
  )
}

/** Apart from the hours, which stay as they are when the dates change or the clock ticks. */
function WeekColumns(hours: Omit<FittedColumnInput, 'date' | 'nowMinute'>) {
  const { thisMinute, expandedNotesTaskId, setExpandedNotesTaskId } = useAppContext()
  const [openTaskId, setOpenTaskId] = useState<TaskId | null>(null)
  const dates = useShownWeek()
  const widest = useWindowWidth() / dates.length
  const today = toDateKey(thisMinute)

  const { openTask } = useCommands({
    openTask(id: TaskId | null) {
      setExpandedNotesTaskId(null)
      setOpenTaskId(id)
    },
  })
  // Notes that are opened from elsewhere, such as a task's menu, are shown in the popover, too.
  if (expandedNotesTaskId !== null && expandedNotesTaskId !== openTaskId) setOpenTaskId(expandedNotesTaskId)

  return (
    <div className="absolute inset-y-0 right-0 left-(--gutter) flex">
      {dates.map((date, place) => (
        <WeekDayColumn
          // By place: the next week takes over the columns of this one
          key={place}
          {...hours}
          date={date}
          nowMinute={date === today ? minuteOfDay(thisMinute) : null}
          widest={widest}
          openTaskId={openTaskId}
          openTask={openTask}
        />
      ))}
    </div>
  )
}
