import { useEffect } from 'react'
import type { SharedSetter } from '../../core'
import { isTrayWindow } from '../../platform/trayWindow'
import { isMainInboxTask, type Task } from '../../tasks'

const dayMs = 86_400_000

/** Archives what was done longer ago than so many days. Without any, the same list comes back. */
export function withOldTasksArchived(unscheduledTasks: Task[], days: number, now: Date): Task[] {
  const isOld = (task: Task) =>
    isMainInboxTask(task) &&
    task.completed === true &&
    !task.archived &&
    Date.parse(task.completedAt ?? '') < now.getTime() - days * dayMs
  if (days <= 0 || !unscheduledTasks.some(isOld)) return unscheduledTasks
  return unscheduledTasks.map(task => (isOld(task) ? { ...task, archived: true } : task))
}

interface ArchiveInput {
  dataLoaded: boolean
  inboxAutoArchiveDays: number
  setUnscheduledTasks: SharedSetter<Task[]>
}

/** Tidies the inbox at the start, and when the user changes how long done tasks stay. */
export function useInboxAutoArchive({ dataLoaded, inboxAutoArchiveDays, setUnscheduledTasks }: ArchiveInput): void {
  useEffect(() => {
    if (!dataLoaded || isTrayWindow()) return
    setUnscheduledTasks(tasks => withOldTasksArchived(tasks, inboxAutoArchiveDays, new Date()))
  }, [dataLoaded, inboxAutoArchiveDays, setUnscheduledTasks])
}
