import { lazily } from '../../lib/lazily'
import { listFilter } from '../../lib/longLists'
import { toInstant } from '../../lib/mergeStamp'
import type { Task } from '../../tasks'
import { mergeDeferrals, mergePlanTrail, samePlanTrail } from '../planHistory'
import { isObsidianTombstoned, type TombstoneMap } from './tombstones'

// How merged lists enter the planner: with what only this device knows.

const ownFields = ['archived', 'originalPlan', 'starredDate'] as const

function withOwnFields(task: Task, own: Task): Task {
  // In the archive, nobody would look for a task that was opened again elsewhere.
  const isKept = (field: (typeof ownFields)[number]) => field !== 'archived' || task.completed !== false
  const carried = ownFields.filter(field => task[field] === undefined && own[field] !== undefined && isKept(field))
  const deferrals = mergeDeferrals(task.deferrals, own.deferrals)
  const planTrail = mergePlanTrail(task.planTrail, own.planTrail)
  const hasSameTrail = samePlanTrail(task.planTrail, planTrail)
  if (carried.length === 0 && deferrals === (task.deferrals || undefined) && hasSameTrail) return task
  const { deferrals: _, ...rest } = task
  return {
    ...rest,
    ...Object.fromEntries(carried.map(field => [field, own[field]])),
    ...(deferrals && { deferrals }),
    ...(!hasSameTrail && { planTrail }),
  }
}

export function carryLocalTaskFields(incoming: Task[], localTasks: Task[]): Task[] {
  // Of all years, nearly none.
  const newIds = new Set(incoming.filter((task, index) => task !== localTasks[index]).map(({ id }) => String(id)))
  if (newIds.size === 0) return incoming
  const ownTasks = new Map(localTasks.filter(({ id }) => newIds.has(String(id))).map(task => [String(task.id), task]))
  return incoming.map(task => {
    const own = ownTasks.get(String(task.id))
    return own && own !== task ? withOwnFields(task, own) : task
  })
}

interface IncomingRules {
  /** Deleted tasks, whenever that was. */
  tombstones: TombstoneMap
  deletedObsidianKeys?: TombstoneMap
  /** The ids of all lists that came in. */
  excludedIds: ReadonlySet<string>
  /** An item that is older than this, and comes from the synced data, was deleted elsewhere. */
  horizon?: string
  /** Whether the synced data can hold the item. */
  isGoverned?(item: Task): boolean
}

const comesFromOutside = ({ _native, imported, _intentKey, importSource }: Task) =>
  Boolean(_native || imported || _intentKey) || importSource === 'obsidian'
const fromOutside = listFilter(comesFromOutside)

/** Puts behind a merged list those of the planner's items that no shared copy can hold, such as calendar events. */
export function addIncomingItems(merged: Task[], present: Task[], rules: IncomingRules): Task[] {
  const { tombstones, deletedObsidianKeys = {}, horizon, isGoverned = item => !item._native } = rules
  const ids = lazily(() => new Set(merged.map(({ id }) => String(id))))
  const added = fromOutside(present).filter(item => {
    const id = String(item.id)
    if (ids().has(id) || rules.excludedIds.has(id) || Object.hasOwn(tombstones, id)) return false
    const changedAt = toInstant(item.lastModified)
    if (isGoverned(item) && changedAt > 0 && changedAt < toInstant(horizon)) return false
    return item.importSource !== 'obsidian' || !isObsidianTombstoned(deletedObsidianKeys, id, item.lastModified)
  })
  return added.length > 0 ? [...merged, ...added] : merged
}
