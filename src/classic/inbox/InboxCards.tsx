import { memo } from 'react'
import { cardKey, type Task } from '../../tasks'
import { ArrangedList } from '../../ui/ArrangedList'
import { useReach } from '../../ui/useReach'
import { InboxCard } from './InboxCard'
import './inboxCards.css'

/** About so many cards are handed to the screen together when one of them changes. */
const cardsPerLayer = 16

/** By its id, not by its place: a card that moves leaves the other layers as they are. */
const endsLayer = ({ id }: Task) =>
  [...String(id)].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % cardsPerLayer === 0

const Row = memo(function Row({ task }: { task: Task }) {
  return (
    <li data-key={task.id} data-ends-layer={endsLayer(task) || undefined}>
      <InboxCard task={task} />
    </li>
  )
})

export function InboxCards({ tasks }: { tasks: Task[] }) {
  const reach = useReach(tasks.length)
  return (
    <ArrangedList className="inbox-cards">
      {tasks.slice(0, reach).map(task => (
        <Row key={cardKey(task)} task={task} />
      ))}
    </ArrangedList>
  )
}
