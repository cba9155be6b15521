import { Star } from 'lucide-react'
import { useAppContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import type { Task } from '../../tasks'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { starText } from './dayTexts'
import { isKeyTask } from './rowFacts'
import { smallButton } from './smallButton'

interface KeyTaskStarProps {
  task: Task
  size?: number
  /** In gold, where the ground isn't the task's own colour. */
  accent?: boolean
}

/** Marks a task as one of the key tasks of its day. */
export function KeyTaskStar({ task, size = 12, accent }: KeyTaskStarProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { setTasks, pushUndo, today } = useAppContext()
  const isStarred = isKeyTask(task)
  if (!task.date || task.isRecurring) return null

  const star = <Star size={size} className={isStarred ? 'fill-current' : ''} />
  const color = accent && isStarred ? 'text-gold' : ''
  if (task.completed) {
    return (
      isStarred && (
        <span role="img" aria-label={starText(task.date, dayAtNoon(today), t, language)} className={color}>
          {star}
        </span>
      )
    )
  }
  const label = isStarred ? t('task.unstarKeyTask') : starText(task.date, dayAtNoon(today), t, language)
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      aria-pressed={isStarred}
      className={`${smallButton} ${isStarred ? color : 'not-hover:text-current/30'}`}
      onClick={event => {
        event.stopPropagation()
        pushUndo(() =>
          setTasks(tasks =>
            tasks.map(other =>
              other.id === task.id ? { ...other, starredDate: isKeyTask(other) ? null : other.date } : other,
            ),
          ),
        )
      }}
    >
      {star}
    </button>
  )
}
