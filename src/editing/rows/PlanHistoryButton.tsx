import { History } from 'lucide-react'
import { useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { Task } from '../../tasks'
import { hasPlanHistory, PlanHistoryDetails } from './PlanHistoryDetails'
import { RowPopover } from './RowPopover'
import { smallButton } from './smallButton'

/** Tells how a task was planned before; only where there is something to tell. */
export function PlanHistoryButton({ task, size = 12 }: { task: Task; size?: number }) {
  const { t } = useTranslation()
  const [isOpen, setOpen] = useState(false)
  const button = useRef<HTMLButtonElement>(null)
  if (!hasPlanHistory(task)) return null
  const label = t('task.planHistory')
  return (
    <>
      <button
        ref={button}
        type="button"
        title={label}
        aria-label={label}
        aria-expanded={isOpen}
        onClick={event => {
          event.stopPropagation()
          setOpen(!isOpen)
        }}
        className={smallButton}
      >
        <History size={size} />
      </button>
      {isOpen && (
        <RowPopover
          label={label}
          opener={button}
          historyKey="tlPlanHistory"
          onClose={() => setOpen(false)}
          className="w-57.5 bg-surface text-ink"
        >
          <PlanHistoryDetails task={task} />
        </RowPopover>
      )}
    </>
  )
}
