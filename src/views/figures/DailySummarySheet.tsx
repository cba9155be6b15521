/*
 * Puts the summary of the day, the habit streaks and the all-time figures into one sheet. The day
 * and the totals come from two separate statistics in the app context, and the feature switches
 * decide whether habits, goals and projects appear. Whether the sheet is open and which parts are
 * folded is also kept in that context, so the sheet has no state of its own. `Sheet` can be
 * replaced to show the same content in another frame.
 */
import { ChartNoAxesColumn } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { formatDuration } from '../../lib/durationText'
import { formatPercent } from '../../lib/localeText'
import { CornerSheet } from '../../ui/CornerSheet'
import { FigureList, FigureRow } from '../../ui/FigureList'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { DailySummaryContent } from './DailySummaryContent'
import { Folded } from './Folded'
import { IncompleteButton } from './IncompleteButton'
import { SummaryHabitStreaks } from './SummaryHabitStreaks'

/** How today is going, the habits, and what all days together have come to. */
export function DailySummarySheet({ Sheet = CornerSheet }) {
  const { t } = useTranslation()
  // The number of today's tasks that are not imported decides between the summary and a plain
  // sentence. This check keeps `DailySummaryContent` from dividing by zero.
  const { getTodayStatistics, setShowMobileDailySummary } = useAppContext()
  const { dailyStatsHabitsCollapsed, setDailyStatsHabitsCollapsed } = useAppContext()
  const { dailyStatsAllTimeCollapsed, setDailyStatsAllTimeCollapsed } = useAppContext()
  // The habit part needs both the switch and at least one active habit, so no empty heading
  // appears.
  const { habitsEnabled, activeHabits } = useFeatureContext()
  return (
    <Sheet
      title={t('app.dailySummary')}
      icon={<ChartNoAxesColumn size={18} />}
      closeLabel={t('app.closeDailySummary')}
      onClose={() => setShowMobileDailySummary(false)}
      letsKeysPass
    >
      <div className="grid gap-3 overflow-y-auto px-4 pb-4">
        {getTodayStatistics().actualTodayNonImportedTasks.length ? (
          <DailySummaryContent />
        ) : (
          <p className="text-soft">{t('app.noTasksToday')}</p>
        )}
        {habitsEnabled && activeHabits.length > 0 && (
          <Folded
            title={t('app.habitTracker')}
            isFolded={dailyStatsHabitsCollapsed}
            setFolded={setDailyStatsHabitsCollapsed}
          >
            <SummaryHabitStreaks />
          </Folded>
        )}
        <Folded
          title={t('app.allTimeSummary')}
          isFolded={dailyStatsAllTimeCollapsed}
          setFolded={setDailyStatsAllTimeCollapsed}
        >
          <AllTimeFigures />
        </Folded>
      </div>
    </Sheet>
  )
}

/**
 * Adds up all days. Counts that may be zero are turned into null before they reach a row, because
 * React would print a 0 but nothing for null. The completion rate is worked out only when
 * something was scheduled, as it divides by that count: 8 of 10 gives 80. It goes to
 * `formatPercent` unrounded.
 */
function AllTimeFigures() {
  const { t } = useTranslation()
  const language = useLanguage()
  const figures = useAppContext().getAllTimeStatistics()
  const { goalsProjectsEnabled } = useFeatureContext()
  // Gives false instead of a text when goals and projects are switched off or none was ever
  // created, so that no "0 of 0" appears.
  const ratio = (done: number, total: number) =>
    goalsProjectsEnabled && total > 0 && t('app.completedRatio', { done, total })
  // Three separate sums: scheduled tasks, inbox tasks and project tasks without a date. Planned
  // time covers only the scheduled ones, so it can be the smaller figure.
  const spentMinutes =
    figures.totalCompletedMinutes + figures.allTimeInboxCompletedMinutes + figures.allTimeUnscheduledProjectDoneMinutes
  return (
    <FigureList>
      <FigureRow label={t('app.goalsLabel')}>
        {ratio(figures.allTimeGoalsCompleted, figures.allTimeGoalsCreated)}
      </FigureRow>
      <FigureRow label={t('app.projectsLabel')}>
        {ratio(figures.allTimeProjectsCompleted, figures.allTimeProjectsCreated)}
      </FigureRow>
      <FigureRow label={t('app.tasksScheduled')}>{figures.allTimeScheduledCount}</FigureRow>
      <FigureRow label={t('app.tasksCompleted')}>
        {figures.allTimeCompletedCount}
        <IncompleteButton span="allTime" />
      </FigureRow>
      <FigureRow label={t('app.inboxDone')}>{figures.allTimeInboxCompletedCount || null}</FigureRow>
      <FigureRow label={t('app.projectQueueDone')}>
        {(goalsProjectsEnabled && figures.allTimeUnscheduledProjectDoneCount) || null}
      </FigureRow>
      <FigureRow label={t('app.timeSpent')}>{formatDuration(spentMinutes, t)}</FigureRow>
      <FigureRow label={t('app.timePlanned')}>{formatDuration(figures.totalScheduledMinutes, t)}</FigureRow>
      <FigureRow label={t('app.focusTime')}>
        {figures.allTimeFocusMinutes > 0 && formatDuration(figures.allTimeFocusMinutes, t)}
      </FigureRow>
      <FigureRow label={t('app.completionRate')}>
        {figures.allTimeScheduledCount > 0 &&
          formatPercent((figures.allTimeCompletedCount / figures.allTimeScheduledCount) * 100, language)}
      </FigureRow>
    </FigureList>
  )
}
