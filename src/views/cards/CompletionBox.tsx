/*
 * Draws the check box of a card and toggles the task's completion in the app context. It keeps no
 * state of its own: the tick, the fill and the spoken label all follow task.completed, so they
 * change when the task does.
 */
import { Check } from 'lucide-react'
import { useAppContext } from '../../core'
import type { Task } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { CardIcon } from './CardIcon'

export function CompletionBox({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { toggleComplete } = useAppContext()
  return (
    <button
      type="button"
      aria-label={t(task.completed ? 'sched.markIncomplete' : 'sched.markComplete')}
      onClick={event => {
        // The box lies inside the card, whose own click handling would otherwise get this press as
        // well.
        event.stopPropagation()
        toggleComplete(task.id)
      }}
      // A mouse hits its padding, too: a positioned box on every card makes long lists slow to paint.
      className="group/box block -m-0.75 shrink-0 rounded-[0.5625rem] p-0.75 -outline-offset-1 outline-current pointer-coarse:relative pointer-coarse:after:absolute pointer-coarse:after:-inset-2"
    >
      <span
        className={`grid size-4 place-items-center rounded-sm border border-current group-hover/box:bg-white/25 ${task.completed ? 'bg-white/25' : ''}`}
      >
        {task.completed && <CardIcon Icon={Check} className="size-3" />}
      </span>
    </button>
  )
}
