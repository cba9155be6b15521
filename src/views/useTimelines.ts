/*
 * Gathers the results of the timeline hooks into one flat object. A single input serves them all,
 * which is why its type is the intersection of what the hooks ask for.
 */
import { minuteOfDay } from '../lib/civilDate'
import { useDateNavigation } from './days/useDateNavigation'
import { useCalendarDragDrop } from './drag/useCalendarDragDrop'
import { useOverlapConflicts } from './grid/useOverlapConflicts'
import { useTaskWidths } from './grid/useTaskWidths'
import { useTimelineScroll } from './grid/useTimelineScroll'
import { useViewOverlays } from './useViewOverlays'

/**
 * The parameter is never so that a hook with any single argument type fits the constraint.
 */
type Input<Hook extends (input: never) => unknown> = Parameters<Hook>[0]

type TimelinesInput = Input<typeof useDateNavigation> &
  Input<typeof useCalendarDragDrop> &
  Input<typeof useOverlapConflicts> &
  Input<typeof useTimelineScroll> & { minutesToPosition(minute: number): number }

/** What the timelines share beside their grid: dates, gestures and the place of now. */
export function useTimelines(input: TimelinesInput) {
  // The spreads share one namespace: if two hooks returned the same name, the later one would win.
  return {
    currentTimeTop: input.minutesToPosition(minuteOfDay(input.currentTime)),
    ...useTaskWidths(),
    ...useOverlapConflicts(input),
    ...useDateNavigation(input),
    ...useTimelineScroll(input),
    ...useCalendarDragDrop(input),
    ...useViewOverlays(),
  }
}
