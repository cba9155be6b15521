import { type CSSProperties, useRef, useState } from 'react'
import { useAppContext, useCommands } from '../../core'
import { minuteOfDay, toDateKey } from '../../lib/civilDate'
import type { TaskId } from '../../tasks'
import { FittedHours } from '../column/FittedHours'
import { useWeekHourHeight } from '../grid/useHourHeight'
import { hourWindow } from '../switching/hourWindow'
import { useTimelineZoom } from '../switching/useTimelineZoom'
import { WeekDayColumn } from './WeekDayColumn'
import { WeekGutterHour } from './WeekGutterHour'

/** Seven days beside each other. What they hold opens in a popover. */
export function WeekTimeline() {
  const { weekViewDates, weekTimelineStartHour, weekTimelineEndHour, currentTime } = useAppContext()
  const { calendarRef, stickyHeaderRef, expandedNotesTaskId, setExpandedNotesTaskId } = useAppContext()
  const [showsAll, setShowsAll] = useState(false)
  const [openTaskId, setOpenTaskId] = useState<TaskId | null>(null)
  const body = useRef<HTMLDivElement>(null)
  const zoom = useTimelineZoom('week', { scrollRef: calendarRef, originRef: body })
  const chosenHours = { startHour: weekTimelineStartHour, endHour: weekTimelineEndHour }
  const { startHour, endHour, visibleHours } = hourWindow(chosenHours, showsAll)
  const hourHeight = useWeekHourHeight(calendarRef, stickyHeaderRef, visibleHours) * zoom
  const today = toDateKey(currentTime)

  const { openTask } = useCommands({
    openTask(id: TaskId | null) {
      setExpandedNotesTaskId(null)
      setOpenTaskId(id)
    },
  })
  // Notes that are opened from elsewhere, such as a task's menu, are shown in the popover, too.
  if (expandedNotesTaskId !== null && expandedNotesTaskId !== openTaskId) setOpenTaskId(expandedNotesTaskId)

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
      <div
        className="absolute inset-y-0 right-0 left-(--gutter) flex"
        style={{ '--lowest-block': `${zoom * 22}px`, '--title-size': `${zoom * 11}px` } as CSSProperties}
      >
        {weekViewDates.map(toDateKey).map(date => (
          <WeekDayColumn
            key={date}
            date={date}
            startHour={startHour}
            endHour={endHour}
            hourHeight={hourHeight}
            zoom={zoom}
            nowMinute={date === today ? minuteOfDay(currentTime) : null}
            openTaskId={openTaskId}
            openTask={openTask}
          />
        ))}
      </div>
    </div>
  )
}
