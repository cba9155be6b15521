import type { Goal } from '../../goals'
import type { QueuedIntent } from '../deliver/outbox'
import { newIntentEventId } from '../event/eventIds'
import { goalEntityType, ownAppId } from '../protocol'

/** Asks the sibling apps to track a goal, too. */
export const goalCreateIntent = ({ id, title, targetDate }: Goal, now: Date): QueuedIntent => ({
  event_id: newIntentEventId(now),
  action: 'create',
  emitted_by: ownAppId,
  payload: {
    title,
    ...(targetDate && { due: targetDate }),
    entity_type: goalEntityType,
    source_app: ownAppId,
    source_entity_id: id,
  },
})
