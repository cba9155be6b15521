import { addDays, toDateKey } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import { sameEntries } from '../../lib/sameEntries'
import type { Task, TaskId } from '../../tasks'
import { type CalendarEvent, type calendarItems, filterByDateWindow } from '../calendarItems'
import { isServerTodo, tickOf } from './todos'

// What a refresh of the task calendar makes of the planner's tasks.

export type ReadCalendar = ReturnType<typeof calendarItems>

interface Refresh {
  syncRetentionDays: number
  completedTaskUids: ReadonlySet<string>
  tombstoneOf(id: TaskId): string | undefined
  now: Date
}

/** Where there is no text, a stored task has a blank one. */
const isAsBefore = (before: Task, item: CalendarEvent) =>
  Object.entries(item).every(([field, value]) => (before[field] || undefined) === (value || undefined))

/**
 * Unchanged to-dos stay the same objects, an unchanged list the same list. The others bear a new stamp, as they travel to
 * other devices. `vanished` are those to be deleted there, too; older ones just leave the view.
 */
export function withFreshTodos(
  tasks: Task[],
  { items, masterUids }: ReadCalendar,
  { syncRetentionDays, completedTaskUids, tombstoneOf, now }: Refresh,
): { tasks: Task[]; vanished: Task[]; count: number } {
  const stored = tasks.filter(isServerTodo)
  const byId = new Map(stored.map(todo => [todo.id, todo]))
  const shown = filterByDateWindow(items, syncRetentionDays, now)
  const shownIds = new Set<TaskId>(shown.map(({ id }) => id))
  /** By UID. What is still there has its own to-do; programs may give many the same UID, or none. */
  const moved = new Map(
    stored
      .filter(({ id, icalUid, isRecurringSeries }) => icalUid && !isRecurringSeries && !shownIds.has(id))
      .map(todo => [todo.icalUid, todo]),
  )

  /** What the user has added to it stays with it, also on another day. */
  function updated(read: CalendarEvent): Task {
    const item = { ...read, completed: completedTaskUids.has(tickOf(read)) }
    const before = byId.get(item.id) ?? (item.isRecurringSeries ? undefined : moved.get(item.icalUid))
    if (before && isAsBefore(before, item)) return before
    const latest = [before?.lastModified, tombstoneOf(item.id)].reduce((one = '', other = '') =>
      one > other ? one : other,
    )
    const completedAt = item.completed ? before?.completedAt : null
    return { ...before, ...item, completedAt, lastModified: stampAfter(now, latest) }
  }
  const fresh = new Map<Task['id'], Task>(shown.map(item => [item.id, updated(item)]))

  const oldest = syncRetentionDays > 0 ? addDays(toDateKey(now), -syncRetentionDays) : ''
  const isRecent = ({ date }: Task) => (date ?? '') >= oldest
  /** The server has moved its series on, but on its day it was done. */
  const wasDone = (todo: Task) =>
    Boolean(todo.completed && todo.isRecurringSeries && masterUids.has(todo.icalUid ?? '')) && isRecent(todo)
  const next = tasks
    .flatMap(task => (isServerTodo(task) ? (fresh.get(task.id) ?? (wasDone(task) ? task : [])) : task))
    .concat([...fresh.values()].filter(({ id }) => !byId.has(id)))
  return {
    tasks: sameEntries(next, tasks) ? tasks : next,
    vanished: stored.filter(todo => !fresh.has(todo.id) && !wasDone(todo) && isRecent(todo)),
    count: shown.length,
  }
}
