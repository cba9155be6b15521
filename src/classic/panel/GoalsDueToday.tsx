/*
 * Lists the goals that fall due on the current day, each with its progress and, if it has tasks,
 * how many are done. Goals, projects and tasks are narrowed to what the user may see before the
 * figures are worked out, so hidden tasks don't enter the counts. It draws nothing when the
 * feature is off or no goal is due.
 */
import { Star } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { formatPercent } from '../../lib/localeText'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { Bar } from './GoalRingCard'
import { goalsDueOn } from './goalRows'

/**
 * The limits belong to the better colour: 80 is green, 79 and 40 are amber, 39 is red.
 */
const barColor = (percent: number) => (percent >= 80 ? '#22c55e' : percent >= 40 ? '#f59e0b' : '#ef4444')

/** The goals whose day has come. */
export function GoalsDueToday() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { today, tasks, unscheduledTasks } = useAppContext()
  const { goalsProjectsEnabled, goals, projects, isVisibleForUser } = useFeatureContext()
  if (!goalsProjectsEnabled) return null
  // Tasks without a place in the schedule count toward a goal as well, so they are joined to the
  // others first. The join makes a new array and leaves the context's own untouched.
  const due = goalsDueOn(today, {
    goals: goals.filter(isVisibleForUser),
    projects: projects.filter(isVisibleForUser),
    tasks: tasks.concat(unscheduledTasks).filter(isVisibleForUser),
  })
  if (due.length === 0) return null
  return (
    <ul className="grid grid-cols-1 gap-1.5">
      {due.map(({ id, title, progressPct, totalTasks, completedTasks }) => (
        <li key={id} className="rounded-md border bg-surface px-2.5 py-2 text-sm/5">
          <div className="flex items-center gap-2">
            <Star size={16} className="shrink-0 text-gold" />
            <span title={title} className="grow truncate font-medium">
              {title}
            </span>
            <span className="shrink-0 rounded-full bg-gold/15 px-2 text-xs/5 text-gold">{t('goals.dueToday')}</span>
          </div>
          <div className="flex items-center gap-3 pt-0.5 text-xs/5 text-soft">
            <Bar percent={progressPct} color={barColor(progressPct)} />
            {formatPercent(progressPct, language)}
            {totalTasks > 0 && (
              <span>
                {completedTasks}/{totalTasks}
              </span>
            )}
          </div>
        </li>
      ))}
    </ul>
  )
}
