/*
 * Shows a task of the running session with a box to tick it and a button that unfolds its notes.
 * Ticking goes through the feature context, and the row then follows the completed flag of the
 * task it is given; only the unfolding is kept here. The tick's colour comes from the --phase
 * variable, which an element further out has to set.
 */
import { Check, ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { useFeatureContext } from '../../core'
import { TaskNotesPanel } from '../../editing'
import { displayTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'

/** One task of the project, with its notes and subtasks behind a button. */
export function HyperZelvoTaskRow({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { hzCompleteTask } = useFeatureContext()
  const [isOpen, setOpen] = useState(false)
  const { id, title, completed } = task
  // A completed task is never unfolded, and its button is gone as well. isOpen itself stays as it
  // was, so a row that was open when ticked unfolds again once the tick is taken back.
  const isExpanded = isOpen && !completed
  return (
    <li data-row className={`rounded-lg bg-surface p-1.5 ${completed ? 'text-soft' : ''}`}>
      <div className="flex items-center gap-1">
        <IconButton
          label={t(completed ? 'sched.markIncomplete' : 'sched.markComplete')}
          onClick={() => hzCompleteTask(id)}
        >
          <span
            className={`grid size-5 place-items-center rounded-sm border border-edge ${completed ? 'border-transparent! bg-(--phase) text-ground' : ''}`}
          >
            {completed && <Check size={14} strokeWidth={3} />}
          </span>
        </IconButton>
        <span className={`min-w-0 grow wrap-anywhere ${completed ? 'line-through' : ''}`}>{displayTitle(title)}</span>
        {!completed && (
          <IconButton
            label={t(isExpanded ? 'common.hideActions' : 'common.showActions')}
            aria-expanded={isExpanded}
            onClick={() => setOpen(!isOpen)}
          >
            <ChevronDown size={18} className={isExpanded ? 'rotate-180' : ''} />
          </IconButton>
        )}
      </div>
      {isExpanded && (
        <div className="p-3">
          <TaskNotesPanel task={task} noAutoFocus />
        </div>
      )}
    </li>
  )
}
