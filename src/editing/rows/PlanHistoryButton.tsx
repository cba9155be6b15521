/*
 * Puts the plan history of a task behind a small button, and draws nothing for a task without one.
 * The details are mounted only while the popover is open.
 */
import { History } from 'lucide-react'
import type { Task } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { hasPlanHistory, PlanHistoryDetails } from './PlanHistoryDetails'
import { RowPopover, useRowPopover } from './RowPopover'
import { smallButton } from './smallButton'

/** Tells how a task was planned before; only where there is something to tell. */
export function PlanHistoryButton({ task, size = 12 }: { task: Task; size?: number }) {
  const { t } = useTranslation()
  const { isOpen, button, popover } = useRowPopover()
  // Has to stay below the hooks: a task can gain a history between two renders, and React needs
  // the same hooks in the same order each time.
  if (!hasPlanHistory(task)) return null
  const label = t('task.planHistory')
  return (
    <>
      <button {...button} title={label} aria-label={label} className={smallButton}>
        <History size={size} />
      </button>
      {isOpen && (
        <RowPopover {...popover} label={label} className="w-57.5 bg-surface text-ink">
          <PlanHistoryDetails task={task} />
        </RowPopover>
      )}
    </>
  )
}
