import { lazily } from '../../lib/lazily'
import { oncePerRecord } from '../../lib/oncePerRecord'
import { sameEntries } from '../../lib/sameEntries'
import { type RecycleBinEntry, type Task, type TaskLists, toBinEntry } from '../../tasks'
import { dateTimeInZone, parseTodoistDue } from '../rules/dates'
import {
  isLiveTodoistItem,
  isTodoistFlagSet,
  itemFinder,
  recordOf,
  todoistTaskId,
  todoistTasksIn,
} from '../rules/items'
import { hasTodayRule, todoistScope } from '../rules/scope'
import type {
  TodoistCatalog,
  TodoistDestination,
  TodoistImportReport,
  TodoistItem,
  TodoistReason,
  TodoistSettings,
} from '../todoistTypes'
import { isAsImported, leftBehind, newTodoistTask, type TodoistMoment, updateTodoistLinkedTask } from './linkedTask'

/** How this device last placed its tasks. */
export interface TodoistPlacing {
  destination: TodoistDestination
  /** The day that was today then. */
  day: string
  /** Of each repeating item, the latest task that was done. Once that is deleted for good, nothing else tells of it. */
  done?: Record<string, string>
}

type ImportedLists = Pick<TaskLists, 'tasks' | 'unscheduledTasks' | 'recycleBin'>

interface TodoistImport extends ImportedLists {
  cache: TodoistCatalog
  settings: TodoistSettings
  /** By the ids of deleted tasks. */
  blockedIds: Record<string, unknown>
  placing: TodoistPlacing
  now: Date
}

interface ImportResult extends ImportedLists {
  report: TodoistImportReport
  placing: TodoistPlacing
}

/** "YYYY-MM-DD" or, with a time, "YYYY-MM-DDTHH:MM" */
function dueTextOf({ due }: Pick<TodoistItem, 'due'>, zone?: string): string {
  const { date, time } = parseTodoistDue(due, zone)
  return date && time ? `${date}T${time}` : (date ?? '')
}

/** A day that merely gets an hour is still the same. */
const isAfter = (due: string, before: string) => due > before && !due.startsWith(`${before}T`)

/** A repeating item that was done gets its next date and stays open. What was ticked here belongs to the one before. */
function hasGoneOn(task: Task, item: TodoistItem | undefined, zone?: string): boolean {
  if (!item || !task.completed || !isLiveTodoistItem(item) || !isTodoistFlagSet(item.due?.is_recurring)) return false
  return isAfter(dueTextOf(item, zone), dueTextOf({ due: task.todoist?.due }, zone) || task.date || '')
}

function reasonOf(report: TodoistImportReport, settings: TodoistSettings): TodoistReason {
  if (report.scanned === 0) return 'noActive'
  if (report.matched === 0) return hasTodayRule(settings) ? 'noToday' : 'noMatch'
  if (report.added + report.updated > 0) return 'done'
  return report.suppressed > 0 ? 'suppressed' : 'unchanged'
}

/** What is known of the account as long as nothing changes there, nor a new day begins. */
interface Look {
  of: unknown[]
  scanned: number
  matched: TodoistItem[]
  /** Asked once of each item: of thousands, a few change. */
  isInScope: TodoistMoment['isInScope']
  /** Tasks that have all that their items tell. */
  settled: WeakMap<Task, TodoistItem>
}
let lastLook: Look | undefined
/** What an import was made of that has changed nothing. Most are. */
let lastIdle: { of: unknown[]; report: TodoistImportReport } | undefined

function lookAt({ items, projects, user }: TodoistCatalog, moment: TodoistMoment, day: string): Look {
  const { settings } = moment
  const of = [items, projects, user, settings, day]
  if (lastLook && sameEntries(lastLook.of, of)) return lastLook
  const live = Object.values(items).filter(isLiveTodoistItem)
  const isSameView = lastLook && sameEntries(lastLook.of.slice(1), of.slice(1))
  const { isInScope, settled } = (isSameView && lastLook) || {
    isInScope: oncePerRecord(moment.isInScope),
    settled: new WeakMap(),
  }
  lastLook = { of, scanned: live.length, matched: live.filter(isInScope), isInScope, settled }
  return lastLook
}

/** Later dates of a repeating item have the greater ids. */
function keepLatest(ids: Map<string, string>, itemId: string, id: string): void {
  if (id > (ids.get(itemId) ?? '')) ids.set(itemId, id)
}

