/*
 * Shows the priority of the new task as a row of bars and raises it with each press.
 */
import { useAppContext } from '../../core'
import { nextPriority, priorities } from '../../tasks'
import { useNewTask } from '../newTaskContext'
import { FieldButton, type FieldProps } from './FieldButton'

/** Each press is one more, and after the highest none. */
export function PriorityField({ field }: FieldProps) {
  const { setNewTask } = useAppContext()
  // An unset priority counts as 0, here and in the press.
  const priority = useNewTask().priority ?? 0
  // Bars up to the present priority are filled. Each is 0.375rem taller than the one before: value
  // 1 gives 0.5rem, value 2 gives 0.875rem.
  return (
    <FieldButton
      field={field}
      title={field.text}
      onClick={() => setNewTask(task => ({ ...task, priority: nextPriority(task.priority ?? 0) }))}
    >
      <span className="flex items-end gap-1">
        {priorities.slice(1).map(({ value }) => (
          <span
            key={value}
            className={`w-1.5 rounded-sm ${value <= priority ? 'bg-accent' : 'bg-line'}`}
            style={{ height: `${0.375 * value + 0.125}rem` }}
          />
        ))}
      </span>
    </FieldButton>
  )
}
