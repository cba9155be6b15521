import { isValidCivilDate } from '../lib/civilDate'
import { collapseSpaces, isTagName, stripTagWords, writtenTags } from '../lib/titleText'
import { findActiveEntity } from './projectOfTask'
import type { Task, TaskId } from './records'
import { parseRecurringId } from './recurrence'

// A new task that follows up on a finished one.

export const isImportedEvent = (item: Pick<Task, 'imported' | 'isTaskCalendar'>) =>
  item.imported === true && !item.isTaskCalendar

/** Events of the device's own calendars can be changed as well; those of feeds belong to somebody else. */
export const isEditable = ({ imported, nativeEventId }: Pick<Task, 'imported' | 'nativeEventId'>) =>
  !imported || Boolean(nativeEventId)

export const canFollowUp = (task: Task | null | undefined): task is Task =>
  Boolean(task?.id) && !isImportedEvent(task ?? {}) && !task?.nativeEventId

/** The date on which a task was done. */
export function completionDateOf(task: Task, fallbackDate: string): string {
  const stamped = task.completedAt?.slice(0, 10)
  return isValidCivilDate(stamped) ? stamped : (parseRecurringId(task.id)?.dateStr ?? fallbackDate)
}

/** A tag name as typed into the settings, or nothing when it can't be one. */
export function normalizeFollowUpTag(text: string): string {
  const name = text.trim().replace(/^#+/, '')
  return isTagName(name) ? name : ''
}

interface ProjectChoice {
  id: TaskId
  status?: string
}

export interface FollowUpOptions {
  projects?: ProjectChoice[]
  prefix?: string
  tag?: string
  note?: string
}

interface FollowUpDraft {
  title: string
  /** Covers the prefix, so that typing replaces it. */
  selection: [number, number]
  color?: string
  projectId?: TaskId
  openInInbox: true
  deadline: null
  priority: 0
  notes: string
  assignedUserSyncIds?: string[]
}

/** What the new-task form starts with. */
export function followUpTaskDraft(
  task: Pick<Task, 'title' | 'color' | 'projectId' | 'assignedUserSyncIds'>,
  { projects = [], prefix = '', tag = '', note = '' }: FollowUpOptions,
): FollowUpDraft {
  const words = [prefix.trim(), collapseSpaces(stripTagWords(task.title))].filter(Boolean)
  const tags = new Map<string, string>()
  for (const name of [...writtenTags(task.title), ...(tag ? [tag] : [])]) {
    if (!tags.has(name.toLowerCase())) tags.set(name.toLowerCase(), `#${name}`)
  }
  const project = task.projectId ? findActiveEntity(projects, task.projectId) : undefined
  return {
    title: [...words, ...tags.values()].join(' '),
    selection: [0, prefix.trim().length],
    ...(task.color && { color: task.color }),
    ...(project && { projectId: project.id }),
    openInInbox: true,
    deadline: null,
    priority: 0,
    notes: note,
    // Else everybody would see what follows a private task.
    ...(task.assignedUserSyncIds?.length && { assignedUserSyncIds: task.assignedUserSyncIds }),
  }
}
