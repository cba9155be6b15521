import { useEffect, useEffectEvent } from 'react'
import { fromEvent, type SharedSetter } from '../../core'
import type { Project } from '../../goals'
import { stampAfter } from '../../lib/mergeStamp'
import { isTrayWindow } from '../../platform/trayWindow'
import { isMainInboxTask, type Task, type VisibilityTest } from '../../tasks'

const dayMs = 86_400_000

/** Not what was only opened again, and is done anew: nobody has touched it since. */
const isBroughtBack = ({ archived, completedAt, lastModified }: Task) =>
  archived === false && !(Date.parse(lastModified ?? '') < Date.parse(completedAt ?? '') + dayMs)

/**
 * Archives what was done longer ago than so many days; without any, the same list comes back. What counts in the progress
 * of a project stays, and so does what the user has brought back. Every device does so by itself,
 * maybe before it hears of an edit elsewhere: that has to stay the later one.
 */
export function withOldTasksArchived(
  unscheduledTasks: Task[],
  days: number,
  now: Date,
  projects: Project[],
  isVisibleForUser: VisibilityTest = () => true,
): Task[] {
  const countsInProject = ({ projectId }: Task) =>
    projectId && projects.some(({ id, status }) => id === projectId && status !== 'archived')
  const isOld = (task: Task) =>
    isMainInboxTask(task) &&
    task.completed === true &&
    isVisibleForUser(task) &&
    !task.archived &&
    !isBroughtBack(task) &&
    Date.parse(task.completedAt ?? '') < now.getTime() - days * dayMs &&
    !countsInProject(task)
  if (days <= 0 || !unscheduledTasks.some(isOld)) return unscheduledTasks
  return unscheduledTasks.map(task =>
    isOld(task)
      ? { ...task, archived: true, lastModified: stampAfter(new Date(task.completedAt ?? 0), task.lastModified) }
      : task,
  )
}

interface ArchiveInput {
  dataLoaded: boolean
  inboxAutoArchiveDays: number
  projects: Project[]
  isVisibleForUser: VisibilityTest
  /** Others share the planner, and it is still to be said who uses this device. */
  isMeUnknown: boolean
  setUnscheduledTasks: SharedSetter<Task[]>
}

/** Tidies the inbox at the start, and when the user changes how long done tasks stay. */
export function useInboxAutoArchive({
  dataLoaded,
  inboxAutoArchiveDays,
  setUnscheduledTasks,
  projects,
  isVisibleForUser,
  isMeUnknown,
}: ArchiveInput): void {
  const archive = useEffectEvent((days: number) =>
    setUnscheduledTasks(tasks => {
      const archived = withOldTasksArchived(tasks, days, new Date(), projects, isVisibleForUser)
      return archived === tasks ? tasks : fromEvent(archived)
    }),
  )
  useEffect(() => {
    if (!dataLoaded || isMeUnknown || isTrayWindow()) return
    archive(inboxAutoArchiveDays)
  }, [dataLoaded, isMeUnknown, inboxAutoArchiveDays])
}
