import type { ReactNode } from 'react'
import { useAppContext } from '../../core'
import {
  CompactScheduleList,
  DayTimeline,
  MonthView,
  MultiDayTimeline,
  ScheduleListView,
  TimelineHeader,
  WeekTimeline,
} from '../../views'
import { PhoneDayList } from '../dayList/PhoneDayList'
import { DayFigures } from './DayFigures'

/** The view that the user has chosen, under the dates that it shows. */
export function CalendarArea() {
  const { calendarRef, stickyHeaderRef, monthViewActive } = useAppContext()
  return (
    <div className="relative flex min-w-0 grow">
      {/* With a ground of its own, the browser scrolls it without painting it again. */}
      <div
        ref={calendarRef}
        className="flex min-w-0 grow flex-col overflow-x-hidden overflow-y-auto overscroll-contain bg-ground"
      >
        <div ref={stickyHeaderRef} className="sticky top-0 z-20 shrink-0">
          <TimelineHeader />
        </div>
        {/* The month fits itself into what is left. */}
        <div className={`grow ${monthViewActive ? 'min-h-0' : 'shrink-0'}`}>
          <ViewBody />
        </div>
      </div>
      <DayFigures />
    </div>
  )
}

function ViewBody(): ReactNode {
  const { tabletListView, mobileViewMode, effectiveViewMode } = useAppContext()
  const lists = {
    list: <PhoneDayList hideInboxHandle />,
    month: <MonthView />,
    sched: (
      <div className="p-4">
        <CompactScheduleList />
      </div>
    ),
    grid: null,
    ruza: null,
  }
  const bodies = {
    multi: <MultiDayTimeline />,
    day: <DayTimeline />,
    week: <WeekTimeline />,
    month: <MonthView />,
    sched: <ScheduleListView />,
    ruza: null,
  }
  return tabletListView ? lists[mobileViewMode] : bodies[effectiveViewMode]
}
