import { withLaterEvents } from '../lib/eventFields'
import { mergeEntries } from '../lib/mergeLists'
import { isLaterStamp, toInstant } from '../lib/mergeStamp'
import { stripTagFromTitle } from '../lib/titleText'
import { keepTitle, type Task, type TaskId, type TaskLists } from '../tasks'
import type { SyncData } from './merge/syncData'

// A task that got a new id: the old one names its successor, so that a stale copy from another device is folded into it
// instead of coming back beside it.

interface Retirement {
  retiredAt: string
  successor: string
}
export type RetiredTaskMap = Record<string, Retirement | undefined>
type Tombstones = Record<string, string>

const maxHops = 10

const isValidRetirement = (entry: Retirement | undefined): entry is Retirement =>
  typeof entry?.successor === 'string' && entry.successor !== '' && !Number.isNaN(Date.parse(entry.retiredAt))

/** Of two retirements of an id the later counts. */
export function recordRetirements(map: RetiredTaskMap, retirements: (Retirement & { id: string })[]) {
  const recorded = { ...map }
  for (const { id, retiredAt, successor } of retirements) {
    const known = recorded[id]
    if (!isValidRetirement(known) || known.retiredAt <= retiredAt) recorded[id] = { retiredAt, successor }
  }
  return recorded
}

/** Both sides come to the same successor. */
export function mergeRetiredTaskIds(one: RetiredTaskMap, other: RetiredTaskMap): RetiredTaskMap {
  const { merged } = mergeEntries(one, other, (own, theirs) => {
    if (!isValidRetirement(own) || !isValidRetirement(theirs)) return isValidRetirement(own) ? own : theirs
    if (isLaterStamp(own.retiredAt, theirs.retiredAt)) return own
    return isLaterStamp(theirs.retiredAt, own.retiredAt) || theirs.successor > own.successor ? theirs : own
  })
  return Object.fromEntries(Object.entries(merged).filter(([, entry]) => isValidRetirement(entry)))
}

/** A retirement counts as long as its successor's deletion does. */
export function pruneRetiredTaskIds(map: RetiredTaskMap, fence: Date, tombstones: (Tombstones | undefined)[]) {
  const isFresh = (instant: string | undefined) => toInstant(instant) >= fence.getTime()
  const entries = Object.entries(map)
  const kept = entries.filter(
    ([, entry]) =>
      isValidRetirement(entry) &&
      (isFresh(entry.retiredAt) || tombstones.some(deleted => isFresh(deleted?.[entry.successor]))),
  )
  return kept.length === entries.length ? map : Object.fromEntries(kept)
}

/** Two devices may have retired ids into each other. All have to keep the same one. */
const latestSuccessor = (circle: Retirement[]): string | null =>
  circle.sort((one, other) => (`${one.retiredAt}${one.successor}` < `${other.retiredAt}${other.successor}` ? 1 : -1))[0]
    ?.successor ?? null

/** The last successor of an id; null when it is not retired. */
export function followRetiredChain(map: RetiredTaskMap, id: TaskId): string | null {
  const visited = [String(id)]
  while (visited.length <= maxHops) {
    const next = map[visited.at(-1) ?? '']
    if (!isValidRetirement(next)) break
    const start = visited.indexOf(next.successor)
    if (start >= 0) return latestSuccessor(visited.slice(start).flatMap(other => map[other] ?? []))
    visited.push(next.successor)
  }
  return visited.length > 1 ? (visited.at(-1) ?? null) : null
}

/** What ties a task to its line in the vault. It stays the successor's own. */
const identityFields = [
  'id',
  'importSource',
  'obsidianBlockId',
  'obsidianLegacyId',
  'obsidianRawTitle',
  'obsidianFileDate',
  'obsidianRead',
  'obsidianNotePath',
  'obsidianPlaced',
  'obsidianMoved',
] as const

/** Nobody has renamed the copy: it bears the title of its line, which may have got another one since. */
const hasTitleOfLine = ({ title, obsidianRawTitle }: Task) =>
  typeof obsidianRawTitle === 'string' && obsidianRawTitle.startsWith(stripTagFromTitle(title, 'obsidian'))

function withContentOf(successor: Task, copy: Task): Task {
  const own = Object.fromEntries(identityFields.map(field => [field, successor[field]]))
  // Renamed on both sides, the note's title counts.
  const isOtherLine = copy.obsidianRawTitle && copy.obsidianRawTitle !== successor.obsidianRawTitle
  const isOfLine = successor.obsidianRawTitle && (isOtherLine || hasTitleOfLine(copy))
  const title = isOfLine ? { title: successor.title } : {}
  return keepTitle(copy, withLaterEvents({ ...copy, ...own, ...title }, successor))
}

