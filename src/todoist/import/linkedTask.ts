import { sameData } from '../../lib/canonicalJson'
import { isValidCivilDate, localTimestampWithOffset } from '../../lib/civilDate'
import { moveStamp, outOfArchive, type Task, type TaskPriority, type TodoistLink, withTodoistNews } from '../../tasks'
import { isLiveTodoistItem, isTodoistFlagSet, itemIdOf, recordOf, todoistIdText, todoistTaskId } from '../rules/items'
import { todoistScheduleFields } from '../rules/schedule'
import { ofAnyDay, todoistScope } from '../rules/scope'
import type { TodoistCatalog, TodoistItem, TodoistSettings, TodoistTaskFields } from '../todoistTypes'
import { todoistFieldNames } from './conflicts'

// One task and its item. Three sides decide: the task, the item, and the item as it last came here.

export interface TodoistMoment {
  catalog: TodoistCatalog
  settings: TodoistSettings
  now: Date
  isInScope(item: TodoistItem): boolean
  /** Since this device last placed its tasks. */
  isNewDay: boolean
  hasNewDestination: boolean
}

export function todoistTaskFields(item: TodoistItem): TodoistTaskFields {
  const deadline = item.deadline?.date
  return {
    title: item.content ?? '',
    notes: item.description ?? '',
    priority: Math.min(Math.max((item.priority || 1) - 1, 0), 3) as TaskPriority,
    deadline: isValidCivilDate(deadline) ? deadline : null,
    completed: isTodoistFlagSet(item.checked),
  }
}

export function buildTodoistLink(item: TodoistItem, { user, projects }: TodoistCatalog) {
  const projectId = todoistIdText(item.project_id)
  return {
    accountId: user.id,
    id: item.id,
    projectId,
    project: recordOf(projects, projectId)?.name ?? '',
    labels: item.labels ?? [],
    recurring: isTodoistFlagSet(item.due?.is_recurring),
    remoteDeleted: isTodoistFlagSet(item.is_deleted),
  } satisfies TodoistLink
}

const placedFor = ({ due = null, duration = null }: TodoistItem) => ({ due, duration })

/**
 * Another device may have brought in the same item, and somebody changed the task there. So a new one is older than any
 * edit, even by a clock that has lost its time and begins in 1970, and younger than those that came before it.
 */
const beforeAnyEdit = (now: Date) => new Date(now.getTime() / 100 - 1e11).toISOString()

/** `due`: for a repeating item, of which an earlier time has its own task. */
export function newTodoistTask(
  item: TodoistItem,
  { catalog, settings, now }: Pick<TodoistMoment, 'catalog' | 'settings' | 'now'>,
  due?: string | null,
): Task {
  const base = todoistTaskFields(item)
  const scheduleBase = todoistScheduleFields(item, settings, now, catalog.user.timezone)
  return {
    id: todoistTaskId(catalog.user.id, item.id, due),
    ...base,
    ...scheduleBase,
    color: 'bg-red-500',
    subtasks: [],
    imported: false,
    importSource: 'todoist',
    lastModified: beforeAnyEdit(now),
    todoist: { ...buildTodoistLink(item, catalog), ...placedFor(item), base, scheduleBase, conflicts: {} },
  }
}

function mergeFields(task: Task, remote: TodoistTaskFields) {
  const [base, known] = [task.todoist?.base ?? remote, task.todoist?.conflicts ?? {}]
  // Planned on a day or kept in a bucket, a task loses both without anybody having taken them away.
  const isWaiting = !task.date && !task.bucketId
  const hasNoDeadline = isWaiting || (Boolean(task.date) && task.deadline === null)
  const fields: Record<string, unknown> = {}
  const conflicts: Record<string, unknown> = {}
  for (const name of todoistFieldNames) {
    const theirs = remote[name]
    const before = base[name] === undefined ? theirs : base[name]
    const own = task[name] ?? (name === 'deadline' && hasNoDeadline ? null : theirs)
    const isTaken = own === theirs || own === before
    fields[name] = isTaken ? theirs : own
    if (!isTaken && (theirs !== before || Object.hasOwn(known, name))) conflicts[name] = theirs
  }
  return { fields: fields as unknown as TodoistTaskFields, conflicts: conflicts as Partial<TodoistTaskFields> }
}

