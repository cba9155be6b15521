import { type Goal, type Project, projectColor } from '../goals'
import { stampAfter } from '../lib/mergeStamp'
import type { Task, TaskId, VisibilityTest } from '../tasks'

// Tasks that somebody has jotted down, and then finds to belong to a project.

/** A task whose project is gone or archived belongs to none. */
export const inboxCandidatesForProject = (inbox: Task[], projects: Project[], isVisible: VisibilityTest): Task[] =>
  inbox.filter(
    task =>
      !task.completed &&
      !task.archived &&
      !task.bucketId &&
      isVisible(task) &&
      !projects.some(({ id, status }) => id === task.projectId && status !== 'archived'),
  )

/** Puts the chosen ones that are still candidates into the project, which lends them its colour and its people. */
export function assignInboxTasksToProject(
  inbox: Task[],
  chosen: ReadonlySet<TaskId>,
  { project, goal, projects, now }: { project: Project; goal: Goal | null; projects: Project[]; now: Date },
): Task[] {
  const moving = new Set(inboxCandidatesForProject(inbox, projects, () => true).filter(task => chosen.has(task.id)))
  return inbox.map(task => {
    if (!moving.has(task)) return task
    const { projectOrder, ...rest } = task
    return {
      ...rest,
      projectId: project.id,
      color: projectColor(project, goal ?? undefined),
      ...(project.assignedUserSyncIds?.length && { assignedUserSyncIds: project.assignedUserSyncIds }),
      lastModified: stampAfter(now, task.lastModified),
    }
  })
}
