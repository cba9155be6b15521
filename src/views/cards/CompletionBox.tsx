import { Check } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import type { Task } from '../../tasks'

export function CompletionBox({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { toggleComplete } = useAppContext()
  return (
    <button
      type="button"
      aria-label={t(task.completed ? 'sched.markIncomplete' : 'sched.markComplete')}
      onClick={event => {
        event.stopPropagation()
        toggleComplete(task.id)
      }}
      className={`relative grid size-4 shrink-0 place-items-center rounded-sm border border-current outline-current after:absolute after:-inset-1 hover:bg-white/25 pointer-coarse:after:-inset-3 ${task.completed ? 'bg-white/25' : ''}`}
    >
      {task.completed && <Check size={12} strokeWidth={3} />}
    </button>
  )
}
