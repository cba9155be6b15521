/*
 * Lays out a task's plan from now back to the beginning: the present plan, the moves between, then
 * the original one. These three come from planChange and earlierPlans, while the count of
 * deferrals is shown apart from them. Every plan goes through PlanLine, which joins date, time and
 * duration.
 */
import type { ReactNode } from 'react'
import { useAppContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { formatDateForLocale } from '../../lib/localeText'
import { earlierPlans, unrecordedDeferrals } from '../../sync'
import type { PlannedMoment, Task } from '../../tasks'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { type PlanChange, planChange } from './planChange'

/**
 * Either is enough: a task with deferrals but no planChange gets just the line with their number.
 */
export const hasPlanHistory = (task: Task) => Boolean(planChange(task) || task.deferrals)

/** Where a task is planned now, where it was before, and how often it was put off. */
export function PlanHistoryDetails({ task }: { task: Task }) {
  const { t } = useTranslation()
  const change = planChange(task)
  const { date, startTime, duration, deferrals = 0 } = task
  // Turned round to fit the order of the list, which runs from the present plan back to the first.
  const moves = earlierPlans(task).reverse()
  // Stands beneath the listed moves, as the number of those that have no line of their own.
  const earlierMoves = unrecordedDeferrals(task)
  return (
    <div className="grid gap-2">
      {change && (
        <dl className="grid gap-2">
          <Entry label={t('task.nowScheduled')}>
            <PlanLine plan={{ date, startTime, duration }} changed={change.changed} />
          </Entry>
          {moves.length > 0 && (
            <Entry label={t('task.movedVia')}>
              {moves.map(move => (
                <PlanLine key={move.at} plan={move} />
              ))}
              {earlierMoves > 0 && <p className="text-soft">{t('task.earlierMoves', { count: earlierMoves })}</p>}
            </Entry>
          )}
          <Entry label={t('task.originallyPlanned')}>
            <PlanLine plan={change.plan} changed={change.changed} />
          </Entry>
        </dl>
      )}
      {deferrals > 0 && <p>{t('task.deferredTimes', { count: deferrals })}</p>}
    </div>
  )
}

const Entry = ({ label, children }: { label: string; children: ReactNode }) => (
  <div>
    <dt className="text-soft">{label}</dt>
    <dd>{children}</dd>
  </div>
)

/**
 * Fields may be null or absent because the present plan is taken from the task itself, which need
 * not have a date, time or duration.
 */
interface PlanLineProps {
  plan: { [Name in keyof PlannedMoment]?: PlannedMoment[Name] | null }
  changed?: Partial<PlanChange['changed']>
}

/** What was changed stands out. */
function PlanLine({ plan: { date, startTime, duration }, changed = {} }: PlanLineProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { formatTime } = useAppContext()
  // Empty parts are dropped before the dots are set, so a plan without a date begins with its time
  // and not with a dot. Each text carries its own isChanged, so the filter can't shift the
  // emphasis to another part. A duration of 0 is dropped too.
  const parts = [
    {
      text:
        date && formatDateForLocale(dayAtNoon(date), { weekday: 'short', month: 'short', day: 'numeric' }, language),
      isChanged: changed.date,
    },
    { text: formatTime(startTime), isChanged: changed.startTime },
    { text: duration && formatDuration(duration, t), isChanged: changed.duration },
  ].filter(part => part.text)
  return (
    <p>
      {parts.map(({ text, isChanged }, index) => (
        <span key={index} className={isChanged ? 'font-semibold' : 'text-soft'}>
          {index > 0 && ' · '}
          {text}
        </span>
      ))}
    </p>
  )
}
