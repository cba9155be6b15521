/*
 * Draws a button with the summed duration of a task's sessions and, while it is open, a popover
 * that lists them. The hook useRowPopover holds the open state and hands out the props that tie
 * button and popover together. The list ends in a total when there are several sessions, and may
 * go on with the plan history. Below it, OpenInRuza closes the popover before it leads away.
 */
import { useAppContext } from '../../core'
import { formatDuration } from '../../lib/durationText'
import type { Task } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { OpenInRuza } from './OpenInRuza'
import { hasPlanHistory, PlanHistoryDetails } from './PlanHistoryDetails'
import { type DoSession, doGround, minutesOfSessions } from './pastDo'
import { RowPopover, useRowPopover } from './RowPopover'
import { useDoTexts } from './useDoTexts'

interface DoSessionsBadgeProps {
  task: Task
  /** At least one. */
  sessions: DoSession[]
  /** Tells how the plan of the task has moved, too. */
  withPlanHistory?: boolean
}

/** How long a task took. On phones it is only a dot. */
export function DoSessionsBadge({ task, sessions, withPlanHistory }: DoSessionsBadgeProps) {
  const { t } = useTranslation()
  const { isMobile } = useAppContext()
  // The popover props go to RowPopover as a whole, and their onClose also goes to OpenInRuza, so
  // both ways out close the same popover.
  const { isOpen, button, popover } = useRowPopover()
  const duration = formatDuration(minutesOfSessions(sessions), t)
  // Used as title and as aria-label, so the duration can still be read out on phones, where the
  // button has no text of its own.
  const label = t('ruza.sched.badge', { count: sessions.length, duration })
  return (
    <>
      <button
        {...button}
        title={label}
        aria-label={label}
        className={`relative do-stripes rounded-full text-xs/4 font-semibold text-white after:absolute after:-inset-1 pointer-coarse:after:-inset-3.5 ${isMobile ? 'ml-2 size-3.5 align-[-0.125em] forced-color-adjust-none' : 'px-2'}`}
        style={doGround(task.color)}
      >
        {!isMobile && duration}
      </button>
      {isOpen && (
        <RowPopover {...popover} label={t('ruza.sched.heading')} className="w-60 bg-surface text-ink">
          <DoSessionsList sessions={sessions} planTask={withPlanHistory ? task : null} />
          <OpenInRuza date={task.date} minute={sessions[0]?.startMinute ?? 0} onClose={popover.onClose} />
        </RowPopover>
      )}
    </>
  )
}

/**
 * Null for planTask leaves the history out. A task that is passed still has to satisfy
 * hasPlanHistory, so that no heading stands over an empty section. Each range gets an ellipsis on
 * the side where its session was clipped.
 */
function DoSessionsList({ sessions, planTask }: { sessions: DoSession[]; planTask: Task | null }) {
  const { t } = useTranslation()
  const { rangeOf, progressOf } = useDoTexts()
  return (
    <>
      <p className="text-soft">{t('ruza.sched.heading')}</p>
      <ul>
        {sessions.map(({ recordId, startMinute, endMinute, progress, clippedStart, clippedEnd }) => (
          <li key={recordId}>
            {clippedStart && '…'}
            {rangeOf(startMinute, endMinute)}
            {clippedEnd && '…'} · {progressOf(progress)}
          </li>
        ))}
      </ul>
      {sessions.length > 1 && (
        <p className="font-semibold">
          {t('ruza.sched.total', { duration: formatDuration(minutesOfSessions(sessions), t) })}
        </p>
      )}
      {planTask && hasPlanHistory(planTask) && (
        <section className="mt-2 border-t pt-2">
          <h3 className="mb-1 font-semibold">{t('task.planHistory')}</h3>
          <PlanHistoryDetails task={planTask} />
        </section>
      )}
    </>
  )
}