/** Folds retired tasks into their living successors; the successor takes the content of a copy that is newer. */
export function redirectRetiredTasks(list: Task[], map: RetiredTaskMap, liveIds: Set<string>): Task[] {
  const successors = new Map<string, Task>()
  const byId = new Map(list.map(task => [String(task.id), task]))
  const retired = new Set<Task>()
  for (const task of list) {
    const id = followRetiredChain(map, task.id)
    if (!id || id === String(task.id) || !liveIds.has(id)) continue
    retired.add(task)
    const successor = successors.get(id) ?? byId.get(id)
    if (successor && (task.lastModified ?? '') > (successor.lastModified ?? '')) {
      successors.set(id, withContentOf(successor, task))
    }
  }
  if (retired.size === 0) return list
  return list.filter(task => !retired.has(task)).map(task => successors.get(String(task.id)) ?? task)
}

type RedirectedLists = Pick<TaskLists, 'tasks' | 'unscheduledTasks' | 'recycleBin'>

/** A copy that is newer than its successor in another list takes the successor's place, and stays where it is. */
function withMovedCopies(lists: RedirectedLists, map: RetiredTaskMap): RedirectedLists {
  const placed = new Map<string, { task: Task; place: string }>()
  for (const [place, list] of Object.entries(lists))
    for (const task of list) placed.set(String(task.id), { task, place })
  const latest = new Map<string, Task>()
  for (const id of Object.keys(map)) {
    const successorId = followRetiredChain(map, id) ?? ''
    const [copy, successor] = [placed.get(id), placed.get(successorId)]
    if (!copy || !successor || copy.place === successor.place || copy.place === 'recycleBin') continue
    const rival = latest.get(successorId) ?? successor.task
    if ((copy.task.lastModified ?? '') > (rival.lastModified ?? '')) latest.set(successorId, copy.task)
  }
  if (latest.size === 0) return lists
  const moved = new Map(
    [...latest].map(([id, copy]) => [copy, withContentOf(placed.get(id)?.task ?? copy, copy)] as const),
  )
  const redirected = <T extends Task>(list: T[]) =>
    list.filter(task => !latest.has(String(task.id))).map(task => (moved.get(task) as T | undefined) ?? task)
  return {
    tasks: redirected(lists.tasks),
    unscheduledTasks: redirected(lists.unscheduledTasks),
    recycleBin: redirected(lists.recycleBin),
  }
}

/** The lists without those retired tasks that one of them has a successor of. */
export function redirectRetiredTaskLists(
  { tasks, unscheduledTasks, recycleBin }: RedirectedLists,
  map: RetiredTaskMap,
): RedirectedLists {
  if (Object.keys(map).length === 0) return { tasks, unscheduledTasks, recycleBin }
  const lists = withMovedCopies({ tasks, unscheduledTasks, recycleBin }, map)
  const liveIds = new Set([...lists.tasks, ...lists.unscheduledTasks, ...lists.recycleBin].map(({ id }) => String(id)))
  return {
    tasks: redirectRetiredTasks(lists.tasks, map, liveIds),
    unscheduledTasks: redirectRetiredTasks(lists.unscheduledTasks, map, liveIds),
    recycleBin: lists.recycleBin,
  }
}

/** Tasks that bear another id since. */
export function renamedSince(before: SyncData, after: SyncData): { id: string; successor: string }[] {
  const map = (after.retiredTaskIds ?? {}) as RetiredTaskMap
  const ids = Object.keys(map)
  if (ids.length === 0) return []
  const [ago, now] = [before, after].map(
    ({ tasks, unscheduledTasks }) =>
      new Set(([tasks, unscheduledTasks].flat() as Task[]).map(task => String(task?.id))),
  ) as [Set<string>, Set<string>]
  return ids.flatMap(id => {
    const successor = followRetiredChain(map, id)
    return successor && ago.has(id) && !now.has(id) && now.has(successor) ? [{ id, successor }] : []
  })
}

/** The planner's data without retired tasks. */
export function withoutRetired(data: SyncData): SyncData {
  const { tasks, unscheduledTasks, recycleBin, retiredTaskIds } = data as Partial<RedirectedLists> & SyncData
  if (!tasks || !unscheduledTasks || !recycleBin || !retiredTaskIds) return data
  const lists = redirectRetiredTaskLists({ tasks, unscheduledTasks, recycleBin }, retiredTaskIds as RetiredTaskMap)
  const isSame = Object.entries(lists).every(([place, list]) => data[place] === list)
  return isSame ? data : { ...data, ...lists }
}
