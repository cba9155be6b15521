/*
 * Lays out the planner views as one column of screen height: a toolbar, then the inbox and
 * calendar side by side or, on mobile, one at a time. The layout pieces take no props; view modes,
 * the open tab and the scroll refs come from the app context. Both layouts end in the same
 * scrolling calendar box, whose body is picked by the current view mode. Once that tree is
 * mounted, the frame asks the context to scroll to the current hour.
 */
import { type ReactNode, useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../core'
import { AddTaskButton, SchedTaskRow, useClassicKeys } from '../editing'
import { toDateKey } from '../lib/civilDate'
import { Button } from '../ui/Button'
import { useLanguage } from '../ui/useLanguage'
import { DayTimeline } from './day/DayTimeline'
import { BackToNow } from './frame/BackToNow'
import { InboxPanel } from './frame/InboxPanel'
import { QuickActionButtons } from './frame/QuickActionButtons'
import { TimelineZoomFlash } from './frame/TimelineZoomFlash'
import { TrashTarget } from './frame/TrashTarget'
import { ViewsToolbar } from './frame/ViewsToolbar'
import { TimelineHeader } from './header/TimelineHeader'
import { MonthView } from './month/MonthView'
import { MultiDayTimeline } from './multiDay/MultiDayTimeline'
import { PhoneDayTimeline } from './phone/PhoneDayTimeline'
import { CompactScheduleList } from './schedule/CompactScheduleList'
import { ScheduleListView } from './schedule/ScheduleListView'
import { WeekTimeline } from './week/WeekTimeline'

/** The views on their own, until the classic layout has its shells. */
export function ViewsFrame() {
  // React attaches the refs of the children before this component's effects run, so the scroll
  // below can rely on calendarRef if the calendar is drawn. A new identity of scrollToCurrentHour
  // runs that effect again and scrolls once more.
  const { isMobile, scrollToCurrentHour } = useAppContext()
  useClassicKeys()
  // This file is fetched while the planner runs already, and has looked for now in vain.
  useEffect(() => scrollToCurrentHour(), [scrollToCurrentHour])
  return (
    <main
      lang={useLanguage()}
      className={`flex h-[calc(100dvh-env(safe-area-inset-top))] flex-col [--header-row-height:3.25rem] ${isMobile ? '[--gutter:3rem]' : '[--gutter:4rem]'}`}
    >
      <ViewsToolbar />
      {isMobile ? <PhoneArea /> : <WideArea />}
      <BackToNow />
      <TrashTarget />
      <AddTaskButton />
      <TimelineZoomFlash />
    </main>
  )
}

/**
 * Without min-h-0 this row could not become lower than its content, and the page would grow
 * instead of the calendar scrolling inside its own box.
 */
const WideArea = () => (
  <div className="flex min-h-0 grow">
    <aside className="relative flex w-85 shrink-0 border-r">
      <InboxPanel />
      <QuickActionButtons />
    </aside>
    <Calendar />
  </div>
)

/** One thing at a time. */
function PhoneArea() {
  const { t } = useTranslation()
  const { mobileActiveTab, setMobileActiveTab } = useAppContext()
  // With a stable setter this runs on mounting only, so a later press on the inbox tab is not
  // undone.
  useEffect(() => setMobileActiveTab('timeline'), [setMobileActiveTab])
  // The const assertion keeps each tab a literal instead of a plain string, so it still fits the
  // type of the setter.
  const tabs = [
    { tab: 'timeline', label: t('common.timeline') },
    { tab: 'inbox', label: t('settings.inbox') },
  ] as const
  // Only one of the two is mounted. Opening the inbox unmounts the calendar, which clears both of
  // its refs until the timeline tab is back.
  return (
    <>
      {mobileActiveTab === 'inbox' ? <InboxPanel /> : <Calendar />}
      <nav className="flex shrink-0 justify-around border-t bg-surface pb-[env(safe-area-inset-bottom)]">
        {tabs.map(({ tab, label }) => (
          <Button
            key={tab}
            look="text"
            aria-pressed={mobileActiveTab === tab}
            className="min-h-14! aria-pressed:font-bold"
            onClick={() => setMobileActiveTab(tab)}
          >
            {label}
          </Button>
        ))}
      </nav>
    </>
  )
}

function Calendar() {
  // Outside the month view the body must not shrink: it keeps its full height, overflows this box
  // and so makes it scroll beneath the sticky header.
  const { calendarRef, stickyHeaderRef, monthViewActive } = useAppContext()
  return (
    <div
      ref={calendarRef}
      className="relative flex min-h-0 min-w-0 grow flex-col overflow-x-hidden overflow-y-auto overscroll-contain"
    >
      <div ref={stickyHeaderRef} className="sticky top-0 z-20 shrink-0">
        <TimelineHeader />
      </div>
      {/* The month fits itself into what is left. */}
      <div className={`grow ${monthViewActive ? 'min-h-0' : 'shrink-0'}`}>
        <ViewBody />
      </div>
    </div>
  )
}

function ViewBody(): ReactNode {
  const { isPhoneLayout, isMobile, mobileViewMode, effectiveViewMode } = useAppContext()
  // Building these elements mounts nothing; React renders just the one that is returned. The phone
  // layout can also apply while isMobile is false, and then the grid shows several days instead of
  // one.
  const phoneBodies = {
    grid: isMobile ? <PhoneDayTimeline /> : <MultiDayTimeline />,
    list: <DayRows />,
    month: <MonthView />,
    sched: (
      <div className="p-4">
        <CompactScheduleList />
      </div>
    ),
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
  // Each layout follows its own mode: with isPhoneLayout false and effectiveViewMode 'week', the
  // week is drawn whatever mobileViewMode says. A null body leaves the space under the header
  // blank.
  return isPhoneLayout ? phoneBodies[mobileViewMode] : bodies[effectiveViewMode]
}

function DayRows() {
  // Rows keep the order in which getTasksForDate returns them, and a day without tasks gives an
  // empty grid.
  const { getTasksForDate, selectedDate } = useAppContext()
  return (
    <div className="grid grid-cols-1 gap-2 p-4">
      {getTasksForDate(toDateKey(selectedDate)).map(task => (
        <SchedTaskRow key={task.id} task={task} />
      ))}
    </div>
  )
}
