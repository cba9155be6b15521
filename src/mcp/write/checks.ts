/*
 * Lookups and guards that the writes run before they build their changes. The lookups turn an id
 * from a request into a record of the view; the guards inspect an id, a record, a placement or a
 * status and return without a word when it passes. Both count on `refuse` not returning, which is
 * why it can stand where a value is expected, after `??` or `||`. The routine guard needs only an
 * id and can run before the lookup, whereas the guards for events and server to-dos need the task
 * that was found.
 */
import type { Goal, PlanStatus, Project } from '../../goals'
import { identityOf, presentUsers } from '../../household'
import { routineConflict } from '../../lib/busyTime'
import { minutesToTime, timeToMinutes } from '../../lib/civilDate'
import { routineItemId } from '../../lib/routineItems'
import { type Task, type TaskId, taskWithId } from '../../tasks'
import { isFeedEvent } from '../read/taskRecords'
import { refuse } from '../refusal'
import type { McpView } from '../view'

// What several writes test. Each answers what it has found, or refuses in words from which an assistant learns what to do.

const json = JSON.stringify

/** Without the space around it. */
export const checkedTitle = (title: unknown): string =>
  (typeof title === 'string' && title.trim()) || refuse('validation', 'title must be a non-empty string')

/** In characters: far less than fills the store, and more than anybody reads. */
const longestTexts = { title: 1000, notes: 100_000, description: 100_000 }

/**
 * Looks the fields up by name, so any object will do, and a field that is absent or holds no
 * string passes. The length is that of a JavaScript string, in which many emoji count as two or
 * more. A title of 1000 passes and one of 1001 is refused.
 */
export function refuseLongTexts(fields: object): void {
  for (const [name, longest] of Object.entries(longestTexts)) {
    const text: unknown = Reflect.get(fields, name)
    if (typeof text !== 'string' || text.length <= longest) continue
    refuse('validation', `${name} is too long: it has ${text.length} characters, and may have ${longest}`)
  }
}

// What ids name

export function checkedAssignee({ users }: McpView, id: string): string {
  // A user may be named by either id. The answer is `identityOf(user)` in both cases, so what gets
  // stored doesn't depend on which one the request used.
  const user = presentUsers(users).find(other => other.syncId === id || other.id === id)
  const advice = 'Enumerate valid assignees with tolvane_list_users'
  return user ? identityOf(user) : refuse('not_found', `No active user with id ${json(id)}. ${advice}`)
}

/**
 * Undefined stays undefined and an empty list stays a list, so callers can tell "not given" from
 * "nobody". Duplicates go after the lookup: two different ids of one user become equal only there.
 */
export const checkedAssignees = (view: McpView, ids: string[] | undefined) =>
  ids && [...new Set(ids.map(id => checkedAssignee(view, id)))]

export const checkedArea = ({ areas }: McpView, id: string) =>
  areas.find(area => area.id === id) ??
  refuse('not_found', `No area with id ${json(id)}. Enumerate areas with tolvane_list_areas`)

export const checkedGoal = ({ goals }: McpView, id: string): Goal =>
  goals.find(goal => goal.id === id) ?? refuse('not_found', `No goal with id ${json(id)}`)

/** In an archived one, a project would appear nowhere. */
export const checkedOpenGoal = (view: McpView, id: string): Goal =>
  checkedGoal({ ...view, goals: view.goals.filter(goal => goal.status !== 'archived') }, id)

export const checkedProject = ({ projects }: McpView, id: string): Project =>
  projects.find(project => project.id === id) ?? refuse('not_found', `No project with id ${json(id)}`)

/**
 * `isScheduled` tells which list of the view the task came from; it isn't worked out from the
 * task's own fields.
 */
export interface FoundTask {
  task: Task
  isScheduled: boolean
}

/**
 * The unscheduled list goes first and wins if both hold the id. An unknown id gives null here,
 * which lets `createTask` take it as free; `checkedTask` turns the same null into a refusal.
 */
export function findTask({ tasks, unscheduledTasks }: McpView, id: TaskId): FoundTask | null {
  const waiting = taskWithId(id, unscheduledTasks)
  const task = waiting ?? taskWithId(id, tasks)
  return task ? { task, isScheduled: !waiting } : null
}

export const checkedTask = (view: McpView, id: TaskId): FoundTask =>
  findTask(view, id) ?? refuse('not_found', `No task with id ${id}`)

// What is only shown

