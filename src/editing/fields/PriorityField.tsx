import { useAppContext } from '../../core'
import type { TaskPriority } from '../../tasks'
import { useNewTask } from '../newTaskContext'
import { FieldButton, type FieldProps } from './FieldButton'

const barHeights = ['h-2', 'h-3.5', 'h-5']

/** Each press is one more, and after the highest none. */
export function PriorityField({ field }: FieldProps) {
  const { setNewTask } = useAppContext()
  const priority = useNewTask().priority ?? 0
  return (
    <FieldButton
      field={field}
      title={field.text}
      onClick={() => setNewTask(task => ({ ...task, priority: (((task.priority ?? 0) + 1) % 4) as TaskPriority }))}
    >
      <span className="flex items-end gap-1">
        {barHeights.map((height, index) => (
          <span key={height} className={`w-1.5 rounded-sm ${height} ${priority > index ? 'bg-accent' : 'bg-line'}`} />
        ))}
      </span>
    </FieldButton>
  )
}
