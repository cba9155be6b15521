import { addDays, toDateKey } from '../../lib/civilDate'
import { indexBy } from '../../lib/longLists'
import { stampAfter } from '../../lib/mergeStamp'
import { sameEntries } from '../../lib/sameEntries'
import type { Task, TaskId } from '../../tasks'
import type { CalendarEvent, calendarItems } from '../calendarItems'
import { filterByDateWindow } from '../dateWindow'
import { idApart, tickOf } from '../itemNames'
import { isServerTodo } from './todos'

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

/** By what a to-do is known again, the surest sign first. The title tells apart those that share a UID, or have none. */
const signs: ((todo: Task) => unknown[] | false | undefined | '')[] = [
  ({ icalInstant, icalUid, title }) => icalInstant && [icalInstant, icalUid, title],
  ({ icalInstant, icalUid }) => icalInstant && icalUid && [icalInstant, icalUid],
  // Earlier versions knew no instant, and named it by the date of their clock.
  ({ icalUid, title, date, startTime }) => [icalUid, title, date, startTime],
  ({ id }) => [id],
  // On another day now.
  ({ icalUid, isRecurringSeries }) => !isRecurringSeries && icalUid && [icalUid],
]

/** The stored to-do that each read one continues. */
function findKnown(items: CalendarEvent[], stored: Task[]): Map<CalendarEvent, Task> {
  const known = new Map<CalendarEvent, Task>()
  // Where two devices have stored the same one, all choose alike.
  let free = stored.toSorted((one, other) => (String(one.id) < String(other.id) ? -1 : 1))
  for (const sign of signs) {
    const keyOf = (todo: Task) => JSON.stringify(sign(todo) || null)
    const bySign = indexBy(free, keyOf)
    bySign.delete('null')
    for (const item of items) {
      const before = known.has(item) ? undefined : bySign.get(keyOf(item))?.shift()
      if (before) known.set(item, before)
    }
    const taken = new Set(known.values())
    free = free.filter(todo => !taken.has(todo))
  }
  return known
}

/** Each device shows an instant by its own clock. What is stored keeps the id, date and time under which it first came. */
function withKnownPlaces(items: CalendarEvent[], known: Map<CalendarEvent, Task>): Map<CalendarEvent, CalendarEvent> {
  const placed = new Map<CalendarEvent, CalendarEvent>()
  for (const [item, { id, date, startTime, icalInstant }] of known) {
    if (icalInstant && icalInstant === item.icalInstant)
      placed.set(item, { ...item, id, date, startTime } as CalendarEvent)
    else if (date === item.date) placed.set(item, { ...item, id: String(id) })
  }
  const ids = new Set([...placed.values()].map(({ id }) => id))
  for (const item of items) {
    if (placed.has(item)) continue
    let { id } = item
    while (ids.has(id)) id = idApart(id, item.icalInstant ?? item.startTime, item.title)
    ids.add(id)
    placed.set(item, { ...item, id })
  }
  return placed
}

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
  const known = findKnown(items, stored)
  const placed = withKnownPlaces(items, known)

  /** What the user has added to it stays with it, also on another day. */
  function updated(read: CalendarEvent): Task {
    const place = placed.get(read) ?? read
    const item = { ...place, completed: completedTaskUids.has(tickOf(place)) }
    const before = known.get(read)
    if (before && isAsBefore(before, item)) return before
    const latest = [before?.lastModified, tombstoneOf(item.id)].reduce((one = '', other = '') =>
      one > other ? one : other,
    )
    const completedAt = item.completed ? before?.completedAt : null
    return { ...before, ...item, completedAt, lastModified: stampAfter(now, latest) }
  }
  const shown = filterByDateWindow(items, syncRetentionDays, now).map(updated)
  const fresh = new Map(shown.map(todo => [todo.id, todo]))

  const oldest = syncRetentionDays > 0 ? addDays(toDateKey(now), -syncRetentionDays) : ''
  const isRecent = ({ date }: Task) => (date ?? '') >= oldest
  /** The server has moved its series on, but on its day it was done. */
  const wasDone = (todo: Task) =>
    Boolean(todo.completed && todo.isRecurringSeries && masterUids.has(todo.icalUid ?? '')) && isRecent(todo)
  const storedIds = new Set(stored.map(({ id }) => id))
  const next = tasks
    .flatMap(task => (isServerTodo(task) ? (fresh.get(task.id) ?? (wasDone(task) ? task : [])) : task))
    .concat(shown.filter(({ id }) => !storedIds.has(id)))
  const present = new Set<TaskId>([...placed.values()].map(({ id }) => id))
  return {
    tasks: sameEntries(next, tasks) ? tasks : next,
    vanished: stored.filter(todo => !present.has(todo.id) && !wasDone(todo) && isRecent(todo)),
    count: shown.length,
  }
}
