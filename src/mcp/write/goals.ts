/*
 * Creates and edits goals. Each write checks its input against the view, builds a new list of
 * goals and returns that list with the answer and an undo record. The view itself stays as it was,
 * so the answer is rendered from a copy that holds the new list. The labels are shared with the
 * writes for projects.
 */
import { newGoal, withPatch } from '../../goals'
import { defaultTaskColor } from '../../lib/taskColors'
import { countedTasks, goalRecord } from '../read/plans'
import { refuse } from '../refusal'
import type { McpView } from '../view'
import { checkedArea, checkedAssignees, checkedGoal, checkedStatus, checkedTitle } from './checks'
import { fieldsBefore, patchOf, quoted, touchedText, type Write } from './written'

export const planLabels = {
  assignedUserSyncIds: 'assignees',
  areaId: 'area',
  goalId: 'goal',
  startDate: 'start_date',
  targetDate: 'target_date',
}

/**
 * Refuses if the view lacks the goal, so after a creation it must be given the view with the new
 * list.
 */
export const goalData = (view: McpView, id: string) => ({
  goal: goalRecord(checkedGoal(view, id), view, countedTasks(view)),
})

function refuseEndBeforeStart({ startDate, targetDate }: { startDate?: string; targetDate?: string }, verb: string) {
  // Compares as text, which follows the calendar only for dates of fixed width with the year
  // first. Equal dates pass, and so does a goal with just one of the two.
  if (startDate && targetDate && startDate > targetDate) {
    refuse('validation', `start_date ${startDate} ${verb} after target_date ${targetDate}`)
  }
}

export const createGoal: Write<'create_goal'> = (view, { goalId, startDate, targetDate, areaId, ...params }) => {
  const title = checkedTitle(params.title)
  // A repeated creation answers with the goal as it now stands and adds no second one. The title
  // has been checked by then, so a repeat with an empty title is still refused.
  if (view.goals.some(({ id }) => id === goalId)) return { data: goalData(view, goalId) }
  const area = areaId === undefined ? undefined : checkedArea(view, areaId)
  const assignedUserSyncIds = checkedAssignees(view, params.assigneeSyncIds)
  refuseEndBeforeStart({ startDate, targetDate }, 'is')

  // Optional fields that are empty are left out altogether, an empty list of assignees included.
  // The colour is taken from the area, and falls back to the default if that has none.
  const fields = {
    title,
    description: params.description?.trim() ?? '',
    color: area?.color || defaultTaskColor,
    ...(areaId && { areaId }),
    ...(startDate && { startDate }),
    ...(targetDate && { targetDate }),
    ...(assignedUserSyncIds?.length && { assignedUserSyncIds }),
  }
  const goal = newGoal(fields, goalId, view.now)
  const goals = [...view.goals, goal]
  return {
    data: goalData({ ...view, goals }, goalId),
    changes: { goals },
    undo: { summary: `Created goal ${quoted(title)}`, op: { kind: 'remove_created_goal', goalId, after: goal } },
  }
}

/**
 * What each name in `clear` stands for in the stored goal: the description becomes empty text, the
 * others undefined.
 */
const clearedFields = {
  description: { description: '' },
  start_date: { startDate: undefined },
  target_date: { targetDate: undefined },
  area: { areaId: undefined },
  assignees: { assignedUserSyncIds: undefined },
}

export const updateGoal: Write<'update_goal'> = (view, { goalId, set = {}, clear }) => {
  const goal = checkedGoal(view, goalId)
  const { title, description, startDate, targetDate, areaId, status, assigneeSyncIds } = set
  // Archived projects don't hold a goal open. A goal without projects can be completed, since
  // `every` is true of an empty list.
  const ofGoal = view.projects.filter(project => project.goalId === goalId && project.status !== 'archived')
  const given = {
    title: title === undefined ? undefined : checkedTitle(title),
    description,
    startDate,
    targetDate,
    areaId,
    status: checkedStatus('goal', goal, status, () => ofGoal.every(project => project.status === 'completed')),
  }
  // Called for its refusal alone: unlike at creation, the area's colour is not taken over.
  if (areaId !== undefined) checkedArea(view, areaId)
  const assignedUserSyncIds = checkedAssignees(view, assigneeSyncIds)

  const patch = patchOf({ ...given, assignedUserSyncIds }, clear, clearedFields)
  // Tests the goal as it would become, so one new date is measured against the stored other. With
  // a stored start of 2025-05-10, a target of 2025-05-01 is refused even though the request names
  // no start.
  refuseEndBeforeStart({ ...goal, ...patch }, 'would be')
  if (Object.keys(patch).length === 0) return { data: goalData(view, goalId) }
  const goals = withPatch(view.goals, goalId, patch, view.now)
  return {
    data: goalData({ ...view, goals }, goalId),
    changes: { goals },
    undo: {
      summary: `Edited goal ${quoted(given.title ?? goal.title)} ${touchedText(patch, planLabels)}`,
      op: { kind: 'restore_goal_fields', goalId, ...fieldsBefore(goal, patch) },
    },
  }
}
