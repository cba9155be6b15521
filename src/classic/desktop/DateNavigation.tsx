/*
 * Draws the arrows, the title with the dates and the button for the present day, all acting on the
 * date state in the app context. The title is also a button: it opens the month popup, which hangs
 * on the title's own element. What the title says is worked out apart from it, from the view mode
 * and the dates which that view has on show.
 */
import { ChevronDown, ChevronLeft, ChevronRight } from 'lucide-react'
import { type Ref, useState } from 'react'
import { useAppContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { formatDateRangeLabel } from '../../lib/dateLabels'
import { formatDateForLocale } from '../../lib/localeText'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { MonthJumpPopup } from '../MonthJumpPopup'

/** Through the days by steps, or by a month to choose from. */
export function DateNavigation() {
  const { t } = useTranslation()
  const { changeDate, goToToday, isToday, showMonthView } = useAppContext()
  // Held in state and not in a ref object, because setting it renders again and so hands the popup
  // the mounted element as its anchor. Until then it is null.
  const [title, setTitle] = useState<HTMLElement | null>(null)
  return (
    <div className="flex min-w-0 items-center">
      <IconButton label={t('common.back')} onClick={() => changeDate(-1)}>
        <ChevronLeft size={20} />
      </IconButton>
      <DatesTitle ref={setTitle} />
      <IconButton label={t('common.next')} onClick={() => changeDate(1)}>
        <ChevronRight size={20} />
      </IconButton>
      {/* On the present day it keeps its place, so that the arrows stay under the pointer. */}
      <Button
        look="primary"
        onClick={goToToday}
        className={`relative ml-1 min-h-[32px]! rounded-full! py-0! text-sm max-zoomed-desk:px-[8px] max-zoomed-desk:text-[14px] after:absolute after:inset-x-0 after:-inset-y-1.5 ${isToday ? 'invisible' : ''}`}
      >
        {t('common.today')}
      </Button>
      {showMonthView && <MonthJumpPopup anchor={title} />}
    </div>
  )
}

function DatesTitle({ ref }: { ref: Ref<HTMLButtonElement> }) {
  const { isTablet, selectedDate, showMonthView, setShowMonthView, setViewedMonth } = useAppContext()
  const label = useDatesLabel()
  // A range is taken apart at its spaced dash so that it can break between the dates. A label
  // without that dash leaves the second part undefined and is drawn whole.
  const [first, last] = label.split(' – ')
  function toggleMonth() {
    // Only on opening is the viewed month set back to the selected date; on closing it is left
    // alone. Without this the popup could open on a month that was browsed earlier.
    if (!showMonthView) setViewedMonth(selectedDate)
    setShowMonthView(!showMonthView)
  }
  return (
    // All dates have one width, so that the arrows stay under the pointer. In a full bar it is less, and they are smaller.
    <h1 className="@container flex w-76 min-w-0">
      <Button
        ref={ref}
        look="text"
        title={label}
        aria-expanded={showMonthView}
        onClick={toggleMonth}
        className={`w-full gap-1! px-2! leading-tight font-semibold! text-ink! ${isTablet ? '' : 'half:@min-[19rem]:text-lg'} @max-[14rem]:px-0! @max-[14rem]:text-sm @max-[9rem]:text-xs`}
      >
        <span className="min-w-0 overflow-hidden text-balance first-letter:uppercase @3xs:each:inline-block">
          {/* On two lines, each has a date. */}
          {last ? (
            <>
              <span>{first} –</span> <span>{last}</span>
            </>
          ) : (
            label
          )}
        </span>
        <ChevronDown size={16} className="shrink-0 text-soft @max-[9rem]:hidden" />
      </Button>
    </h1>
  )
}

/** The dates that the view shows. */
function useDatesLabel(): string {
  const { t } = useTranslation()
  const language = useLanguage()
  const { monthViewActive, effectiveViewMode, selectedDate, visibleDates, weekViewDates, dayViewColumns } =
    useAppContext()
  // The month view goes first, as it names a month and a year whatever the view mode beneath it
  // is.
  if (monthViewActive) return formatDateForLocale(selectedDate, { month: 'long', year: 'numeric' }, language)
  // There is one list of dates for each view mode, and the mode is the key. Day columns may repeat
  // a date, so a column is dropped if its date equals that of the column before: Monday, Monday,
  // Tuesday becomes Monday, Tuesday. The first column has none before it and is compared with the
  // epoch instead.
  const dates = {
    multi: visibleDates,
    month: visibleDates,
    day: dayViewColumns
      .map(column => column.date)
      .filter((date, index, all) => toDateKey(date) !== toDateKey(all[index - 1] ?? new Date(0))),
    week: weekViewDates,
    sched: weekViewDates,
    ruza: [selectedDate],
  }
  return formatDateRangeLabel(dates[effectiveViewMode], t, language)
}
