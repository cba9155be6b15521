import type { Goal } from '../../goals'
import { changedFields } from '../../lib/changedFields'
import { stampAfter } from '../../lib/mergeStamp'
import type { UndoStep } from '../../lib/undoStep'
import { type IntentLists, replaced, succeeded } from '../handlers/handled'
import type { IntentPlanner } from '../receive/receiveEvent'

// How undo takes back what a request has made of a goal, and makes it again.

/** The goal as `copy` has it, wherever `other` differs; without a copy, the goal goes. */
function withGoal({ goals, deletedGoalIds }: IntentLists, id: string, copy?: Goal, other?: Goal): Partial<IntentLists> {
  const present = goals.find(goal => goal.id === id)
  const { [id]: deletedAt, ...deletions } = deletedGoalIds
  const updatedAt = stampAfter(new Date(stampAfter(new Date(), present?.updatedAt)), deletedAt)
  if (!copy) {
    return { goals: goals.filter(goal => goal !== present), deletedGoalIds: { ...deletions, [id]: updatedAt } }
  }
  if (!present) return { goals: [...goals, { ...copy, updatedAt }], deletedGoalIds: deletions }
  return { goals: replaced(goals, present, { ...present, ...changedFields(other ?? present, copy), updatedAt }) }
}

export function goalStep({ change }: IntentPlanner, id: string, before?: Goal, after?: Goal): UndoStep {
  const turn = (copy?: Goal, other?: Goal) => ({
    ok: change(lists => ({ lists: withGoal(lists, id, copy, other), result: succeeded() }))?.isStored === true,
  })
  return { undo: () => turn(before, after), redo: () => turn(after, before) }
}
