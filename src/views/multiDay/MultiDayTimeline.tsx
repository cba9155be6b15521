/*
 * Draws the visible days as columns over a shared grid of hours. The hour rows lie beneath and
 * take clicks, drags and pointer moves on empty time; the layer of columns above lets the pointer
 * through. Each column gathers its timed tasks and focus sessions, works out lanes, and hands one
 * column object, with its scale and its box function, to whatever it draws. Only the marks that
 * depend on the present minute read the clock. The column is exported, and the phone's day view
 * draws it too, at zoom 1.
 */
import { memo, useMemo } from 'react'
import { useAppContext, useClockOn, useFeatureContext } from '../../core'
import { minuteOfDay, toDateKey } from '../../lib/civilDate'
import { cardKey } from '../../tasks'
import { DayBlock } from '../column/DayBlock'
import { DayWindowMarkers } from '../column/DayWindowMarkers'
import { FrameBands } from '../column/FrameBands'
import { HourRows } from '../column/HourRows'
import { RoutineMarkers } from '../column/RoutineMarkers'
import { NowLine, PointerLines } from '../column/TimeLines'
import type { TimelineColumn } from '../column/timelineColumn'
import { useTimedTasks } from '../column/useTimedTasks'
import { withTitleRoom } from '../column/withTitleRoom'
import { underDayHead } from '../dayHeader/dayHeadId'
import { FocusSessions, useFocusSessions } from '../focusSessions/FocusSessions'
import { calculateConflictPosition } from '../grid/laneLayout'
import { idsBesideSessions } from '../grid/sessionLayout'
import { useOpeningHour } from '../grid/useOpeningHour'
import { useHeaderMeasures } from '../header/useHeaderMeasures'
import { useRoomForHeader } from '../header/useRoomForHeader'
import { useTimelineZoom } from '../switching/useTimelineZoom'

/**
 * The height of an hour at zoom 1. The rows get it multiplied by the zoom, the lane reckoning gets
 * it as it is.
 */
const hourHeight = 160
/**
 * The least height of a block at zoom 1; boxOf scales it with the zoom.
 */
const lowestBlock = 27
/**
 * Takes the right half of the column but its full height, so a top measured from the start of the
 * day still holds inside it.
 */
const besideSessions = 'pointer-events-none absolute inset-y-0 right-0 left-1/2'

/** One to three days beside each other, hour by hour. */
export function MultiDayTimeline() {
  const { visibleDates, today, calendarRef, timeGridRef } = useAppContext()
  const { handleDragOver, handleDropOnCalendar } = useAppContext()
  const { openNewTaskAtTime, handleCalendarMouseMove, handleCalendarMouseLeave } = useAppContext()
  const { getTimeFromCursorPosition } = useAppContext()
  const { openSlotMenu } = useFeatureContext()
  const zoom = useTimelineZoom('multi', { scrollRef: calendarRef, originRef: timeGridRef })
  useHeaderMeasures()
  useRoomForHeader()
  useOpeningHour()
  // Date keys are plain strings, so they can be compared with today and leave the memo of a column
  // intact when the dates are built anew.
  const dates = visibleDates.map(toDateKey)
  return (
    <div ref={timeGridRef} className="relative bg-surface">
      <HourRows
        dates={dates}
        today={today}
        hourHeight={hourHeight * zoom}
        zoom={zoom}
        slot={date => ({
          // Called for each date, so the shared handlers learn which day the pointer is over. The
          // drop handler gets no date of its own.
          onDragOver: event => handleDragOver(event, date),
          onDrop: handleDropOnCalendar,
          onClick: event => openNewTaskAtTime(event, date),
          onMouseMove: event => handleCalendarMouseMove(event, date),
          onMouseLeave: handleCalendarMouseLeave,
          onContextMenu: event => openSlotMenu(event, date, getTimeFromCursorPosition(event)),
        })}
      />
      <div className="pointer-events-none absolute inset-y-0 right-0 left-(--gutter) flex">
        {dates.map(date => (
          <MultiDayColumn key={date} date={date} zoom={zoom} />
        ))}
      </div>
    </div>
  )
}

