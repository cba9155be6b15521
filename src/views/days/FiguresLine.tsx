/*
 * Turns the tasks and the window of one date into a single line of durations, or gives the
 * fallback when there is nothing to tell.
 */
import { useAppContext, useAppPart, useFeatureContext } from '../../core'
import { formatDuration } from '../../lib/durationText'
import { summarizeDayMinutes } from '../../routines'
import { useTranslation } from '../../ui/useTranslation'

interface FiguresLineProps {
  date: string
  isShort?: boolean
  /** For a day without figures. */
  otherwise?: string
}

/** The free minutes of a day, and what the others go to. */
export function FiguresLine({ date, isShort, otherwise }: FiguresLineProps) {
  const { t } = useTranslation()
  const { listEndOfDayTime } = useAppContext()
  const { getDayWindow } = useFeatureContext()
  const tasks = useAppPart(app => app.getTasksForDate(date, false))
  const minutes = summarizeDayMinutes(tasks, listEndOfDayTime, getDayWindow(date))
  const { unblockedMinutes, effortMinutes, restoreMinutes } = minutes
  // Unblocked time counts even at 0 and drops out only when null; the other two must be above 0.
  // Null, 30 and 0 leave the effort part alone.
  const figures = [
    unblockedMinutes !== null && t('strip.unblocked', { time: formatDuration(unblockedMinutes, t) }),
    !isShort && effortMinutes > 0 && t('strip.effortTime', { time: formatDuration(effortMinutes, t) }),
    !isShort && restoreMinutes > 0 && t('strip.restoreTime', { time: formatDuration(restoreMinutes, t) }),
  ].filter(Boolean)
  // Without a fallback this is undefined and draws nothing, so the paragraph around it in
  // DayWindowMenu stays empty and hidden.
  return figures.length > 0 ? figures.join(' · ') : otherwise
}
