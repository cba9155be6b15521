import type { Project } from '../goals'
import { addDays, minuteOfDay, toDateKey } from '../lib/civilDate'
import { oncePerRecord } from '../lib/oncePerRecord'
import { endOnDay } from './overnight'
import type { RecurringTask, RecycleBinEntry, Task, TaskId, TaskLists, VisibilityTest } from './records'
import { isOn, occurrenceForLink, parseRecurringId, recurringOccurrence } from './recurrence'
import { indexByDeadline, taskWithId, uncompleted } from './taskIndex'
import { isMainInboxTask } from './taskTransforms'

// Overdue items

export type OverdueItem = Task & { _overdueType: 'scheduled' | 'deadline' }

interface OverdueInput {
  now: Date
  tasks: Task[]
  /** Occurrences, today's among them, and those of the days before that have lasted past midnight. */
  expandedRecurringTasks: Task[]
  recurringTasks: RecurringTask[]
  unscheduledTasks: Task[]
  isVisibleForUser: VisibilityTest
}

// The same item as long as its task is the same, so that its row is not drawn again.
const asScheduled = oncePerRecord((item: Task): OverdueItem => ({ ...item, _overdueType: 'scheduled' }))
const asDeadline = oncePerRecord((task: Task): OverdueItem => ({ ...task, _overdueType: 'deadline' }))

/** Everything that should have been done by now: tasks, occurrences, missed all-day occurrences, deadlines. */
export function collectOverdueItems({
  now,
  tasks,
  expandedRecurringTasks,
  recurringTasks,
  unscheduledTasks,
  isVisibleForUser,
}: OverdueInput): OverdueItem[] {
  const today = toDateKey(now)
  const isOpen = (item: Task) => !item.completed && !item.isExample && isVisibleForUser(item)
  const hasEnded = (item: Task) =>
    Boolean(item.date) && (item.isAllDay ? (item.date ?? '') < today : endOnDay(item, today) <= minuteOfDay(now))
  const scheduled = [
    ...uncompleted(tasks).filter(task => !task.imported && hasEnded(task)),
    ...expandedRecurringTasks.filter(occurrence => !occurrence.isAllDay && hasEnded(occurrence)),
    ...missedAllDayOccurrences(recurringTasks, today),
  ]
  const deadlines = unscheduledTasks.filter(
    task => isMainInboxTask(task) && Boolean(task.deadline) && (task.deadline ?? '') < today,
  )
  return [...scheduled.filter(isOpen).map(asScheduled), ...deadlines.filter(isOpen).map(asDeadline)]
}

/** The open all-day occurrences of the last seven days, yesterday's first. */
function missedAllDayOccurrences(templates: RecurringTask[], today: string): Task[] {
  const allDay = templates.filter(template => template.isAllDay)
  return [1, 2, 3, 4, 5, 6, 7].flatMap(daysAgo => {
    const date = addDays(today, -daysAgo)
    return allDay
      .filter(template => !template.exceptions?.[date]?.completed && isOn(template, date))
      .map(template => ({ ...recurringOccurrence(template, date), startTime: null, isAllDay: true }))
  })
}

/** The inbox tasks due on a date; open ones of past dates are overdue instead. */
export const deadlineTasksForDate = (
  date: string,
  unscheduledTasks: Task[],
  isVisibleForUser: VisibilityTest,
  today: string,
) =>
  indexByDeadline(unscheduledTasks)
    .get(date)
    .filter(task => isMainInboxTask(task) && isVisibleForUser(task) && (date >= today || Boolean(task.completed)))

/** What waits in the inbox. Examples don't count. */
export const openInboxTasks = (unscheduledTasks: Task[], isVisibleForUser: VisibilityTest) =>
  unscheduledTasks.filter(task => isMainInboxTask(task) && !task.completed && !task.isExample && isVisibleForUser(task))

/** Tells which tasks wait in a project. Those of one that is gone or archived are the inbox's own again. */
export function inProjectTest(projects: Pick<Project, 'id' | 'status'>[]): (task: Task) => boolean {
  const ids = new Set<unknown>(projects.filter(({ status }) => status !== 'archived').map(({ id }) => id))
  return ({ projectId }) => ids.has(projectId)
}

// Finding a task by its id

export interface LocatedTask {
  task: Task | RecycleBinEntry
  where: 'calendar' | 'inbox' | 'recurring' | 'deleted'
}

export function locateTask(
  id: TaskId | null | undefined,
  { tasks = [], unscheduledTasks = [], recurringTasks = [], recycleBin = [] }: Partial<TaskLists>,
): LocatedTask | null {
  if (!id) return null
  const isWanted = (record: { id: TaskId }) => String(record.id) === String(id)
  const scheduled = taskWithId(id, tasks)
  if (scheduled) return { task: scheduled, where: 'calendar' }
  const inbox = taskWithId(id, unscheduledTasks)
  if (inbox) return { task: inbox, where: 'inbox' }
  const occurrence = parseRecurringId(id)
  const template = recurringTasks.find(({ id }) => String(id) === String(occurrence?.templateId))
  if (occurrence && template) {
    return { task: occurrenceForLink(template, occurrence.dateStr, String(id)), where: 'recurring' }
  }
  const deleted = recycleBin.find(isWanted)
  if (deleted) return { task: deleted, where: 'deleted' }
  // A link in some text still has the id from before the task's line got a reference.
  const renamed = [...tasks, ...unscheduledTasks, ...recycleBin].find(task => task.obsidianLegacyId === String(id))
  return renamed ? locateTask(renamed.id, { tasks, unscheduledTasks, recycleBin }) : null
}
