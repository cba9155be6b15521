import { indexBy, listFilter, listIndex } from '../lib/longLists'
import { oncePerRecord } from '../lib/oncePerRecord'
import { isFeedItem } from './feedSettings'
import { presentId } from './newIds'
import type { Task, TaskId, VisibilityTest } from './records'

// The ways into a list of tasks that don't walk through all its years.

export const indexByDate = listIndex((task: Task) => task.date)
export const indexByProject = listIndex((task: Task) => task.projectId)
export const indexByDeadline = listIndex((task: Task) => task.deadline)
const indexById = listIndex((task: Task) => String(task.id))

/** The id may be a former one. */
export function taskWithId(id: TaskId, tasks: Task[]): Task | undefined {
  const byId = indexById(tasks)
  return byId.get(String(id))[0] ?? byId.get(String(presentId(id)))[0]
}

const shownByProject = oncePerRecord((tasks: Task[]) =>
  oncePerRecord((isVisibleForUser: VisibilityTest) =>
    indexBy(
      tasks.filter(task => task.projectId && !task.archived && isVisibleForUser(task)),
      task => task.projectId,
    ),
  ),
)

/** What the user sees of a project, but for its archive. Whoever shows many projects asks for each: the list is read once. */
export const shownTasksOf = (projectId: TaskId, tasks: Task[], isVisibleForUser: VisibilityTest): readonly Task[] =>
  shownByProject(tasks)(isVisibleForUser).get(String(projectId)) ?? []

export const tasksOn = (date: string, tasks: Task[]) => indexByDate(tasks).get(date)

export const uncompleted = listFilter((task: Task) => !task.completed)

/** Events of feeds and of the device's calendars stand among the tasks, but are neither stored nor taken back. */
const isOnlyShown = (task: Task) => task._native || isFeedItem(task)
export const shownEventsOf = listFilter(isOnlyShown)
export const withoutShownEvents = listFilter((task: Task) => !isOnlyShown(task))
