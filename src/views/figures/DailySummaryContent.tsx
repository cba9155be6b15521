/*
 * Draws the progress of the current day from the statistics in the app context: a ring with the
 * percentage, lines for extras such as inbox tasks and a streak, what happened to goals, and the
 * minutes. Nothing is stored here, so each render shows the statistics as they are. The caller has
 * to make sure that at least one task that is not imported is planned, because their number is the
 * divisor of the percentage.
 */
import { Flame } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { formatDuration } from '../../lib/durationText'
import { formatPercent } from '../../lib/localeText'
import { FigureList, FigureRow } from '../../ui/FigureList'
import { ProgressRing } from '../../ui/ProgressRing'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { IncompleteButton } from './IncompleteButton'

/** How today is going; for a day on which something is planned. */
export function DailySummaryContent() {
  const { t } = useTranslation()
  const { getTodayStatistics, getAllTimeStatistics } = useAppContext()
  const today = getTodayStatistics()
  const { goalsProjectsEnabled } = useFeatureContext()
  const { consecutiveDayStreak } = getAllTimeStatistics()
  // With 3 of 4 planned tasks and 2 inbox tasks done, the ring shows (3 + 2) / 4 = 125%, while the
  // text beside it says 3 of 4 and the inbox tasks get a line of their own.
  const done = today.actualTodayCompletedTasks.length
  const total = today.actualTodayNonImportedTasks.length
  const inboxDone = today.inboxCompletedTodayCount
  const projectDone = today.projectTasksCompletedTodayCount
  // Inbox time counts as spent but is not part of the planned minutes, so spent can exceed
  // planned.
  const spentMinutes = today.actualTodayCompletedMinutes + today.inboxCompletedTodayMinutes
  // A goal that is due and completed on the same day is listed twice with the same id, which is
  // why the key of a line joins id and text. With goals and projects switched off the list is
  // empty.
  const goalEvents = goalsProjectsEnabled
    ? [
        ...today.todayDueGoals.map(({ id, title }) => ({
          id,
          text: t('app.goalDueToday', { title }),
          color: 'text-purple',
        })),
        ...today.todayCompletedGoals.map(({ id, title }) => ({
          id,
          text: t('app.goalComplete', { title }),
          color: 'text-gold',
        })),
        ...today.todayCompletedProjects.map(({ id, title }) => ({
          id,
          text: t('app.projectComplete', { title }),
          color: 'text-green',
        })),
      ]
    : []

  return (
    <div className="grid gap-3">
      <div className="flex items-center gap-4">
        <PercentRing percent={Math.round(((done + inboxDone) / total) * 100)} />
        <div>
          <p className="font-semibold">{t('app.summaryProgress', { done, total })}</p>
          <IncompleteButton span="today" />
          {inboxDone > 0 && <p className="text-sm text-soft">+ {t('app.inboxTasksDone', { count: inboxDone })}</p>}
          {goalsProjectsEnabled && projectDone > 0 && (
            <p className="text-sm text-soft">+ {t('app.projectTasksDone', { count: projectDone })}</p>
          )}
          {consecutiveDayStreak > 1 && (
            <p className="flex items-center gap-1 text-sm text-gold">
              <Flame size={14} />
              {t('app.dayStreak', { count: consecutiveDayStreak })}
            </p>
          )}
        </div>
      </div>
      {goalEvents.map(({ id, text, color }) => (
        <p key={id + text} className={`text-sm ${color}`}>
          {text}
        </p>
      ))}
      <FigureList>
        <FigureRow label={t('app.timeSpent')}>{formatDuration(spentMinutes, t)}</FigureRow>
        <FigureRow label={t('app.timePlanned')}>{formatDuration(today.actualTodayPlannedMinutes, t)}</FigureRow>
        <FigureRow label={t('app.focusTime')}>
          {today.actualTodayFocusMinutes > 0 && formatDuration(today.actualTodayFocusMinutes, t)}
        </FigureRow>
      </FigureList>
    </div>
  )
}

/** Inbox tasks count as well, so that it can be more than 100. */
function PercentRing({ percent }: { percent: number }) {
  const language = useLanguage()
  // The percentage arrives rounded, so 99.6 has become 100 and is green; exactly 50 is gold. The
  // ring stops at a full circle while the number goes on, for example to 125%.
  const color = percent >= 100 ? 'text-green' : percent >= 50 ? 'text-gold' : 'text-red'
  return (
    <div className={`relative grid shrink-0 place-items-center ${color}`}>
      <ProgressRing size={80} radius={34} strokeWidth={7} progress={Math.min(1, percent / 100)} color="currentColor" />
      <span className="absolute text-lg font-semibold text-ink">{formatPercent(percent, language)}</span>
    </div>
  )
}