export function refuseRoutine({ routines = [] }: McpView, id: TaskId, operation: string): void {
  // The id of an empty string serves as the prefix of all block ids. A request may also name the
  // routine by its own id, hence the second test, which compares as strings so that 7 and "7" are
  // the same.
  const isItemId = String(id).startsWith(routineItemId(''))
  if (!isItemId && !routines.some(routine => String(routine.id) === String(id))) return
  // The message names the block in either case: a bare routine id is turned into the block's id
  // first.
  refuse(
    'routine_readonly',
    `${isItemId ? id : routineItemId(id)} is a Tolvane routine block. Routines are read-only over MCP: ${operation} is not supported because routines are edited through the routines dashboard in Tolvane, whose write shape is not a task mutation. The block is occupied time; schedule around it.`,
  )
}

export function refuseDeviceEvent({ _native }: Task, id: TaskId): void {
  if (!_native) return
  refuse(
    'device_calendar_readonly',
    `${id} is a device calendar event. Tolvane has read-only access to the device calendar and cannot modify, move, resize, or complete its events.`,
  )
}

/**
 * The device test comes first, so an item that meets both tests is refused with the device's code
 * and words.
 */
export function refuseEvent(item: Task, id: TaskId): void {
  refuseDeviceEvent(item, id)
  if (!isFeedEvent(item)) return
  refuse(
    'calendar_event_readonly',
    `${id} is a calendar event imported from a calendar feed. Tolvane shows it so you can schedule around it, but it belongs to the feed and cannot be modified, moved, resized, or completed here.`,
  )
}

/** A to-do of a server changes only together with that. */
export function refuseServerTodo({ isTaskCalendar, icalUid }: Task, id: TaskId, operation: string): void {
  // Both marks are needed: a task from a task calendar that has no `icalUid` passes.
  if (!isTaskCalendar || !icalUid) return
  refuse(
    'validation',
    `${id} is a CalDAV task-calendar task; ${operation} it requires a CalDAV write that MCP v1 does not perform`,
  )
}

/**
 * Where a task is to go. Only `date` is taken apart from the rest; the other fields go to the
 * conflict search together.
 */
interface Placement {
  date: string
  startTime: string | null | undefined
  durationMinutes: number
  allDay?: boolean
}

export function refuseRoutineOverlap(view: McpView, { date, ...planned }: Placement): void {
  const conflict = routineConflict(view, date, planned)
  if (!conflict) return
  const { startTime, durationMinutes } = planned
  // The end is worked out in minutes: a start of 09:30 is 570, and 45 more make 615, which reads
  // 10:15. The conflict's own bounds are already in minutes.
  const span = `${startTime}-${minutesToTime(timeToMinutes(startTime) + durationMinutes)}`
  const taken = `${json(conflict.label)} (${minutesToTime(conflict.start)}-${minutesToTime(conflict.end)})`
  refuse(
    'routine_conflict',
    `${span} overlaps the routine ${taken}. Routines are read-only over MCP, so Tolvane cannot move it out of the way and will not silently shift your task instead. Pick a time that does not overlap; tolvane_get_day lists routine blocks for the date so you can see what is free.`,
  )
}

// Goals and projects

const openChildren = {
  goal: 'This goal cannot be completed while it has incomplete projects: Tolvane offers "completed" only once every active child project is completed. Complete or detach those projects first.',
  project:
    'This project cannot be completed while it has incomplete tasks: Tolvane offers "completed" only once every task in the project is completed. Complete those tasks first.',
}

/** The status that an assistant may set. `isDone` tells whether all that belongs to the plan is completed. */
export function checkedStatus(
  kind: 'goal' | 'project',
  plan: Goal | Project,
  status: string | undefined,
  isDone: () => boolean,
): PlanStatus | undefined {
  // Tested apart from other unknown values, since the general refusal below would not say why
  // archiving is unavailable.
  if (status === 'archived') {
    refuse(
      'validation',
      `Archiving a ${kind} is not available over MCP by design: archiving, like deleting, is a step the user takes in Tolvane. Status may be set to "active" or "completed".`,
    )
  }
  if (status !== undefined && status !== 'active' && status !== 'completed') {
    refuse('validation', `status must be "active" or "completed", got ${json(status)}`)
  }
  // Only the step into "completed" asks `isDone`. A plan that is completed already may be sent the
  // same status again, even if something in it has been reopened since. Undefined passes all three
  // tests and comes back as "no change".
  if (status === 'completed' && plan.status !== 'completed' && !isDone()) refuse('validation', openChildren[kind])
  return status
}
