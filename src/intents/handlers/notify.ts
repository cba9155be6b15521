/*
 * Applies a sibling's news about a goal to the goal list. The payload is validated, the goal
 * looked up, and the change handed to moment.change, whose empty answer means the goal stays as it
 * is. Only changed lists are returned; a skipped event still counts as success, with a warning.
 */
import { parse } from 'valibot'
import type { Goal } from '../../goals'
import { stampAfter, toInstant } from '../../lib/mergeStamp'
import type { EventMoment } from '../event/eventMoment'
import { type NotifyPayload, NotifySchema } from '../event/schemas'
import { goalEntityType, ownAppId } from '../protocol'
import { sourcedGoalId } from './createGoal'
import { type Handled, type IntentLists, keptLater, replaced, succeeded } from './handled'

/**
 * 'deleted' also ends at the last return: its change only serves to ask moment.change whether the
 * event still counts.
 */
function changesOf({ event, due, title }: NotifyPayload): Partial<Goal> {
  if (event === 'completed') return { status: 'completed' }
  if (event === 'uncompleted') return { status: 'active' }
  if (event === 'rescheduled') return { targetDate: due?.slice(0, 10) }
  return { title }
}

/** A sibling tells what has become of a goal that both have. */
export function handleNotifyIntent(value: unknown, lists: IntentLists, moment: EventMoment): Handled {
  const payload = parse(NotifySchema, value)
  const { entity_type, source_app, source_entity_id } = payload
  if (entity_type && entity_type !== goalEntityType) {
    return { result: succeeded({ warning: 'entity_type not goal — skipped' }) }
  }
  const goal = lists.goals.find(
    other =>
      moment.isMeant(other) &&
      (source_app === ownAppId
        ? other.id === source_entity_id
        : other.source_app === source_app && other.source_entity_id === source_entity_id),
  )
  if (!goal) {
    const deletedAt = toInstant(lists.deletedGoalIds[sourcedGoalId(payload)])
    // A sibling's goal may still arrive unless a tombstone is as late as the event. The negated
    // comparison also holds for NaN, where a plain < would not.
    const isEarly = source_app !== ownAppId && !(deletedAt >= moment.at.getTime())
    return { result: succeeded({ warning: 'no matching goal', isEarly }) }
  }

  const changed = moment.change(goal, changesOf(payload), 'updatedAt')
  if (!changed) return keptLater(goal.id)
  const result = succeeded({ task_id: goal.id })
  if (payload.event === 'deleted') {
    const goals = lists.goals.filter(other => other !== goal)
    const deletedAt = stampAfter(moment.at, goal.updatedAt)
    return { lists: { goals, deletedGoalIds: { ...lists.deletedGoalIds, [goal.id]: deletedAt } }, result }
  }
  // replaced searches by identity, so goal has to be the very object found in lists.goals.
  return { lists: { goals: replaced(lists.goals, goal, changed) }, result }
}
