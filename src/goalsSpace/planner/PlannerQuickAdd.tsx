/*
 * Takes a line of text, turns it into a step of the project and offers for a while to send that
 * step to the bottom. Adding appends the task to the unscheduled ones, remembers it for the
 * notice, empties the field and then tells the parent. Both changes to the tasks go through
 * pushUndo.
 */
import { Plus } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useAppContext, useUnsentText } from '../../core'
import type { Goal, Project } from '../../goals'
import { reorderProjectTasks, sendProjectTaskToBottom, type Task, type TaskId } from '../../tasks'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { newStep } from '../cards/ProjectQuickAdd'

interface PlannerQuickAddProps {
  project: Project
  goal: Goal | null
  inbox: Task[]
  hex: string
  onAdded(): void
}

const noticeMs = 15_000

/**
 * A new step goes above the others, and from there to the bottom if that was meant. A line that was not added is there
 * when the planner opens again.
 */
export function PlannerQuickAdd({ project, goal, inbox, hex, onAdded }: PlannerQuickAddProps) {
  const { t } = useTranslation()
  const { setUnscheduledTasks, pushUndo } = useAppContext()
  // Keyed by project, so each project keeps its own unfinished line.
  const [title, setTitle] = useUnsentText(`planner:${project.id}`)
  // The step the notice speaks of, null when there is no notice.
  const [added, setAdded] = useState<{ id: TaskId; title: string } | null>(null)
  useEffect(() => {
    if (!added) return
    // Another step added meanwhile clears this timer and starts a new one: with additions at 0 and
    // 10 seconds, the notice goes at 25.
    const timer = setTimeout(() => setAdded(null), noticeMs)
    return () => clearTimeout(timer)
  }, [added])

  function add() {
    const text = title.trim()
    // A line of blanks adds nothing and stays in the field; Enter gets here even though the button
    // is disabled.
    if (!text) return
    // Built once, outside the updater, so the notice holds the id of the very task that was added.
    const task = newStep(text, project, goal, inbox, new Date())
    pushUndo(() => setUnscheduledTasks(tasks => [...tasks, task]))
    setAdded(task)
    setTitle('')
    onAdded()
  }
  function sendToBottom(id: TaskId) {
    // Works on the inbox of the current render, which by the time of the press can include the new
    // step. Without an order nothing is changed, but the notice still goes.
    const order = sendProjectTaskToBottom(inbox, id)
    if (order) pushUndo(() => setUnscheduledTasks(tasks => reorderProjectTasks(tasks, order, new Date())))
    setAdded(null)
  }
  return (
    <div>
      <form
        onSubmit={event => {
          event.preventDefault()
          add()
        }}
        className="flex gap-2"
      >
        <input
          aria-label={t('duzaruz.addTaskPlaceholder')}
          placeholder={t('duzaruz.addTaskPlaceholder')}
          value={title}
          onChange={event => setTitle(event.target.value)}
          className="min-h-touch w-full min-w-0 field-frame px-3"
        />
        <button
          type="submit"
          aria-label={t('duzaruz.addTaskToProject')}
          title={t('duzaruz.addTaskToProject')}
          disabled={!title.trim()}
          style={{ backgroundColor: hex }}
          className="grid size-touch shrink-0 place-items-center rounded-md text-white disabled:opacity-40"
        >
          <Plus size={20} />
        </button>
      </form>
      <div role="status">
        {added && (
          <p className="flex flex-wrap items-center gap-x-2 pt-1 text-sm text-soft">
            <span className="wrap-anywhere">{t('duzaruz.addedToTop', { title: added.title })}</span>
            <Button look="text" className="px-2 text-sm" onClick={() => sendToBottom(added.id)}>
              {t('duzaruz.sendToBottom')}
            </Button>
          </p>
        )}
      </div>
    </div>
  )
}
