/*
 * Draws the header with the steps through the calendar, the dates shown, the day window and undo
 * and redo. It keeps no state: the date, the view and the actions come from the contexts, so a
 * press changes them there and the header is drawn again. The button for today is left out while
 * today is selected.
 */
import { ChevronLeft, ChevronRight, Redo2, Sunrise, Undo2 } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useAppContext, useFeatureContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { formatDateRangeLabel } from '../../lib/dateLabels'
import { formatDateForLocale } from '../../lib/localeText'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { useLanguage } from '../../ui/useLanguage'

/** Through the days, and back from what was done. */
export function ViewsToolbar() {
  const { t } = useTranslation()
  const { changeDate, goToToday, isToday, selectedDate, performUndo, performRedo, isMobile } = useAppContext()
  const { setDayWindowMenuDate } = useFeatureContext()
  // The menu is opened for the selected day, which need not be today, and is told it as a date
  // key.
  const setDayWindow = () => setDayWindowMenuDate(toDateKey(selectedDate))
  return (
    <header className="flex items-center border-b bg-surface px-1 py-1 desk:gap-1">
      <IconButton label={t('shortcuts.prevStep')} onClick={() => changeDate(-1)}>
        <ChevronLeft size={20} />
      </IconButton>
      <IconButton label={t('shortcuts.nextStep')} onClick={() => changeDate(1)}>
        <ChevronRight size={20} />
      </IconButton>
      <ShownDates />
      {!isToday && (
        <Button look="text" onClick={goToToday}>
          {t('common.today')}
        </Button>
      )}
      <span className="ml-auto flex items-center">
        {isMobile ? (
          <IconButton label={t('strip.setDayWindow')} onClick={setDayWindow}>
            <Sunrise size={20} />
          </IconButton>
        ) : (
          <Button look="text" onClick={setDayWindow}>
            {t('strip.setDayWindow')}
          </Button>
        )}
        <IconButton label={t('shortcuts.undoAction')} onClick={performUndo}>
          <Undo2 size={20} />
        </IconButton>
        <IconButton label={t('shortcuts.redoAction')} onClick={performRedo}>
          <Redo2 size={20} />
        </IconButton>
      </span>
    </header>
  )
}

/**
 * Phones and the month view name only the month and year of the selected date; otherwise the label
 * spans the dates on view.
 */
function ShownDates() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { isMobile, monthViewActive, effectiveViewMode, selectedDate, visibleDates, weekViewDates } = useAppContext()
  // Only views whose dates differ from `visibleDates` are listed. A mode that is missing here,
  // such as 'multi', falls back to those; 'week' and 'sched' share the same days.
  const others: Partial<Record<typeof effectiveViewMode, Date[]>> = {
    day: [selectedDate],
    week: weekViewDates,
    sched: weekViewDates,
  }
  return (
    <h1 className="truncate px-1 font-semibold desk:px-2 desk:text-lg">
      {monthViewActive || isMobile
        ? formatDateForLocale(selectedDate, { month: 'long', year: 'numeric' }, language)
        : formatDateRangeLabel(others[effectiveViewMode] ?? visibleDates, t, language)}
    </h1>
  )
}
