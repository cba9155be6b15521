import { clockMinutes } from '../../lib/civilDate'
import { sharedEnds } from '../../lib/sharedEnds'
import { firstId, formerIds, type RecurringTask, recurringOccurrence, type Task } from '../../tasks'
import type { PlanSnapshot } from '../records'

// Which tasks were completed or opened again between two moments of the planner, and what the ledger says of it.

export interface CompletionLists {
  tasks: Task[]
  unscheduledTasks: Task[]
  recurringTasks: RecurringTask[]
}

/** The moment of a completion; true without one. */
type ItemState = string | boolean
/** By date, when that day was completed. */
type SeriesState = Map<string, string | null>

interface CompletionSnapshot {
  items: Map<string, ItemState>
  recurring: Map<string, SeriesState>
}

const instantText = (value: unknown) => (typeof value === 'string' && !Number.isNaN(Date.parse(value)) ? value : null)

/** An undo gives the day's completion a new stamp: it is still the first one that returns. */
function completionStamp({ completedDatesTimestamps, returnedCompletions }: RecurringTask, date: string) {
  const stamp = completedDatesTimestamps?.[date]
  return instantText(returnedCompletions?.[`${date}:${stamp}`] ?? stamp)
}

function snapshotCompletionState(lists: CompletionLists): CompletionSnapshot {
  const items = new Map<string, ItemState>()
  for (const { id, completed, completedAt } of [...lists.tasks, ...lists.unscheduledTasks])
    items.set(String(id), completed ? (instantText(completedAt) ?? true) : false)
  const recurring = new Map<string, SeriesState>()
  for (const template of lists.recurringTasks) {
    const days = template.completedDates?.map(date => [date, completionStamp(template, date)] as const)
    recurring.set(String(template.id), new Map(days))
  }
  return { items, recurring }
}

export interface CompletionEdge {
  /** That of the Do. */
  id: string
  taskId: Task['id']
  title: string
  date: string
  planSnapshot: PlanSnapshot | null
  completedAt: string | null
  /** Those of the task: each device that sees the tick makes the same Do. */
  assignedUserSyncIds?: string[]
}

export interface CompletionEdges {
  completions: CompletionEdge[]
  /** `isReplaced`: the tick has got another moment, and with it another Do. */
  uncompletions: { id: string; uncheckedAt: string | null; isReplaced?: boolean }[]
}

type PlanFields = Pick<Task, 'startTime' | 'duration' | 'isAllDay'>

export function capturePlanSnapshot(task: PlanFields, date: string | null | undefined): PlanSnapshot | null {
  const { startTime, duration, isAllDay } = task
  const hasTime = typeof startTime === 'string' && clockMinutes(startTime) !== null
  const hasDuration = typeof duration === 'number' && Number.isFinite(duration) && duration > 0
  if (isAllDay === true || !/^\d{4}-\d\d-\d\d$/.test(date ?? '') || !hasTime || !hasDuration) return null
  return { date: String(date), startTime, duration }
}

const doId = (...parts: unknown[]) => ['do', ...parts].join(':')
const peopleOf = ({ assignedUserSyncIds }: Task) => (assignedUserSyncIds?.length ? { assignedUserSyncIds } : null)
const doTitle = (title: string) => title.trim() || 'Untitled'

function diffTask(task: Task, before: ItemState | undefined, after: ItemState | undefined, edges: CompletionEdges) {
  const { id, title, date } = task
  // Todoist may tell of a tick before the device does that has made it, and then by a moment of its own.
  const isReplaced =
    Boolean(task.todoist) && typeof before === 'string' && typeof after === 'string' && before !== after
  if ((before === false || isReplaced) && typeof after === 'string' && /^\d{4}-\d\d-\d\dT/.test(after)) {
    edges.completions.push({
      id: doId(firstId(task), after),
      taskId: id,
      title: doTitle(title),
      date: after.slice(0, 10),
      planSnapshot: capturePlanSnapshot(task, date),
      completedAt: after,
      ...peopleOf(task),
    })
  }
  if (typeof before === 'string' && (after === false || isReplaced))
    edges.uncompletions.push({ id: doId(firstId(task), before), uncheckedAt: null, isReplaced })
}

function diffSeries(template: RecurringTask, before: SeriesState, after: SeriesState, edges: CompletionEdges) {
  const idOf = (date: string, stamp: string | null) => doId(template.id, date, ...(stamp === null ? [] : [stamp]))
  for (const [date, stamp] of after) {
    if (before.has(date)) continue
    const occurrence = recurringOccurrence(template, date)
    edges.completions.push({
      id: idOf(date, stamp),
      taskId: template.id,
      title: doTitle(occurrence.title),
      date,
      planSnapshot: capturePlanSnapshot(occurrence, date),
      completedAt: stamp,
      ...peopleOf(occurrence),
    })
  }
  for (const [date, stamp] of before) {
    if (after.has(date)) continue
    const uncheckedAt = instantText(template.completedDatesTimestamps?.[date])
    edges.uncompletions.push({ id: idOf(date, stamp), uncheckedAt })
  }
}

/** A task that is new since the previous moment has no edge. */
function diffCompletionState(
  previous: CompletionSnapshot,
  current: CompletionSnapshot,
  lists: CompletionLists,
): CompletionEdges {
  const edges: CompletionEdges = { completions: [], uncompletions: [] }
  for (const task of [...lists.tasks, ...lists.unscheduledTasks]) {
    const ids = [String(task.id), ...formerIds(task)]
    const before = ids.find(id => previous.items.has(id)) ?? ''
    diffTask(task, previous.items.get(before), current.items.get(String(task.id)), edges)
  }
  for (const template of lists.recurringTasks) {
    const id = String(template.id)
    const [before, after] = [previous.recurring.get(id), current.recurring.get(id)]
    if (before && after) diffSeries(template, before, after, edges)
  }
  return edges
}

/** Of long lists only the part that has changed is looked at. */
function edgesBetween(previous: CompletionLists, current: CompletionLists): CompletionEdges {
  const ends = {
    tasks: sharedEnds(previous.tasks, current.tasks),
    unscheduledTasks: sharedEnds(previous.unscheduledTasks, current.unscheduledTasks),
    recurringTasks: sharedEnds(previous.recurringTasks, current.recurringTasks),
  }
  const changedPart = ({ tasks, unscheduledTasks, recurringTasks }: CompletionLists): CompletionLists => ({
    tasks: ends.tasks.middleOf(tasks),
    unscheduledTasks: ends.unscheduledTasks.middleOf(unscheduledTasks),
    recurringTasks: ends.recurringTasks.middleOf(recurringTasks),
  })
  const changed = changedPart(current)
  return diffCompletionState(snapshotCompletionState(changedPart(previous)), snapshotCompletionState(changed), changed)
}

interface GateContext {
  isRemoteApply: boolean
  enabled: boolean
  loaded: boolean
  writable: boolean
}

interface Gate {
  edges: CompletionEdges | null
  /** The lists with which the next ones are compared; null: still the previous ones. */
  advanceTo: CompletionLists | null
}

/** What it lets pass without edges is never recorded. */
export function gateCompletionEdges(
  previous: CompletionLists | null,
  current: CompletionLists,
  { isRemoteApply, enabled, loaded, writable }: GateContext,
): Gate {
  const pass = { edges: null, advanceTo: current }
  if (!previous) return pass
  if (isRemoteApply) return { edges: null, advanceTo: null }
  if (!enabled || (loaded && !writable)) return pass
  const edges = edgesBetween(previous, current)
  return edges.completions.length + edges.uncompletions.length > 0 ? { edges, advanceTo: current } : pass
}
