import { Sunrise } from 'lucide-react'
import { useAppContext, useAppPart, useFeatureContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { summarizeDayMinutes } from '../../routines'
import { useTranslation } from '../../ui/useTranslation'
import { useDragState } from '../../views'
import { hasTitleBar, useRunningTask } from './useRunningTask'

/**
 * Over the timelines and a tablet's list: how full the selected day is, and the way to its window. As it lies over the day, a
 * mouse sees the icon alone until it comes there.
 */
export function DayFigures() {
  const { t } = useTranslation()
  const { setSelectedDate, effectiveViewMode, mobileViewMode, visibleDays } = useAppContext()
  const { tabletListView, tabletRuzaView } = useAppContext()
  const { setDayWindowMenuDate } = useFeatureContext()
  const areInTitleBar = !useRunningTask() && hasTitleBar()
  // Hours to drop on lie beneath it.
  const isDragging = useDragState(state => state.draggedTask !== null || state.mobileDragTaskIdState !== null)
  const isShown = tabletListView ? mobileViewMode === 'list' : ['multi', 'day', 'week'].includes(effectiveViewMode)
  if (!isShown || tabletRuzaView) return null
  return (
    <button
      type="button"
      title={t('strip.setDayWindow')}
      onClick={() => setDayWindowMenuDate(toDateKey(setSelectedDate.now()))}
      className={`group absolute right-22 bottom-13 z-floating flex min-h-8 translate-y-1/2 items-center rounded-full border bg-surface px-2 text-xs text-soft shadow-card transition-colors hover:bg-well hover:text-ink pointer-coarse:min-h-touch ${isDragging ? 'invisible' : ''}`}
    >
      <Sunrise size={16} className="shrink-0" />
      <span className="px-2 pointer-fine:not-group-hover:not-group-focus-visible:sr-only">
        {areInTitleBar ? t('strip.setDayWindow') : <FiguresLine isShort={visibleDays === 1} />}
      </span>
      {!areInTitleBar && <span className="sr-only">{t('strip.setDayWindow')}</span>}
    </button>
  )
}

/** The free minutes of the selected day, and what the others go to. */
export function FiguresLine({ isShort }: { isShort?: boolean }) {
  const { t } = useTranslation()
  const { selectedDate, listEndOfDayTime } = useAppContext()
  const { getDayWindow } = useFeatureContext()
  const date = toDateKey(selectedDate)
  const tasks = useAppPart(app => app.getTasksForDate(date, false))
  const minutes = summarizeDayMinutes(tasks, listEndOfDayTime, getDayWindow(date))
  const { unblockedMinutes, effortMinutes, restoreMinutes } = minutes
  const figures = [
    unblockedMinutes !== null && t('strip.unblocked', { time: formatDuration(unblockedMinutes, t) }),
    !isShort && effortMinutes > 0 && t('strip.effort', { time: formatDuration(effortMinutes, t) }),
    !isShort && restoreMinutes > 0 && t('strip.restore', { time: formatDuration(restoreMinutes, t) }),
  ].filter(Boolean)
  return figures.length > 0 ? figures.join(' · ') : t('strip.dayWindow')
}
