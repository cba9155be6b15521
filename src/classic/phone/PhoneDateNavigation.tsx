/*
 * Draws the timeline's header, where arrows change the date by one step and the title opens a
 * popup of months. The dates, and whether the popup is open, live in the app context; only the
 * title's element is kept here, as the popup's anchor. A button for today is there only while
 * `isToday` is false.
 */
import { ChevronDown, ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { useAppContext } from '../../core'
import { formatDateRangeLabel } from '../../lib/dateLabels'
import { formatDateForLocale } from '../../lib/localeText'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { MonthJumpPopup } from '../MonthJumpPopup'
import { TabHeader } from './TabHeader'

/** Beside large text, an arrow keeps the width that a finger needs. */
const narrow = '@max-[15rem]:w-[44px]!'

/** Through the days by steps, or by a month to choose from. */
export function PhoneDateNavigation() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { changeDate, goToToday, isToday, selectedDate, visibleDates, monthViewActive } = useAppContext()
  const { showMonthView, setShowMonthView, setViewedMonth } = useAppContext()
  // State and not a ref: setting it draws again. If the popup is open at the first draw, its
  // anchor is still null then, and it gets the element right after.
  const [title, setTitle] = useState<HTMLElement | null>(null)
  // The header is the container that the 15rem limits measure. The title's size follows the
  // window: at 360px and a root of 16px, 4.3vw gives 15.5px, between Tailwind's usual 14px and
  // 18px. With a root of 32px the lower bound is 6vw, 21.6px, and not 28px, so large text still
  // has a chance to fit.
  return (
    <TabHeader className="@container px-0.5!">
      <IconButton label={t('shortcuts.prevStep')} className={narrow} onClick={() => changeDate(-1)}>
        <ChevronLeft size={22} />
      </IconButton>
      <h1 className="flex min-w-0 grow justify-center">
        <button
          ref={setTitle}
          type="button"
          aria-expanded={showMonthView}
          onClick={() => {
            // A month looked at earlier gives way to that of the selected date. React draws both
            // changes at once, so the popup has its month from the start.
            setViewedMonth(selectedDate)
            setShowMonthView(!showMonthView)
          }}
          className="flex min-h-touch min-w-0 items-center gap-1 rounded-md px-2 text-[clamp(min(var(--text-sm),6vw),4.3vw,var(--text-lg))] font-semibold"
        >
          <span className="line-clamp-2 leading-5 text-balance first-letter:uppercase">
            {monthViewActive
              ? formatDateForLocale(selectedDate, { month: 'long', year: 'numeric' }, language)
              : formatDateRangeLabel(visibleDates, t, language)}
          </span>
          <ChevronDown size={16} className="shrink-0 text-soft @max-[15rem]:hidden" />
        </button>
      </h1>
      {!isToday && (
        <Button look="text" onClick={goToToday} className="px-2! text-sm">
          {t('common.today')}
        </Button>
      )}
      <IconButton label={t('shortcuts.nextStep')} className={narrow} onClick={() => changeDate(1)}>
        <ChevronRight size={22} />
      </IconButton>
      {showMonthView && <MonthJumpPopup anchor={title} />}
    </TabHeader>
  )
}
