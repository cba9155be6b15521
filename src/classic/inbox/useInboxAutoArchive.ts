import { useEffect, useEffectEvent } from 'react'
import type { SharedSetter } from '../../core'
import type { Project } from '../../goals'
import { isTrayWindow } from '../../platform/trayWindow'
import { isMainInboxTask, type Task } from '../../tasks'

const dayMs = 86_400_000

/**
 * Archives what was done longer ago than so many days; without any, the same list comes back. What counts in the progress
 * of a project stays, and so does what the user has brought back: its `archived` is false.
 */
export function withOldTasksArchived(unscheduledTasks: Task[], days: number, now: Date, projects: Project[]): Task[] {
  const countsInProject = ({ projectId }: Task) =>
    projectId && projects.some(({ id, status }) => id === projectId && status !== 'archived')
  const isOld = (task: Task) =>
    isMainInboxTask(task) &&
    task.completed === true &&
    task.archived === undefined &&
    Date.parse(task.completedAt ?? '') < now.getTime() - days * dayMs &&
    !countsInProject(task)
  if (days <= 0 || !unscheduledTasks.some(isOld)) return unscheduledTasks
  return unscheduledTasks.map(task => (isOld(task) ? { ...task, archived: true } : task))
}

interface ArchiveInput {
  dataLoaded: boolean
  inboxAutoArchiveDays: number
  projects: Project[]
  setUnscheduledTasks: SharedSetter<Task[]>
}

/** Tidies the inbox at the start, and when the user changes how long done tasks stay. */
export function useInboxAutoArchive({
  dataLoaded,
  inboxAutoArchiveDays,
  setUnscheduledTasks,
  projects,
}: ArchiveInput): void {
  const archive = useEffectEvent((days: number) =>
    setUnscheduledTasks(tasks => withOldTasksArchived(tasks, days, new Date(), projects)),
  )
  useEffect(() => {
    if (!dataLoaded || isTrayWindow()) return
    archive(inboxAutoArchiveDays)
  }, [dataLoaded, inboxAutoArchiveDays])
}
