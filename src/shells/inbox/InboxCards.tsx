import { memo } from 'react'
import type { Task } from '../../tasks'
import { useReach } from '../../ui/useReach'
import { InboxCard } from './InboxCard'

const Card = memo(InboxCard)

/**
 * Isolated, the list is not painted again when something beside it changes. The clip lets the browser pass over a whole
 * card when it looks for what lies under the pointer; what hangs out of a card does so while the focus is in it.
 */
export function InboxCards({ tasks }: { tasks: Task[] }) {
  const reach = useReach(tasks.length)
  return (
    <ul className="isolate space-y-2 *:not-focus-within:[clip-path:inset(-0.75rem)]">
      {tasks.slice(0, reach).map(task => (
        <Card key={task.id} task={task} />
      ))}
    </ul>
  )
}
