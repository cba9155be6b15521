import { memo, type ReactNode } from 'react'
import { useAppContext, useAppPart } from '../../core'
import { dayAtNoon, toDateKey } from '../../lib/civilDate'
import { weekdayName } from '../../lib/dateLabels'
import { formatDateForLocale } from '../../lib/localeText'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { DayHeader } from '../dayHeader/DayHeader'
import { DayHeaderActions } from '../dayHeader/DayHeaderActions'
import { dayHeadId } from '../dayHeader/dayHeadId'
import { useShownWeek } from '../days/ShownWeek'
import { useDragState } from '../drag/dragStore'
import { MonthStatsStrip } from '../figures/MonthStatsStrip'
import { DesktopViewCycler, PhoneViewCycler } from '../switching/ViewCyclers'
import { DayViewHeaderCells } from './DayViewHeaderCells'
import { allDayTargetStyle, useAllDayTarget } from './useAllDayTarget'

/** The button that changes the view, and beside it the dates of the view. `aside`: what a layout adds at their end. */
export function HeaderRow({ aside }: { aside?: ReactNode }) {
  const { effectiveViewMode, weekViewDates } = useAppContext()
  const shownWeek = useShownWeek()
  const content: Record<typeof effectiveViewMode, ReactNode> = {
    multi: <MultiDayCells />,
    day: <DayViewHeaderCells />,
    week: <WeekCells dates={shownWeek} />,
    month: <MonthHeading />,
    sched: <WeekCells dates={weekViewDates.map(toDateKey)} />,
    ruza: <SelectedDay />,
  }
  return (
    <div className="flex min-h-(--header-row-height) border-b bg-surface">
      {/* Some languages have longer names for the views. */}
      <div className="min-w-(--gutter) shrink-0">
        <ViewCycler />
      </div>
      {content[effectiveViewMode]}
      {aside}
    </div>
  )
}

const ViewCycler = memo(function ViewCycler() {
  const { t } = useTranslation()
  const { isPhoneLayout, canShowViewCycler, schedOnlyCycler } = useAppContext()
  const isOverDates = useDragState(state => state.mobileDragPreviewTime === 'all-day')
  if (isPhoneLayout && isOverDates)
    return (
      <span className="grid h-full w-(--gutter) place-items-center text-center text-xs/4 font-semibold text-accent">
        {t('task.allDay')}
      </span>
    )
  if (isPhoneLayout) return <PhoneViewCycler />
  return (canShowViewCycler || schedOnlyCycler) && <DesktopViewCycler />
})

/** In half a window, the sign of an empty focus log gives its room to a star. */
const starFirst = 'max-half:has-data-day-key-tasks:[&_[data-day-focus=empty]]:hidden'

const SelectedDay = () => <DayHeader date={useAppContext().selectedDate} className={`shrink-0 ${starFirst}`} />

function MonthHeading() {
  const { canShowViewCycler } = useAppContext()
  if (canShowViewCycler) return <MonthStatsStrip className="grow" />
  return (
    <>
      <SelectedDay />
      <MonthStatsStrip form="dense" className="grow" />
    </>
  )
}

function MultiDayCells() {
  const { visibleDates, monthViewActive } = useAppContext()
  return (
    <>
      {visibleDates.map(date => (
        <MultiDayCell key={toDateKey(date)} date={date} />
      ))}
      {/* On a phone, the month stands under the head of its selected day. */}
      {monthViewActive && (
        <MonthStatsStrip form="compact" className="self-center px-3 max-zoomed-phone:px-1 max-zoomed-phone:text-xs/5" />
      )}
    </>
  )
}

function MultiDayCell({ date }: { date: Date }) {
  const { isOver, target } = useAllDayTarget(toDateKey(date))
  return (
    <DayHeader date={date} className={`min-w-0 grow basis-0 border-l ${isOver ? allDayTargetStyle : ''}`} {...target} />
  )
}

/** The days of a week. A press on one adds a task to it, and in the schedule also leads there. */
function WeekCells({ dates }: { dates: string[] }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const hint = `${t('task.addTask')}${t('common.colon')}${t('task.allDay')}`
  return dates.map((dateStr, place) => (
    // By place: the next week takes over the cells of this one
    <WeekCell key={place} dateStr={dateStr} hint={hint} language={language} />
  ))
}

const WeekCell = memo(function WeekCell({
  dateStr,
  hint,
  language,
}: {
  dateStr: string
  hint: string
  language: string
}) {
  const { effectiveViewMode, today, goToDate, openNewAllDayTask } = useAppContext()
  const date = dayAtNoon(dateStr)
  const isSchedule = effectiveViewMode === 'sched'
  const isToday = dateStr === today
  const isSelected = useAppPart(app => app.effectiveViewMode === 'sched' && dateStr === toDateKey(app.selectedDate))
  const ground = isSelected ? 'bg-accent text-on-accent' : isToday ? 'bg-accent-well text-accent' : ''
  const dateWith = (month: 'short' | 'long') =>
    formatDateForLocale(date, { weekday: 'short', month, day: 'numeric' }, language)
  // In narrower windows, the whole date and the icons of a busy day have no room side by side.
  const [whole, short] = isSchedule
    ? ['max-[102.5rem]:hidden', 'min-[102.5rem]:hidden']
    : ['max-[113rem]:hidden min-[150rem]:hidden', 'min-[113rem]:hidden']
  return (
    <div
      data-day-header={dateStr}
      className={`relative flex min-w-0 grow basis-0 flex-col items-center justify-center gap-x-1.5 border-l px-1 text-sm font-semibold max-lg:px-0 max-half:text-xs max-half:tracking-tighter max-half:has-data-day-key-tasks:has-data-[day-focus=present]:[&>span]:gap-0 min-[85rem]:flex-row ${starFirst} ${ground}`}
    >
      <button
        id={dayHeadId(dateStr)}
        type="button"
        title={hint}
        aria-pressed={isSchedule ? isSelected : undefined}
        onClick={() => {
          if (isSchedule) goToDate(date)
          openNewAllDayTask(dateStr)
        }}
        className="max-w-full truncate after:absolute after:inset-0 hover:after:bg-ink/5"
      >
        {!isSchedule && <span className="max-[150rem]:hidden">{dateWith('long')}</span>}
        <span className={whole}>{dateWith('short')}</span>
        {/* A weekday that is too long for its cell leaves room for the number. */}
        <span className={`flex whitespace-pre max-zoomed-desk:flex-col max-zoomed-desk:whitespace-nowrap ${short}`}>
          <span className="overflow-hidden">{weekdayName(date.getDay(), 'short', language)}</span>
          {` ${date.getDate()}`}
        </span>
      </button>
      <DayHeaderActions dateStr={dateStr} />
    </div>
  )
})
