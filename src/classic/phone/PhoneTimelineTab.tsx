/*
 * Draws the timeline tab: date navigation on top, a scrolling box with a sticky head and a body,
 * and controls that float over it. The view mode from the app context picks the head's last
 * element and the body from two tables. The hook for the time zone notice is exported because the
 * shell calls it and passes the result back in.
 */
import { Sunrise, X } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { AddTaskButton } from '../../editing'
import { toDateKey } from '../../lib/civilDate'
import { deviceTimeZone, isSameTimeZone } from '../../lib/timeZone'
import { PhoneRuzaView, RuzaHeaderActions } from '../../ruza'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import {
  BackToNow,
  CompactScheduleList,
  HeaderRow,
  MonthView,
  MultiDayAllDayRow,
  NowBanner,
  PhoneDayTimeline,
  TrashTarget,
} from '../../views'
import { InboxHandleRoom } from '../dayList/InboxDrawer'
import { PhoneDayList } from '../dayList/PhoneDayList'
import { NotesSheet } from '../NotesSheet'
import { PhoneDateNavigation } from './PhoneDateNavigation'

/** What the row of the date ends with. */
const asides: Partial<Record<string, ReactNode>> = {
  grid: <DayWindowButton />,
  list: <InboxHandleRoom />,
  ruza: <RuzaHeaderActions />,
}

/**
 * These elements are made once, when the module loads, and take no props from the tab. As they
 * stay the same objects, React need not draw them again just because the tab is drawn. A mode that
 * a table lacks gives undefined, which shows nothing: the month has a body here, but nothing among
 * the asides.
 */
const bodies: Partial<Record<string, ReactNode>> = {
  grid: <PhoneDayTimeline />,
  list: <PhoneDayList />,
  month: <MonthView />,
  sched: (
    <div className="p-4">
      <CompactScheduleList />
    </div>
  ),
  ruza: <PhoneRuzaView />,
}

/** One day, or what the chosen view shows around it. */
export function PhoneTimelineTab({ zoneNotice }: { zoneNotice: ReactNode }) {
  const { calendarRef, stickyHeaderRef, mobileViewMode } = useAppContext()
  // Only the month does without scrolling. Its body needs `min-h-0`, since a flex item otherwise
  // refuses to get smaller than its content, and the box would cut off the last weeks. The other
  // bodies must not shrink, so that they overflow the box and it scrolls.
  const isMonth = mobileViewMode === 'month'
  // The month fits itself into what is left, and the list ends with room of its own. Of all else, the round button would
  // cover the end.
  const bodyStyle = isMonth ? 'min-h-0' : mobileViewMode === 'list' ? 'shrink-0' : 'shrink-0 pb-20'
  // The head lets touches through to what lies beneath it, and its children take them back unless
  // they are marked as see-through. The floating controls come after the scrolling box, not in it,
  // so they don't move with its content.
  return (
    <>
      <PhoneDateNavigation />
      <div
        ref={calendarRef}
        className={`relative flex min-h-0 grow flex-col overflow-x-hidden overscroll-contain bg-ground ${isMonth ? 'overflow-y-hidden' : 'overflow-y-auto'}`}
      >
        {zoneNotice}
        <div
          ref={stickyHeaderRef}
          className="pointer-events-none sticky top-0 z-20 shrink-0 each:not-data-see-through:pointer-events-auto short:static"
        >
          <HeaderRow aside={asides[mobileViewMode]} />
          {mobileViewMode === 'grid' && <MultiDayAllDayRow />}
          <NowBanner isOverHours={mobileViewMode === 'grid'} />
        </div>
        <div className={`grow ${bodyStyle}`}>{bodies[mobileViewMode]}</div>
      </div>
      <BackToNow />
      <AddTaskButton />
      <TrashTarget />
      <TimelineNotesSheet />
    </>
  )
}

/** The lines that lead to the day's window are there only once it has one. */
function DayWindowButton() {
  const { t } = useTranslation()
  // Taken for its `now`, which gives the date as it stands at the press, not at the last draw.
  const { setSelectedDate } = useAppContext()
  const { setDayWindowMenuDate } = useFeatureContext()
  return (
    <div className="flex shrink-0 items-center border-l">
      <IconButton
        label={t('strip.setDayWindow')}
        onClick={() => setDayWindowMenuDate(toDateKey(setSelectedDate.now()))}
      >
        <Sunrise size={20} />
      </IconButton>
    </div>
  )
}

/**
 * Finds tasks of the days on view first, then unscheduled ones with a deadline. If an id is in
 * both, the day's own entry wins. An unscheduled task without a deadline is not found here.
 */
function TimelineNotesSheet() {
  const { visibleDates, getTasksForDate, unscheduledTasks } = useAppContext()
  return (
    <NotesSheet
      findTask={id =>
        [
          ...visibleDates.flatMap(date => getTasksForDate(toDateKey(date))),
          ...unscheduledTasks.filter(task => task.deadline),
        ].find(task => task.id === id)
      }
    />
  )
}

/** On a journey, times are those of the device. */
export function useZoneNotice(): ReactNode {
  const { t } = useTranslation()
  const { homeTimezone } = useAppContext()
  // Lives as long as the component that calls the hook, and is stored nowhere: after a reload the
  // notice can be there again.
  const [isDismissed, setDismissed] = useState(false)
  // Has to stay below the hooks, which React needs in the same order at each draw.
  if (isDismissed || isSameTimeZone(deviceTimeZone(), homeTimezone)) return null
  // Underscores become spaces for reading: "America/New_York" is shown as "America/New York".
  return (
    <p className="flex shrink-0 items-center gap-2 border-b bg-gold/15 pl-3 text-sm">
      <span className="min-w-0 grow wrap-anywhere">
        {t('app.zoneDiffers', { zone: homeTimezone.replaceAll('_', ' ') })}
      </span>
      <IconButton label={t('common.close')} onClick={() => setDismissed(true)}>
        <X size={18} />
      </IconButton>
    </p>
  )
}
