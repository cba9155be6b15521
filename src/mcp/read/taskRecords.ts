import { isImportedEvent, type Subtask, type Task } from '../../tasks'

// How assistants see tasks and events.

/** Of a calendar feed or a file: it belongs to somebody else. */
export const isFeedEvent = (item: Task) => isImportedEvent(item) && !item.nativeEventId

function typeOf(item: Task) {
  if (item._native) return 'device_calendar_event'
  if (isFeedEvent(item)) return 'calendar_event'
  return item.recurringTemplateId ? 'recurring_task' : 'task'
}

export const subtaskRecord = ({ id, title, completed }: Subtask) => ({
  id: String(id),
  title,
  completed: Boolean(completed),
})

/** What is typed into a task, its project and its people, where it has them. */
const textsOf = ({ notes, subtasks }: Task) => ({
  ...(notes && { notes }),
  ...(subtasks?.length && { subtasks: subtasks.filter(subtask => subtask.id).map(subtaskRecord) }),
})
const linksOf = ({ projectId, assignedUserSyncIds }: Task) => ({
  ...(projectId && { project_id: projectId }),
  ...(assignedUserSyncIds?.[0] && { assignee_id: assignedUserSyncIds[0] }),
})

/** An item of a day. Of others' events only the time is told, unless the user shares them. */
export function blockRecord(item: Task, isSharingEvents = false) {
  const type = typeOf(item)
  const isEvent = type === 'device_calendar_event' || type === 'calendar_event'
  const isClosed = isEvent && !isSharingEvents
  const hasTexts = type === 'task' || (type === 'calendar_event' && !isClosed)
  return {
    id: item.id,
    type,
    title: isClosed ? '' : item.title,
    date: item.date ?? null,
    start_time: (!item.isAllDay && item.startTime) || null,
    duration_minutes: typeof item.duration === 'number' ? item.duration : null,
    all_day: Boolean(item.isAllDay),
    completed: Boolean(item.completed),
    ...linksOf(item),
    ...(hasTexts && textsOf(item)),
    ...(item.isTaskCalendar && { source: 'caldav_tasks' }),
    ...(isEvent && { read_only: true }),
  }
}

export const inboxRecord = (task: Task) => ({
  id: task.id,
  type: 'task',
  title: task.title,
  priority: typeof task.priority === 'number' ? task.priority : 0,
  completed: Boolean(task.completed),
  ...(task.deadline && { deadline: task.deadline }),
  ...(typeof task.duration === 'number' && { duration_minutes: task.duration }),
  ...linksOf(task),
  ...textsOf(task),
})
