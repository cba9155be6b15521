/*
 * Floats a button over the calendar that sums up the selected day and opens the menu for its day
 * window. The button decides where it may appear, and the line inside turns the day's tasks, the
 * end of the day and the window into text. That line can also be used without the button.
 */
import { Sunrise } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useAppContext, useFeatureContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { summarizeDayMinutes } from '../../routines'

/** Over the timelines: how full the selected day is, and the way to its window. */
export function DayFigures() {
  const { t } = useTranslation()
  const { selectedDate, effectiveViewMode, tabletListView, tabletRuzaView, mobileViewMode, visibleDays } =
    useAppContext()
  const { setDayWindowMenuDate } = useFeatureContext()
  // The tablet list has its own view mode, so `effectiveViewMode` counts only while that list is
  // off. A month, for example, passes neither test and gets no button.
  const isOverList = tabletListView && mobileViewMode === 'list'
  const isOverTimeline = !tabletListView && !tabletRuzaView && ['multi', 'day', 'week'].includes(effectiveViewMode)
  if (!isOverList && !isOverTimeline) return null
  return (
    <button
      type="button"
      title={t('strip.setDayWindow')}
      onClick={() => setDayWindowMenuDate(toDateKey(selectedDate))}
      className="absolute bottom-6 left-4 z-floating flex min-h-touch items-center gap-2 rounded-full border bg-surface px-4 text-sm text-soft shadow-float transition-colors hover:bg-well hover:text-ink"
    >
      <Sunrise size={18} className="shrink-0" />
      <FiguresLine isShort={visibleDays === 1} />
      <span className="sr-only">{t('strip.setDayWindow')}</span>
    </button>
  )
}

/** The free minutes of the selected day, and what the others go to. */
export function FiguresLine({ isShort }: { isShort?: boolean }) {
  // With one visible day the button asks for the short form, which leaves out effort and restore.
  const { t } = useTranslation()
  const { selectedDate, getTasksForDate, listEndOfDayTime } = useAppContext()
  const { getDayWindow } = useFeatureContext()
  const date = toDateKey(selectedDate)
  const minutes = summarizeDayMinutes(getTasksForDate(date, false), listEndOfDayTime, getDayWindow(date))
  const { unblockedMinutes, effortMinutes, restoreMinutes } = minutes
  // Null free minutes are left out, but 0 is kept, since a full day is worth telling. Effort and
  // restore appear only above 0. The conditions leave `false` behind, which the filter removes
  // before joining.
  const figures = [
    unblockedMinutes !== null && `${formatDuration(unblockedMinutes, t)} ${t('strip.unblocked')}`,
    !isShort && effortMinutes > 0 && `${t('strip.effort')} ${formatDuration(effortMinutes, t)}`,
    !isShort && restoreMinutes > 0 && `${t('strip.restore')} ${formatDuration(restoreMinutes, t)}`,
  ].filter(Boolean)
  // With no figure left, the line names the day window instead, so the button is not left without
  // text.
  return figures.length > 0 ? figures.join(' · ') : t('strip.dayWindow')
}