function completionOf(task: Task, isCompleted: boolean, item: TodoistItem, now: Date): Partial<Task> {
  if (isCompleted === Boolean(task.completed)) return {}
  if (!isCompleted) return { completedAt: null, ...outOfArchive(task) }
  const told = new Date(item.completed_at ?? '')
  return { completedAt: localTimestampWithOffset(Number.isNaN(told.getTime()) ? now : told) }
}

const scheduleNames = ['date', 'startTime', 'isAllDay', 'duration'] as const

/** Nobody has moved it by hand. */
function isWhereItWasPut(task: Task): boolean {
  const { scheduleBase } = task.todoist ?? {}
  if (task.bucketId) return false
  return scheduleBase
    ? scheduleNames.every(name => (task[name] || false) === (scheduleBase[name] || false))
    : !task.date
}

/** Where an open task is to stand now, and what to remember of that. */
function place(task: Task, item: TodoistItem, moment: TodoistMoment): { schedule: Partial<Task>; link: object } {
  const { catalog, settings, now, isNewDay, hasNewDestination } = moment
  const { todoist: link } = task
  const facts = placedFor(item)
  const hasChanged =
    hasNewDestination || !link?.scheduleBase || !sameData(facts, { due: link.due, duration: link.duration })
  if (!hasChanged && !(isNewDay && settings.destination === 'today')) return { schedule: {}, link: {} }
  const schedule = todoistScheduleFields(item, settings, now, catalog.user.timezone)
  if (isWhereItWasPut(task)) return { schedule, link: { ...facts, scheduleBase: schedule } }
  return { schedule: {}, link: hasChanged ? { ...facts, scheduleBase: schedule } : {} }
}

/** Done or put off in Todoist, an item may be of another day than those that the user wants. Its task goes along. */
function follow(task: Task, item: TodoistItem, { catalog, settings, now }: TodoistMoment) {
  const { user, projects } = catalog
  const facts = placedFor(item)
  const isPutOff =
    isLiveTodoistItem(item) &&
    !task.completed &&
    isWhereItWasPut(task) &&
    !sameData(facts.due, task.todoist?.due ?? null) &&
    todoistScope(ofAnyDay(settings), projects, now, user.timezone)(item)
  if (!isPutOff) return { schedule: {}, link: {} }
  const destination = settings.destination === 'today' ? 'due' : settings.destination
  const schedule = todoistScheduleFields(item, { destination }, now, user.timezone)
  return { schedule, link: { ...facts, scheduleBase: schedule } }
}

/** The task itself when its item has nothing new for it. */
export function updateTodoistLinkedTask(task: Task, moment: TodoistMoment): Task {
  const { catalog, now } = moment
  const item = recordOf(catalog.items, itemIdOf(task, catalog.user.id) ?? '')
  if (!item) return task
  const facts = { ...task.todoist, ...buildTodoistLink(item, catalog) }
  const isInScope = moment.isInScope(item)
  if (facts.remoteDeleted || !(isInScope || isTodoistFlagSet(item.checked))) {
    const { schedule, link } = follow(task, item, moment)
    return withNews(task, { ...schedule, todoist: { ...facts, ...link } }, now)
  }

  const base = todoistTaskFields(item)
  const { fields, conflicts } = mergeFields(task, base)
  // What is done keeps its day.
  const isPlaced = isInScope && isLiveTodoistItem(item) && !fields.completed
  const { schedule, link } = isPlaced ? place(task, item, moment) : { schedule: {}, link: {} }
  const todoist: TodoistLink = { ...facts, base, conflicts, ...link }
  return withNews(task, { ...fields, ...completionOf(task, fields.completed, item, now), ...schedule, todoist }, now)
}

/** The task as one of the user's own, on which its item no longer has any influence. */
export const leftBehind = (task: Task, accountId: string, id: string, now: Date): Task =>
  withNews(task, { todoist: { ...task.todoist, accountId, id, isOver: true } }, now)

/** Nobody has changed it since it came from Todoist. */
export const isAsImported = (task: Task) =>
  isWhereItWasPut(task) && todoistFieldNames.every(name => task[name] === task.todoist?.base?.[name])

function withNews(task: Task, news: Partial<Task> & { todoist: TodoistLink }, now: Date): Task {
  if (Object.entries(news).every(([name, value]) => sameData(value, task[name]))) return task
  const isMoved = news.date !== undefined && Boolean(news.date) !== Boolean(task.date)
  // Of two lists, a merge takes the later copy: only just later than the last edit that is known here.
  return withTodoistNews(isMoved ? { ...task, lastModified: moveStamp(task, new Date(0)) } : task, news, now)
}
