/*
 * Creates and edits projects by the same steps as goals: check, build a new list, render the
 * answer from a view that holds it, and add an undo record. A new project takes its colour, and
 * unless told otherwise its assignees, from its goal. Completing one depends on the tasks in both
 * lists of the view.
 */
import { newProject, withoutArchivedGoals, withPatch } from '../../goals'
import { defaultTaskColor } from '../../lib/taskColors'
import { countedTasks, projectRecord } from '../read/plans'
import type { McpView } from '../view'
import { checkedAssignees, checkedOpenGoal, checkedProject, checkedStatus, checkedTitle } from './checks'
import { planLabels } from './goals'
import { fieldsBefore, patchOf, quoted, touchedText, type Write } from './written'

export const projectData = (view: McpView, id: string) => ({
  project: projectRecord(checkedProject(view, id), view, countedTasks(view)),
})

export const createProject: Write<'create_project'> = (view, { projectId, goalId, ...params }) => {
  const title = checkedTitle(params.title)
  // Comes before the goal is checked, so a repeated creation still succeeds if the goal has been
  // archived in the meantime.
  if (view.projects.some(({ id }) => id === projectId)) return { data: projectData(view, projectId) }
  const goal = goalId === undefined ? undefined : checkedOpenGoal(view, goalId)
  // Only a request without assignees inherits those of the goal. An empty list is kept by `??`,
  // and as its length is 0 the field is then left out: nobody is assigned.
  const assignedUserSyncIds = checkedAssignees(view, params.assigneeSyncIds) ?? goal?.assignedUserSyncIds

  const fields = {
    title,
    description: params.description?.trim() ?? '',
    color: goal?.color || defaultTaskColor,
    ...(goalId && { goalId }),
    ...(assignedUserSyncIds?.length && { assignedUserSyncIds }),
  }
  const project = newProject(fields, projectId, view.now)
  const projects = [...view.projects, project]
  return {
    data: projectData({ ...view, projects }, projectId),
    changes: { projects },
    undo: {
      summary: `Created project ${quoted(title)}`,
      op: { kind: 'remove_created_project', projectId, after: project },
    },
  }
}

/**
 * Clearing the goal detaches the project and leaves the project itself in place.
 */
const clearedFields = {
  description: { description: '' },
  goal: { goalId: undefined },
  assignees: { assignedUserSyncIds: undefined },
}

export const updateProject: Write<'update_project'> = (view, { projectId, set = {}, clear }) => {
  const project = checkedProject(view, projectId)
  const { title, description, goalId, status, assigneeSyncIds } = set
  // Archived tasks don't hold a project open; a task without `completed` does.
  const isOpen = (task: { projectId?: string; archived?: boolean; completed?: boolean }) =>
    task.projectId === projectId && !task.archived && !task.completed
  // Inbox tasks count as much as scheduled ones, so both lists are searched. A project without
  // tasks can be completed, since `some` finds nothing.
  const given = {
    title: title === undefined ? undefined : checkedTitle(title),
    description,
    goalId,
    status: checkedStatus('project', project, status, () => ![...view.tasks, ...view.unscheduledTasks].some(isOpen)),
  }
  // Tests only a goal that the request names. The stored one isn't looked at, so the title can be
  // edited whatever has become of that goal.
  if (goalId !== undefined) checkedOpenGoal(view, goalId)
  const assignedUserSyncIds = checkedAssignees(view, assigneeSyncIds)

  const patch = patchOf({ ...given, assignedUserSyncIds }, clear, clearedFields)
  if (Object.keys(patch).length === 0) return { data: projectData(view, projectId) }
  // Runs after the patch, so that it sees the new `goalId`, and over the whole list rather than
  // this project alone.
  const projects = withoutArchivedGoals(withPatch(view.projects, projectId, patch, view.now), view.goals, view.now)
  // `fieldsBefore` gets the project from before the patch; the patched one would have nothing to
  // go back to.
  return {
    data: projectData({ ...view, projects }, projectId),
    changes: { projects },
    undo: {
      summary: `Edited project ${quoted(given.title ?? project.title)} ${touchedText(patch, planLabels)}`,
      op: { kind: 'restore_project_fields', projectId, ...fieldsBefore(project, patch) },
    },
  }
}
