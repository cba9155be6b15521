import { type Goal, type Project, projectColor } from '../../goals'
import { isMap } from '../../lib/isMap'
import type { Task } from '../../tasks'

interface TemplateMoment {
  now: Date
  newId(): string
}

/** The tasks that a project's session begins with, unless they have been made already, wherever they stand by now. */
export function newTemplateTasks(
  project: Project,
  date: string,
  { tasks, goals }: { tasks: Task[]; goals: Goal[] },
  { now, newId }: TemplateMoment,
): Task[] {
  if (tasks.some(task => task.projectId === project.id && task.hyperzelvoSessionDate === date)) return []
  const templates = (project.hyperzelvo?.templateTasks ?? []).filter(isMap)
  return templates.map(({ name, notes }) => ({
    id: `hz-${project.id}-${date}-${now.getTime()}-${newId()}`,
    title: String(name ?? ''),
    ...(notes ? { notes: String(notes) } : {}),
    color: projectColor(
      project,
      goals.find(({ id }) => id === project.goalId),
    ),
    ...(project.assignedUserSyncIds?.length ? { assignedUserSyncIds: project.assignedUserSyncIds } : {}),
    projectId: project.id,
    hyperzelvoSessionDate: date,
    completed: false,
    createdAt: now.toISOString(),
  }))
}
