import { changedFields } from '../../lib/changedFields'
import { isValidCivilDate, toDateKey } from '../../lib/civilDate'
import { mergeText } from '../../lib/mergeText'
import { usualMinutes } from '../../lib/usualMinutes'
import {
  hasId,
  stripBucket,
  type Task,
  type TaskId,
  type TaskLists,
  type TaskPriority,
  toInboxRecord,
  toPlannedRecord,
} from '../../tasks'

// How the calm layout's forms and buttons change tasks: lists in, lists out. They are given the lists that the setters
// hold; those on the screen have private notes laid over them.

export type DayAndInbox = Pick<TaskLists, 'tasks' | 'unscheduledTasks'>

const allDay = { isAllDay: true, startTime: '00:00' }
const planAt = (startTime: string) => (startTime ? { isAllDay: false, startTime } : allDay)

/** `from` is a task that was deleted elsewhere while its form was open: what only its user can have given it stays. */
const newTask = (from: Partial<Task>, id: string, now: Date) => ({
  id,
  completed: from.completed ?? false,
  subtasks: from.subtasks ?? [],
  color: from.color ?? 'bg-green-500',
  ...(from.assignedUserSyncIds && { assignedUserSyncIds: from.assignedUserSyncIds }),
  createdAt: now.toISOString(),
})

/** A title typed into a day's list or, without a date, into the inbox. */
export function quickTask(title: string, date: string | null, id: string, now: Date): Task {
  return {
    ...newTask({}, id, now),
    title,
    notes: '',
    priority: 0,
    duration: usualMinutes,
    ...allDay,
    ...(date && { date }),
  }
}

/** An inbox task gets the whole day; a scheduled one keeps its time and its place in the list. */
export function withTaskOnToday({ tasks, unscheduledTasks }: DayAndInbox, id: TaskId, now: Date): DayAndInbox {
  const date = toDateKey(now)
  const waiting = unscheduledTasks.find(hasId(id))
  if (!waiting) return { tasks: tasks.map(task => (hasId(id)(task) ? { ...task, date } : task)), unscheduledTasks }
  return {
    tasks: [...tasks, toPlannedRecord(waiting, { ...allDay, date }, now)],
    unscheduledTasks: unscheduledTasks.filter(task => task !== waiting),
  }
}

// The task form

/** An empty text stands for none. */
export interface CalmTaskValues {
  title: string
  date: string
  deadline: string
  /** Empty for all day. */
  startTime: string
  duration: number
  priority: TaskPriority
  projectId: string
  notes: string
}

/** What the form begins with; for a task without a date it may propose a day. */
export const calmTaskValues = (task: Partial<Task> = {}): CalmTaskValues => ({
  title: task.title?.trim() ?? '',
  date: task.date ?? '',
  deadline: task.deadline ?? '',
  startTime: (!task.isAllDay && task.startTime) || '',
  duration: task.duration || usualMinutes,
  priority: task.priority ?? 0,
  projectId: task.projectId ?? '',
  notes: task.notes?.trim() ?? '',
})

export const hasValidDates = ({ date, deadline }: CalmTaskValues) =>
  [date, deadline].every(text => text === '' || isValidCivilDate(text))

const recordFields = ({ date, deadline, projectId, startTime, ...plain }: Partial<CalmTaskValues>) => ({
  ...plain,
  ...(date !== undefined && { date: date || undefined }),
  ...(deadline !== undefined && { deadline: deadline || undefined }),
  ...(projectId !== undefined && { projectId: projectId || undefined }),
  ...(startTime !== undefined && planAt(startTime)),
})

/** Writes only what the user has changed: what came to the record while the form was open stays. */
function editedTask(
  current: Task,
  wasScheduled: boolean,
  values: CalmTaskValues,
  changed: Partial<CalmTaskValues>,
  now: Date,
) {
  // Were it only missing, Todoist's would come back.
  const fields = { ...recordFields(changed), ...(changed.deadline === '' && { deadline: null }) }
  // The bucket list has neither: there, nobody would see them.
  const isWanted = Boolean(changed.deadline || changed.projectId)
  const edited = { ...(isWanted ? stripBucket(current) : current), ...fields }
  if (wasScheduled === Boolean(edited.date)) return edited
  const plan = planAt(values.startTime)
  return wasScheduled
    ? { ...toInboxRecord(current, now), ...fields, ...plan }
    : toPlannedRecord(edited, { ...plan, date: values.date }, now)
}

/**
 * `opened` is the record as it was when the form opened; it has no id when the task is new. One that has been deleted
 * meanwhile is saved as a new one. The same lists when there is nothing to save. `people`: whose it is from now on.
 */
export function withSavedTask(
  lists: DayAndInbox,
  opened: Partial<Task>,
  values: CalmTaskValues,
  newId: string,
  now: Date,
  people: Pick<Task, 'assignedUserSyncIds'> = {},
): DayAndInbox {
  const { tasks, unscheduledTasks } = lists
  const isOpened = hasId(opened.id)
  const scheduled = tasks.find(isOpened)
  const current = scheduled ?? unscheduledTasks.find(isOpened)
  const before = calmTaskValues(opened)
  const changed = changedFields(before, values)
  if (current && changed.notes !== undefined)
    changed.notes = mergeText(before.notes, changed.notes, calmTaskValues(current).notes)
  if (current && Object.keys(changed).length === 0) return lists
  const written: Task = current
    ? editedTask(current, Boolean(scheduled), values, changed, now)
    : { ...newTask(opened, newId, now), title: values.title, ...recordFields(values) }
  const saved: Task = { ...written, ...people }
  const otherTasks = tasks.filter(task => !isOpened(task))
  const otherUnscheduled = unscheduledTasks.filter(task => !isOpened(task))
  return saved.date
    ? { tasks: [...otherTasks, saved], unscheduledTasks: otherUnscheduled }
    : { tasks: otherTasks, unscheduledTasks: [...otherUnscheduled, saved] }
}
