import { useRef } from 'react'
import { minuteOfDay } from '../lib/civilDate'
import { useDateNavigation } from './days/useDateNavigation'
import { useCalendarDragDrop } from './drag/useCalendarDragDrop'
import { useOverlapConflicts } from './grid/useOverlapConflicts'
import { useTaskWidths } from './grid/useTaskWidths'
import { useTimeGrid } from './grid/useTimeGrid'
import { useTimelineScroll } from './grid/useTimelineScroll'
import { useViewOverlays } from './useViewOverlays'

type Input<Hook extends (input: never) => unknown> = Parameters<Hook>[0]
type Made = 'calendarRef' | 'timeGridRef' | 'getHourHeight' | 'positionToMinutes'

type TimelinesInput = Omit<
  Input<typeof useDateNavigation> &
    Input<typeof useCalendarDragDrop> &
    Input<typeof useOverlapConflicts> &
    Input<typeof useTimelineScroll>,
  Made
> & { currentTime: Date }

/** What the timelines share: the calendar's element, its time grid, dates, gestures and the place of now. */
export function useTimelines(input: TimelinesInput) {
  const calendarRef = useRef<HTMLDivElement>(null)
  const grid = useTimeGrid()
  const planner = { ...input, ...grid, calendarRef }
  return {
    calendarRef,
    ...grid,
    currentTimeTop: grid.minutesToPosition(minuteOfDay(input.currentTime)),
    ...useTaskWidths(),
    ...useOverlapConflicts(input),
    ...useDateNavigation(input),
    ...useTimelineScroll(planner),
    ...useCalendarDragDrop(planner),
    ...useViewOverlays(),
  }
}
