/*
 * Draws one month as a grid of day buttons in a popover. The arrows ask the app context for
 * another month, and a pressed day goes to `goToDate`. Month, selection and visibility live in
 * that context, so the popup keeps no state of its own; it lays out the cells, and each `Day`
 * looks up its own marks.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useEffect } from 'react'
import { useAppContext } from '../core'
import { toDateKey } from '../lib/civilDate'
import { weekdayName } from '../lib/dateLabels'
import { formatDateForLocale } from '../lib/localeText'
import { IconButton } from '../ui/IconButton'
import { useLanguage } from '../ui/useLanguage'
import { useTranslation } from '../ui/useTranslation'
import { Popover } from './Popover'

/** A month to jump to a day from. Dots tell which days hold something. */
export function MonthJumpPopup({ anchor }: { anchor: Element | null }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { viewedMonth, changeViewedMonth, getMonthDays, weekStartDay, setShowMonthView } = useAppContext()
  // Gone with its button when the window becomes narrow, it must not come back with it.
  useEffect(() => () => setShowMonthView(false), [setShowMonthView])
  const month = formatDateForLocale(viewedMonth, { month: 'long', year: 'numeric' }, language)
  // `getMonthDays` may give cells without a date; they become empty spans, since leaving them out
  // would shift the following days under the wrong weekday. The header counts on from
  // `weekStartDay` without wrapping: from 1 it asks `weekdayName` for 1 to 7.
  return (
    <Popover
      anchor={anchor}
      align="center"
      label={month}
      className="w-80 p-3"
      letsKeysPass
      onClose={() => setShowMonthView(false)}
    >
      <div className="flex items-center justify-between">
        <IconButton label={t('common.back')} onClick={() => changeViewedMonth(-1)}>
          <ChevronLeft size={20} />
        </IconButton>
        <h2 aria-live="polite" className="font-semibold">
          {month}
        </h2>
        <IconButton label={t('common.next')} onClick={() => changeViewedMonth(1)}>
          <ChevronRight size={20} />
        </IconButton>
      </div>
      <div className="grid grid-cols-7 text-center">
        {Array.from({ length: 7 }, (_, day) => (
          <span key={day} aria-hidden className="py-1 text-sm text-soft">
            {weekdayName(weekStartDay + day, 'narrow', language)}
          </span>
        ))}
        {getMonthDays().map((date, index) => (date ? <Day key={index} date={date} /> : <span key={index} />))}
      </div>
    </Popover>
  )
}

function Day({ date }: { date: Date }) {
  const language = useLanguage()
  const { selectedDate, today, goToDate, getDateIndicators } = useAppContext()
  // Days are compared as date keys, because two `Date` objects of the same day can differ in their
  // time.
  const key = toDateKey(date)
  const { hasNote, hasImported, hasAppTask } = getDateIndicators(key)
  // A note and an app task give 'bg-yellow-500' and 'bg-accent', with the false entry dropped. The
  // colours differ, so each can serve as its dot's key.
  const dots = [hasNote && 'bg-yellow-500', hasImported && 'bg-gray-500', hasAppTask && 'bg-accent'].filter(Boolean)
  // The label replaces the button's content for screen readers, so the dots are for the eye only.
  // The ARIA states also carry the styling of today and of the selected day.
  return (
    <button
      type="button"
      aria-label={formatDateForLocale(date, { dateStyle: 'full' }, language)}
      aria-pressed={key === toDateKey(selectedDate)}
      aria-current={key === today ? 'date' : undefined}
      onClick={() => goToDate(date)}
      className="group relative h-10 rounded-md transition-colors hover:bg-well aria-[current=date]:bg-accent-well aria-[current=date]:font-semibold aria-pressed:bg-accent! aria-pressed:font-bold aria-pressed:text-on-accent"
    >
      {date.getDate()}
      <span className="absolute inset-x-0 bottom-1 flex justify-center gap-0.5">
        {dots.map(color => (
          <span key={String(color)} className={`size-1 rounded-full group-aria-pressed:bg-on-accent ${color}`} />
        ))}
      </span>
    </button>
  )
}
