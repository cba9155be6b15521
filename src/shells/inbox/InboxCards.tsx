import { memo } from 'react'
import type { Task } from '../../tasks'
import { ArrangedList } from '../../ui/ArrangedList'
import { useReach } from '../../ui/useReach'
import { InboxCard } from './InboxCard'
import './inboxCards.css'

const Card = memo(InboxCard)

/** So many cards are handed to the screen together when one of them changes. */
const cardsPerLayer = 16

export function InboxCards({ tasks }: { tasks: Task[] }) {
  const reach = useReach(tasks.length)
  return (
    <ArrangedList className="inbox-cards">
      {tasks.slice(0, reach).map((task, index) => (
        <li key={task.id} data-place={index} data-ends-layer={(index + 1) % cardsPerLayer === 0 || undefined}>
          <Card task={task} />
        </li>
      ))}
    </ArrangedList>
  )
}
