import { memo, startTransition, useEffect, useState } from 'react'
import type { Task } from '../../tasks'
import { InboxCard } from './InboxCard'

/** More than a screen holds. */
const firstCards = 16
const cardsAtOnce = 24

const Card = memo(InboxCard)

/**
 * The first cards come at once and the others between the next frames, so that find-in-page, Tab and screen readers get
 * them all. Of these others the browser lays out only what is in sight.
 */
export function InboxCards({ tasks }: { tasks: Task[] }) {
  const [reach, setReach] = useState(firstCards)
  const hasMore = tasks.length > reach
  useEffect(() => {
    // Once whole it stays so: a card that is written on must not be pushed out by a new one.
    if (!hasMore) return setReach(Number.POSITIVE_INFINITY)
    const timer = setTimeout(() => startTransition(() => setReach(reach + cardsAtOnce)), 30)
    return () => clearTimeout(timer)
  }, [hasMore, reach])
  return (
    <ul className="grid grid-cols-1 gap-2 *:[contain-intrinsic-height:auto_4.5rem] *:nth-[n+17]:not-focus-within:[content-visibility:auto]">
      {tasks.slice(0, reach).map(task => (
        <Card key={task.id} task={task} />
      ))}
    </ul>
  )
}