interface MultiDayColumnProps extends Pick<TimelineColumn, 'date' | 'zoom'> {
  /**
   * Passed on to the task lookup and the frame bands; nothing else in the column depends on it.
   */
  planOnly?: boolean
}

/** What a new minute moves: the blocks of a full day aren't drawn again for it. */
function MinuteMarks({ column }: { column: TimelineColumn }) {
  const { today } = useAppContext()
  const now = useClockOn(column.date)
  // A copy, as the column's own nowMinute stays null. On days other than today it is null here as
  // well.
  const present = { ...column, nowMinute: column.date === today ? minuteOfDay(now) : null }
  return (
    <>
      <RoutineMarkers column={present} />
      <NowLine column={present} />
    </>
  )
}

export const MultiDayColumn = memo(function MultiDayColumn({ date, zoom, planOnly }: MultiDayColumnProps) {
  const { minutesToPosition, calculateTaskPosition } = useAppContext()
  const { handleDragOver, handleDropOnCalendar } = useAppContext()
  const { openNewTaskAtTime, handleCalendarMouseMove, handleCalendarMouseLeave } = useAppContext()
  const items = useTimedTasks(date, planOnly)
  // Lanes are worked out at zoom 1 from constants, so zooming doesn't run this again; only new
  // items do.
  const laneItems = useMemo(() => withTitleRoom(items, hourHeight, lowestBlock), [items])
  const sessions = useFocusSessions(date)
  // Tasks whose ids are in this set are drawn in the right half, beside the sessions.
  const besideIds = idsBesideSessions(laneItems, sessions)
  const column: TimelineColumn = {
    date,
    zoom,
    nowMinute: null,
    startMinute: 0,
    endMinute: 1440,
    topOf: minutesToPosition,
    // Keeps a block inside its day. With midnight at 3840 and zoom 1, a block at 3830 with height
    // 80 has 10 left, is raised to the least height of 27, and so moves up to 3813. It counts as
    // clipped because 3830 + 80 lies past 3840.
    boxOf(item) {
      const { top, height } = calculateTaskPosition(item)
      const midnight = Math.round(minutesToPosition(1440))
      const shownHeight = Math.max(Math.min(height, midnight - top), lowestBlock * zoom)
      return { top: Math.min(top, midnight - shownHeight), height: shownHeight, clippedBottom: top + height > midnight }
    },
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: what stands in it is dropped on as the hours beneath are
    <div
      data-date-column={date}
      {...underDayHead(date)}
      className="relative grow basis-0"
      onDragOver={event => handleDragOver(event, date)}
      onDrop={handleDropOnCalendar}
    >
      <DayWindowMarkers column={column} />
      <FrameBands
        column={column}
        planOnly={planOnly}
        asSlot={{
          // The bands lie over the hour rows, so they need these handlers themselves. They pass
          // true as a third argument, which the rows don't, so a handler can tell the two apart.
          onClick: event => openNewTaskAtTime(event, date, true),
          onMouseMove: event => handleCalendarMouseMove(event, date, true),
          onMouseLeave: handleCalendarMouseLeave,
        }}
      />
      <FocusSessions column={column} sessions={sessions} />
      {items.map(task => {
        // The box comes from the task itself, while its lane comes from the items that were given
        // room for a title.
        const box = column.boxOf(task)
        return (
          box && (
            <div key={cardKey(task)} className={besideIds.has(task.id) ? besideSessions : ''}>
              <DayBlock task={task} date={date} zoom={zoom} {...box} {...calculateConflictPosition(task, laneItems)} />
            </div>
          )
        )
      })}
      <MinuteMarks column={column} />
      <PointerLines column={column} />
    </div>
  )
})
