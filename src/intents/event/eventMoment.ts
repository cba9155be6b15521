import { withEventFields } from '../../lib/eventFields'
import { recordStamp, stampAfter } from '../../lib/mergeStamp'
import type { VisibilityTest } from '../../tasks'
import { eventIdTime, newIntentEventId } from './eventIds'

// Every device handles every event, each in its own time. An event counts from the moment in its id, so all of them come
// to the same, and what was changed since stays.

export interface ReceivedEvent {
  /** Null for what this device itself is asked, by a link or another app: that happens now, and is an edit like others. */
  eventId: string | null
  seal?: string
  now: Date
  /** The record that it came before, and the only one on which it may act now. */
  only?: string
  /** For an own request, where several share the planner: on what its user doesn't see, it must not act. */
  isVisibleForUser?: VisibilityTest
}

export interface EventMoment {
  id: string
  /** By which other devices may know the event. None for an own request. */
  names: string[]
  isMeant(record: { id: string | number; assignedUserSyncIds?: string[] }): boolean
  /** Never later than now. */
  at: Date
  now: Date
  /** The record with what the event sets; null when all of that was changed since. */
  change<R extends { lastModified?: string } | { updatedAt?: string }>(
    record: R,
    fields: Partial<R>,
    stampField: 'lastModified' | 'updatedAt',
  ): R | null
}

export function eventMoment({ eventId, seal, now, only, isVisibleForUser }: ReceivedEvent): EventMoment {
  const id = eventId ?? newIntentEventId(now)
  const time = eventId === null ? Number.NaN : eventIdTime(eventId)
  const at = time < now.getTime() ? new Date(time) : now
  return {
    id,
    names: [eventId, seal].filter(name => name != null),
    isMeant: record => (only === undefined || String(record.id) === only) && isVisibleForUser?.(record) !== false,
    at,
    now,
    change(record, fields, stampField) {
      const earlier = recordStamp(record)
      if (eventId === null) return { ...record, ...fields, [stampField]: stampAfter(now, earlier) }
      const changed = withEventFields(record, fields, at.toISOString() + id.slice(16))
      // Just after its last edit: what another device has changed before the event, but not sent yet, must not be lost.
      return changed === record ? null : { ...changed, [stampField]: stampAfter(earlier ? new Date(0) : at, earlier) }
    },
  }
}
