/*
 * Adds a goal for a create event unless it is there already or was deleted at or after the moment
 * of the event. A sourced goal is looked up by its source first, then by the id made from it; one
 * without a source gets its id from the event, so the same event cannot add it twice.
 */
import { newGoal } from '../../goals'
import { toInstant } from '../../lib/mergeStamp'
import { uuidFromText } from '../event/eventIds'
import type { EventMoment } from '../event/eventMoment'
import type { CreatePayload } from '../event/schemas'
import { type Handled, type IntentLists, keptLater, succeeded } from './handled'

/** Every device gives the same id to a sibling's goal. */
export const sourcedGoalId = ({
  source_app,
  source_entity_id,
}: Pick<CreatePayload, 'source_app' | 'source_entity_id'>) => uuidFromText(`${source_app}|${source_entity_id}`)

export function createGoal(payload: CreatePayload, lists: IntentLists, moment: EventMoment): Handled {
  const { title, due, source_app, source_entity_id } = payload
  const isSourced = Boolean(source_app && source_entity_id)
  const known = lists.goals.find(
    goal => isSourced && goal.source_app === source_app && goal.source_entity_id === source_entity_id,
  )
  if (known) return { result: succeeded({ task_id: known.id, warning: 'Goal already exists' }) }

  const id = isSourced ? sourcedGoalId(payload) : uuidFromText(moment.id)
  if (lists.goals.some(goal => goal.id === id)) {
    return { result: succeeded({ task_id: id, warning: 'Goal already exists' }) }
  }
  // Takes the goal's own deletion out and keeps the others. A goal deleted at 13:00 stays away for
  // an event of 12:00 and returns with one of 14:00, which also drops the deletion.
  const { [id]: deletedAt, ...deletedGoalIds } = lists.deletedGoalIds
  if (toInstant(deletedAt) >= moment.at.getTime()) return keptLater(id)
  const fields = {
    title,
    ...(due && { targetDate: due.slice(0, 10) }),
    ...(source_app && { source_app }),
    ...(source_entity_id && { source_entity_id }),
  }
  return {
    lists: {
      goals: [...lists.goals, newGoal(fields, id, moment.at)],
      ...(deletedAt && { deletedGoalIds }),
    },
    result: succeeded({ task_id: id }),
  }
}
