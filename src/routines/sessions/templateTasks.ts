import { type Goal, type Project, projectColor } from '../../goals'
import { isMap } from '../../lib/isMap'
import { madeAt } from '../../lib/mergeStamp'
import type { Task } from '../../tasks'

interface TemplateMoment {
  now: Date
  /** The id that every device gives to a task of this source. */
  idOf(source: string): string
}

/** The tasks that a project's session begins with, unless they have been made already, wherever they stand by now. */
export function newTemplateTasks(
  project: Project,
  date: string,
  { tasks, goals }: { tasks: Task[]; goals: Goal[] },
  { now, idOf }: TemplateMoment,
): Task[] {
  if (tasks.some(task => task.projectId === project.id && task.hyperzelvoSessionDate === date)) return []
  const templates = (project.hyperzelvo?.templateTasks ?? []).filter(isMap)
  return templates.map(({ id, name, notes }, index) => ({
    id: idOf(`hz-${project.id}-${date}-${id}-${templates.slice(0, index).filter(other => other.id === id).length}`),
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
    ...madeAt(now),
  }))
}
