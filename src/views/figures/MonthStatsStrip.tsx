/*
 * Computes the figures of one month from the task lists and shows them in one of three layouts.
 * The same statistics feed the visible texts, a tooltip that sums them up and a set of data
 * attributes, so the three cannot disagree. The compact layout returns early with percentage and
 * ratio only; the full and the dense one share a row of tiles, of which the dense one hides some
 * on narrower screens.
 */
import { CircleCheckBig, Clock, Focus, Inbox, ListChecks } from 'lucide-react'
import { type ComponentProps, type ReactNode, useMemo } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { yearMonthOf } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { formatPercent } from '../../lib/localeText'
import { FigureTile } from '../../ui/FigureTile'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { computeMonthStats, type MonthStatistics } from './monthStats'

interface MonthStatsStripProps {
  /** `dense` beside the head of a day, `compact` beside the name of the month. */
  form?: 'full' | 'dense' | 'compact'
  className?: string
}

/** How the month of the selected date is going, up to today. */
export function MonthStatsStrip({ form = 'full', className = '' }: MonthStatsStripProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { selectedDate, today, tasks, unscheduledTasks, recurringTasks } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  // Taken apart into two numbers, so that selecting another day of the same month leaves the
  // inputs of the memo unchanged and nothing is computed again.
  const { year, month } = yearMonthOf(selectedDate)
  const stats = useMemo(
    () => computeMonthStats({ tasks, unscheduledTasks, recurringTasks, year, month, today, isVisibleForUser }),
    [tasks, unscheduledTasks, recurringTasks, year, month, today, isVisibleForUser],
  )
  // Has to stay below the hooks, which React needs in the same order on every render.
  if (!stats.counted) return null

  // Null means that there is no percentage to give, which is not the same as 0%: the text is a
  // dash and the bar stays empty.
  const percent = stats.percent === null ? '–' : formatPercent(stats.percent, language)
  const ratio = t('app.completedRatio', { done: stats.completed, total: stats.scheduled })
  const spent = formatDuration(stats.spentMinutes, t)
  const planned = formatDuration(stats.plannedMinutes, t)
  // False without focus time, which drops both the entry in the tooltip and the tile.
  const focus = stats.focusMinutes > 0 && formatDuration(stats.focusMinutes, t)
  // Holds the figures that the compact layout leaves out and the dense one may hide, so they can
  // still be read in the tooltip.
  const summary = [
    `${t('app.completionRate')}${t('common.colon')}${percent}`,
    `${t('app.tasksCompleted')}${t('common.colon')}${ratio}`,
    `${t('app.inboxDone')}${t('common.colon')}${stats.inboxDone}`,
    `${t('app.timeSpent')}${t('common.colon')}${spent}`,
    `${t('app.timePlanned')}${t('common.colon')}${planned}`,
    ...(focus ? [`${t('app.focusTime')}${t('common.colon')}${focus}`] : []),
  ].join(' · ')
  // The hint is added only while the figures run up to today, not for a month whose figures end on
  // another day.
  const title = stats.to === today ? `${summary} (${t('month.statsHint')})` : summary
  const marks = { 'data-month-stats': '', title, ...figureMarks(stats) }

  if (form === 'compact') {
    return (
      <div {...marks} className={`grid justify-items-end text-sm ${className}`}>
        <span className="flex items-center gap-2 font-semibold">
          {percent}
          <Bar percent={stats.percent} className="w-12" />
        </span>
        <span className="text-soft">{ratio}</span>
      </div>
    )
  }
  const isFull = form === 'full'
  // In the dense layout the inbox and focus tiles are the first to go as the screen narrows, then
  // the time and the tasks; the completion tile has no such rule and stays.
  const wideOnly = isFull ? '' : 'max-xl:hidden'
  return (
    <div
      {...marks}
      data-month-stats-dense={isFull ? undefined : ''}
      className={`flex min-w-0 items-end gap-6 overflow-x-auto px-4 [scrollbar-width:none] ${isFull ? '' : 'max-[68rem]:gap-4'} ${className}`}
    >
      <Tile name="completion" icon={CircleCheckBig} label={t('app.completionRate')}>
        {percent}
        <Bar percent={stats.percent} className="w-16" />
      </Tile>
      <Tile name="tasks" icon={ListChecks} label={t('app.tasksCompleted')} className={isFull ? '' : 'max-half:hidden'}>
        {stats.completed}
        <Aside>/ {stats.scheduled}</Aside>
        {isFull && stats.incomplete > 0 && (
          <Aside className="text-gold">{t('app.incompleteCount', { count: stats.incomplete })}</Aside>
        )}
      </Tile>
      <Tile name="inbox" icon={Inbox} label={t('app.inboxDone')} className={wideOnly}>
        {stats.inboxDone}
      </Tile>
      <Tile name="time" icon={Clock} label={t('app.timeSpent')} className={isFull ? '' : 'max-lg:hidden'}>
        {spent}
        {isFull && <Aside>{t('month.ofPlanned', { planned })}</Aside>}
      </Tile>
      {focus && (
        <Tile name="focus" icon={Focus} label={t('app.focusTime')} className={wideOnly}>
          {focus}
        </Tile>
      )}
    </div>
  )
}

/**
 * Carries the plain numbers, independent of language and formatting. A missing percentage becomes
 * an empty string, because React would leave out an attribute that is null.
 */
const figureMarks = (stats: MonthStatistics) => ({
  'data-month-stats-scheduled': stats.scheduled,
  'data-month-stats-completed': stats.completed,
  'data-month-stats-incomplete': stats.incomplete,
  'data-month-stats-percent': stats.percent ?? '',
  'data-month-stats-inbox-done': stats.inboxDone,
  'data-month-stats-planned-minutes': stats.plannedMinutes,
  'data-month-stats-spent-minutes': stats.spentMinutes,
  'data-month-stats-focus-minutes': stats.focusMinutes,
})

const Tile = ({ name, ...tile }: ComponentProps<typeof FigureTile> & { name: string }) => (
  <FigureTile data-month-stats-tile={name} {...tile} />
)

/**
 * A given `className` replaces the soft colour instead of adding to it, so two text colours never
 * compete.
 */
const Aside = ({ className = 'text-soft', children }: { className?: string; children: ReactNode }) => (
  <span className={`text-sm font-normal ${className}`}>{children}</span>
)

/**
 * The width is the percentage itself, 40 filling 40% of the track, and whatever went beyond 100
 * would be clipped by it.
 */
const Bar = ({ percent, className }: { percent: number | null; className: string }) => (
  <span className={`h-1 overflow-hidden rounded-full bg-well ${className}`}>
    <span className="block h-full rounded-full bg-accent" style={{ width: `${percent ?? 0}%` }} />
  </span>
)
