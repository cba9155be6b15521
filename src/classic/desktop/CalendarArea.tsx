/*
 * Lays out the calendar side of the desk: one scrolling column with the dates stuck to its top and
 * the chosen view below, and the day's figures beside it. ViewBody picks that view from the app
 * context. The scrolling element is shared through calendarRef, which the day list's drag uses to
 * scroll near an edge and to find what lies under the finger.
 */
import type { ReactNode } from 'react'
import { NextFrame, useAppContext } from '../../core'
import { PhoneRuzaView, RuzaDesktopView, RuzaHeaderActions, RuzaStatsStrip } from '../../ruza'
import {
  CompactScheduleList,
  DayTimeline,
  isSlowDevice,
  MonthView,
  MultiDayTimeline,
  ScheduleListView,
  ShownWeek,
  TimelineHeader,
  WeekTimeline,
} from '../../views'
import { PhoneDayList } from '../dayList/PhoneDayList'
import { DayFigures } from './DayFigures'

/** What a view adds to the row of its dates. */
const asides: Partial<Record<string, ReactNode>> = { ruza: <RuzaStatsStrip />, tablet: <RuzaHeaderActions /> }

/** The view that the user has chosen, under the dates that it shows. */
export function CalendarArea() {
  const { calendarRef, stickyHeaderRef, monthViewActive, effectiveViewMode, tabletRuzaView } = useAppContext()
  // These fit themselves into what is left.
  const isFitted = monthViewActive || effectiveViewMode === 'ruza'
  // A fitted view may shrink to the height that is left (min-h-0); any other keeps its full height
  // (shrink-0), so the column scrolls once it is too tall.
  return (
    <div className="relative flex min-w-0 grow">
      <ShownWeek>
        {/* With a ground of its own, the browser scrolls it without painting it again. */}
        <div
          ref={calendarRef}
          className="flex min-w-0 grow flex-col overflow-x-hidden overflow-y-auto overscroll-contain bg-ground"
        >
          <div
            ref={stickyHeaderRef}
            className="pointer-events-none sticky top-0 z-20 shrink-0 each:not-data-see-through:pointer-events-auto"
          >
            <TimelineHeader aside={asides[tabletRuzaView ? 'tablet' : effectiveViewMode]} />
          </div>
          <div className={`grow ${isFitted ? 'min-h-0' : 'shrink-0'}`}>
            <ViewBody />
          </div>
        </div>
      </ShownWeek>
      <NextFrame isPutOff={isSlowDevice}>
        <DayFigures />
      </NextFrame>
    </div>
  )
}

function ViewBody(): ReactNode {
  const { tabletListView, tabletRuzaView, mobileViewMode, effectiveViewMode } = useAppContext()
  // Creating these elements mounts nothing; React renders just the one that is returned.
  const lists = {
    list: <PhoneDayList hideInboxHandle />,
    month: <MonthView />,
    sched: (
      <div className="p-4">
        <CompactScheduleList />
      </div>
    ),
    grid: null,
    ruza: <PhoneRuzaView gutterW={64} />,
  }
  const bodies = {
    multi: <MultiDayTimeline />,
    day: <DayTimeline />,
    week: <WeekTimeline />,
    month: <MonthView />,
    sched: <ScheduleListView />,
    ruza: <RuzaDesktopView />,
  }
  // With either tablet flag set, mobileViewMode chooses among the lists, and its grid mode draws
  // nothing; otherwise effectiveViewMode chooses.
  return tabletListView || tabletRuzaView ? lists[mobileViewMode] : bodies[effectiveViewMode]
}
