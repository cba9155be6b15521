/*
 * Merges and prunes the maps of retired ids, and clears retired tasks out of the planner's lists.
 * Folding goes in two steps: newer copies first take the place of successors in other lists, then
 * each list of tasks is folded by itself. Where nothing changes, the same objects are handed back,
 * so that callers can compare by identity.
 */
import { mergeEntries } from '../lib/mergeLists'
import { isLaterStamp, toInstant } from '../lib/mergeStamp'
import type { Task, TaskLists } from '../tasks'
import type { SyncData } from './merge/syncData'
import {
  followRetiredChain,
  isValidRetirement,
  type RetiredTaskMap,
  redirectRetiredTasks,
  withContentOf,
} from './retiredIds'

// What syncs make of retired ids, and of the lists in which they still stand.

type Tombstones = Record<string, string>

/** Both sides come to the same successor. */
export function mergeRetiredTaskIds(one: RetiredTaskMap, other: RetiredTaskMap): RetiredTaskMap {
  const { merged } = mergeEntries(one, other, (own, theirs) => {
    // With one invalid side the other is taken; if both are invalid, the filter below drops the
    // entry.
    if (!isValidRetirement(own) || !isValidRetirement(theirs)) return isValidRetirement(own) ? own : theirs
    if (isLaterStamp(own.retiredAt, theirs.retiredAt)) return own
    // At equal stamps the greater successor wins, whichever side it is on, so the order of the
    // arguments doesn't matter.
    return isLaterStamp(theirs.retiredAt, own.retiredAt) || theirs.successor > own.successor ? theirs : own
  })
  return Object.fromEntries(Object.entries(merged).filter(([, entry]) => isValidRetirement(entry)))
}

/** A retirement counts as long as its successor's deletion does. */
export function pruneRetiredTaskIds(map: RetiredTaskMap, fence: Date, tombstones: (Tombstones | undefined)[]) {
  // A stamp exactly at the fence still counts as fresh.
  const isFresh = (instant: string | undefined) => toInstant(instant) >= fence.getTime()
  const entries = Object.entries(map)
  const kept = entries.filter(
    ([, entry]) =>
      isValidRetirement(entry) &&
      (isFresh(entry.retiredAt) || tombstones.some(deleted => isFresh(deleted?.[entry.successor]))),
  )
  return kept.length === entries.length ? map : Object.fromEntries(kept)
}

type RedirectedLists = Pick<TaskLists, 'tasks' | 'unscheduledTasks' | 'recycleBin'>

/** A copy that is newer than its successor in another list takes the successor's place, and stays where it is. */
function withMovedCopies(lists: RedirectedLists, map: RetiredTaskMap): RedirectedLists {
  // An id that stands in several lists is remembered by its last place, the recycle bin coming
  // after the others.
  const placed = new Map<string, { task: Task; place: string }>()
  for (const [place, list] of Object.entries(lists))
    for (const task of list) placed.set(String(task.id), { task, place })
  const latest = new Map<string, Task>()
  for (const id of Object.keys(map)) {
    const successorId = followRetiredChain(map, id) ?? ''
    const [copy, successor] = [placed.get(id), placed.get(successorId)]
    // Pairs within one list are left to `redirectRetiredTasks`. A copy in the recycle bin never
    // displaces its successor.
    if (!copy || !successor || copy.place === successor.place || copy.place === 'recycleBin') continue
    // Several old ids may lead to one successor; the newest of their copies wins. At equal stamps
    // the successor stays.
    const rival = latest.get(successorId) ?? successor.task
    if ((copy.task.lastModified ?? '') > (rival.lastModified ?? '')) latest.set(successorId, copy.task)
  }
  if (latest.size === 0) return lists
  // Keyed by the copy itself, since its replacement bears the successor's id.
  const moved = new Map(
    [...latest].map(([id, copy]) => [copy, withContentOf(placed.get(id)?.task ?? copy, copy)] as const),
  )
  // The old successors have to go before the copies are swapped: afterwards both bear the same id,
  // and the filter would remove both.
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
  // This has to come before the folding, which looks for a successor's content in its own list
  // alone and would drop a newer copy along with what was typed into it.
  const lists = withMovedCopies({ tasks, unscheduledTasks, recycleBin }, map)
  // The recycle bin counts too: a copy whose successor lies there is folded away instead of coming
  // back.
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
  // The recycle bin is left out, so a task whose successor has been deleted is not reported as
  // renamed.
  const [ago, now] = [before, after].map(
    ({ tasks, unscheduledTasks }) =>
      new Set(([tasks, unscheduledTasks].flat() as Task[]).map(task => String(task?.id))),
  ) as [Set<string>, Set<string>]
  return ids.flatMap(id => {
    const successor = followRetiredChain(map, id)
    // With x retired into z, x has to be there before and gone after, and z has to be there after.
    return successor && ago.has(id) && !now.has(id) && now.has(successor) ? [{ id, successor }] : []
  })
}

/** The planner's data without retired tasks. */
export function withoutRetired(data: SyncData): SyncData {
  const { tasks, unscheduledTasks, recycleBin, retiredTaskIds } = data as Partial<RedirectedLists> & SyncData
  if (!tasks || !unscheduledTasks || !recycleBin || !retiredTaskIds) return data
  const lists = redirectRetiredTaskLists({ tasks, unscheduledTasks, recycleBin }, retiredTaskIds as RetiredTaskMap)
  // Compares by identity, which works because lists without a change come back as they were.
  const isSame = Object.entries(lists).every(([place, list]) => data[place] === list)
  return isSame ? data : { ...data, ...lists }
}
