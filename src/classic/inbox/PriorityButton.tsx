import { useAppContext, useAppPart } from '../../core'
import { priorities, priorityAt, type Task } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { CardButton } from '../../views'

/** Each press goes to the next priority; the task gets it once the presses have ended. */
export function PriorityButton({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { cyclePriority } = useAppContext()
  const priority = useAppPart(app => app.pendingPriorities[task.id]) ?? task.priority ?? 0
  return (
    <CardButton label={t(priorityAt(priority).label)} onClick={() => cyclePriority(task.id)}>
      <PriorityBars priority={priority} />
    </CardButton>
  )
}

/** Of the bars, as many are solid as the priority is high. */
export const PriorityBars = ({ priority }: { priority: number }) => (
  <span aria-hidden data-quiet={priority === 0 || undefined} className="flex items-end gap-0.5">
    {priorities.slice(1).map(({ value: level }) => (
      <span
        key={level}
        className={`w-1 rounded-full ${level <= priority ? 'bg-current' : 'bg-current/35'}`}
        style={{ height: 3 + 3 * level }}
      />
    ))}
  </span>
)
