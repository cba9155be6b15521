import { Sunrise } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { useTranslation } from '../../ui/useTranslation'
import { FiguresLine, useDragState } from '../../views'
import { hasTitleBar, useRunningTask } from './useRunningTask'

/**
 * Over the timelines and a tablet's list: how full the selected day is, and the way to its window. As it lies over the day, it
 * is an icon until a mouse or the focus comes there. A finger finds the figures in the menu that it opens.
 */
export function DayFigures() {
  const { t } = useTranslation()
  const { selectedDate, setSelectedDate, effectiveViewMode, mobileViewMode, visibleDays } = useAppContext()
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
      className={`group absolute right-22 bottom-13 z-floating flex min-h-8 translate-y-1/2 items-center justify-center rounded-full border bg-surface px-2 text-xs text-soft shadow-card transition-colors hover:bg-well hover:text-ink pointer-coarse:min-h-touch pointer-coarse:min-w-touch ${isDragging ? 'invisible' : ''}`}
    >
      <Sunrise size={16} className="shrink-0" />
      <span className="px-2 not-group-hover:not-group-focus-visible:sr-only">
        {areInTitleBar ? (
          t('strip.setDayWindow')
        ) : (
          <FiguresLine date={toDateKey(selectedDate)} isShort={visibleDays === 1} otherwise={t('strip.dayWindow')} />
        )}
      </span>
      {!areInTitleBar && <span className="sr-only">{t('strip.setDayWindow')}</span>}
    </button>
  )
}
