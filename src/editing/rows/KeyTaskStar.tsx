import { Star } from 'lucide-react'
import type { Task } from '../../tasks'
import { smallButton } from './smallButton'
import { useKeyTaskMark } from './useKeyTaskMark'

interface KeyTaskStarProps {
  task: Task
  size?: number
  /** In gold, where the ground isn't the task's own colour. */
  accent?: boolean
}

/** Marks a task as one of the key tasks of its day. */
export function KeyTaskStar({ task, size = 12, accent }: KeyTaskStarProps) {
  const mark = useKeyTaskMark(task)
  if (!mark) return null
  const { isMarked, canChange, label, toggle } = mark

  const star = <Star size={size} className={isMarked ? 'fill-current' : ''} />
  const color = accent && isMarked ? 'text-gold' : ''
  if (!canChange) {
    return (
      isMarked && (
        <span role="img" aria-label={label} className={color}>
          {star}
        </span>
      )
    )
  }
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      aria-pressed={isMarked}
      className={`${smallButton} ${isMarked ? color : 'not-hover:text-current/30'}`}
      onClick={event => {
        event.stopPropagation()
        toggle()
      }}
    >
      {star}
    </button>
  )
}