/** What the lists become. Nothing returns that the user has deleted, and what Todoist no longer has stays as it is. */
export function runTodoistImport({ cache, settings, blockedIds, placing, now, ...lists }: TodoistImport): ImportResult {
  const { items, projects, user } = cache
  const { id: accountId, timezone } = user
  const day = dateTimeInZone(now, timezone).date ?? ''
  const moment: TodoistMoment = {
    ...{ catalog: cache, settings, now },
    isInScope: todoistScope(settings, projects, now, timezone),
    isNewDay: placing.day !== day,
    hasNewDestination: placing.destination !== settings.destination,
  }
  const { tasks, unscheduledTasks, recycleBin } = lists
  const of = [tasks, unscheduledTasks, recycleBin, items, projects, user, settings, blockedIds, day]
  const isPlacing = moment.isNewDay || moment.hasNewDestination
  if (!isPlacing && lastIdle && sameEntries(lastIdle.of, of)) {
    return { tasks, unscheduledTasks, recycleBin, report: { ...lastIdle.report, at: now.toISOString() }, placing }
  }
  const { scanned, matched, settled } = lookAt(cache, moment, day)
  const counts = { added: 0, updated: 0, unchanged: 0, suppressed: 0, unknown: 0, calendar: 0, inbox: 0 }
  const report: TodoistImportReport = {
    ...{ scanned, matched: matched.length, ...counts },
    ...{ at: now.toISOString(), reason: 'unchanged' },
  }

  const ids = new Set<string>()
  /** Of each item, the task that stands for it. */
  const standing = new Map<string, string>()
  /** Of each item of which an earlier time has a task of its own, the latest such task. */
  const repeated = new Map(Object.entries(placing.done ?? {}))
  const deletedItems = new Set<string>()
  const isBehind = (task: Task, itemId: string) =>
    Boolean(task.todoist?.isOver) || hasGoneOn(task, recordOf(items, itemId), timezone)

  const binned = new Set<string>()
  const itemIdOf = itemFinder(accountId)
  for (const entry of todoistTasksIn(recycleBin)) {
    binned.add(String(entry.id))
    const itemId = itemIdOf(entry)
    if (itemId && isBehind(entry, itemId)) keepLatest(repeated, itemId, String(entry.id))
    else if (itemId) deletedItems.add(itemId)
  }
  const deletedForGood = lazily(() => {
    const latest = new Map<string, string>()
    for (const id of Object.keys(blockedIds)) keepLatest(latest, itemIdOf({ id }) ?? '', id)
    return latest
  })
  const linked = [...todoistTasksIn(tasks), ...todoistTasksIn(unscheduledTasks)].flatMap(task => {
    const itemId = itemIdOf(task)
    return itemId ? [{ task, itemId }] : []
  })
  for (const { task, itemId } of linked) {
    const id = String(task.id)
    ids.add(id)
    // Two devices may each have made a task of another date.
    keepLatest(isBehind(task, itemId) ? repeated : standing, itemId, id)
  }

  const changed = new Map<Task, Task | null>()
  const entries: RecycleBinEntry[] = []
  function count(task: Task) {
    if (!task.completed) report[task.date ? 'calendar' : 'inbox']++
  }
  for (const { task, itemId } of linked) {
    const item = recordOf(items, itemId)
    if (task.todoist?.isOver) continue
    if (standing.get(itemId) === task.id) {
      const isSettled = !isPlacing && item && settled.get(task) === item
      const updated = isSettled ? task : updateTodoistLinkedTask(task, moment)
      if (item) settled.set(updated, item)
      if (updated !== task) changed.set(task, updated)
      count(updated)
      report[!item ? 'unknown' : updated === task ? 'unchanged' : 'updated']++
    } else {
      const left = leftBehind(task, accountId, itemId, now)
      const isSpare = isAsImported(task) && !task.completed
      if (isSpare) entries.push(toBinEntry(left, task.date ? 'calendar' : 'inbox', now))
      changed.set(task, isSpare ? null : left)
      report.updated++
    }
  }

  const added: Task[] = []
  for (const item of matched) {
    const lastDone = repeated.get(item.id)
    const due = lastDone ? dueTextOf(item, timezone) : null
    const id = todoistTaskId(accountId, item.id, due)
    if (standing.has(item.id) || ids.has(id)) continue
    // What went for good had an id of its own date, and its item may have gone on since.
    const isDeleted = lastDone && (deletedForGood().get(item.id) ?? '') > lastDone
    if (isDeleted || Object.hasOwn(blockedIds, id) || binned.has(id) || deletedItems.has(item.id)) {
      report.suppressed++
    } else {
      const task = newTodoistTask(item, moment, due)
      added.push(task)
      count(task)
      report.added++
    }
  }

  const moved = [...changed].flatMap(([task, next]) => (next && Boolean(next.date) !== Boolean(task.date) ? next : []))
  function changedList(list: Task[], isDay: boolean): Task[] {
    const belongs = (task: Task) => Boolean(task.date) === isDay
    const news = [...moved, ...added].filter(belongs)
    if (news.length === 0 && !list.some(task => changed.has(task))) return list
    const stay = list.flatMap(task => {
      const next = changed.get(task)
      return next === undefined ? task : next && belongs(next) ? next : []
    })
    return [...stay, ...news]
  }
  const result = {
    tasks: changedList(tasks, true),
    unscheduledTasks: changedList(unscheduledTasks, false),
    recycleBin: entries.length > 0 ? [...recycleBin, ...entries] : recycleBin,
    report: { ...report, reason: reasonOf(report, settings) },
    placing: {
      ...{ destination: settings.destination, day },
      done: Object.fromEntries([...repeated].filter(([itemId]) => Object.hasOwn(items, itemId))),
    },
  }
  lastIdle = report.added + report.updated === 0 ? { of, report: result.report } : undefined
  return result
}
