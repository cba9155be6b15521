import { readText, writeText } from '../platform/localStore'
import { setAside } from '../platform/setAside'
import { type RetiredTaskMap, recordRetirements, redirectRetiredTasks } from '../sync'
import type { Task, TombstoneMap } from '../tasks'
import { blockTaskId, legacyTaskId } from './grammar/vaultTaskIds'

// A vault task held without a block id can be a second copy of one that has it. Such a copy is retired into the other,
// so that the line shows once.

const retiredTaskIdsKey = 'dar-adarave-retired-task-ids'
const deletedTaskIdsKey = 'dar-adarave-deleted-task-ids'
const epoch = new Date(0).toISOString()

/** Retired id to successor id. */
type Successors = Map<string, string>

const isCopyWithoutBlock = (task: Task) => task.importSource === 'obsidian' && !task.obsidianBlockId

/** Whether the id is the one that the task's line had before lines got block references. */
function hasLegacyId({ id, obsidianRawTitle }: Task): boolean {
  const date = String(id).match(/^obsidian-(\d{4}-\d\d-\d\d)-/)?.[1]
  return date !== undefined && typeof obsidianRawTitle === 'string' && id === legacyTaskId(date, obsidianRawTitle)
}

/** The task with the block reference that a copy's own title names. */
function legacyBlockSuccessor(task: Task): string | null {
  const blockId = String(task.obsidianRawTitle ?? '').match(/\s\^tl-([0-9a-z]{8})$/)?.[1]
  return blockId && isCopyWithoutBlock(task) && hasLegacyId(task) ? blockTaskId(blockId) : null
}

/** By legacy id the one task that records it; an id that several record says nothing. */
function legacyClaims(tasks: Task[]): Successors {
  const claims = tasks.filter(task => task.obsidianBlockId && task.obsidianLegacyId)
  const ids = claims.map(task => String(task.obsidianLegacyId))
  const isClaimedOnce = (id: string) => ids.indexOf(id) === ids.lastIndexOf(id)
  return new Map(
    claims.map(task => [String(task.obsidianLegacyId), String(task.id)] as const).filter(([id]) => isClaimedOnce(id)),
  )
}

const withoutBlockReference = (title: string, successor: string) =>
  title.replace(new RegExp(` \\^${successor.replace('obsidian-', '')}(?=\\s|$)`), '')

interface MigratedLists {
  tasks: Task[]
  unscheduledTasks: Task[]
  derived: Successors
}

function migrateLegacyObsidianIds(tasks: Task[], unscheduledTasks: Task[]): MigratedLists {
  const all = [...tasks, ...unscheduledTasks]
  const copies = all.filter(task => isCopyWithoutBlock(task) && hasLegacyId(task))
  const derived: Successors = new Map()
  if (copies.length === 0) return { tasks, unscheduledTasks, derived }

  const liveIds = new Set(all.map(task => String(task.id)))
  const claims = legacyClaims(all)
  for (const task of copies) {
    const named = legacyBlockSuccessor(task)
    const successor = named && liveIds.has(named) ? named : claims.get(String(task.id))
    if (successor) derived.set(String(task.id), successor)
  }
  if (derived.size === 0) return { tasks, unscheduledTasks, derived }

  const retirements = Object.fromEntries([...derived].map(([id, successor]) => [id, { retiredAt: epoch, successor }]))
  const migrate = (list: Task[]) => {
    const named = list.map(task => {
      const successor = derived.get(String(task.id))
      return successor ? { ...task, title: withoutBlockReference(task.title, successor) } : task
    })
    return redirectRetiredTasks(named, retirements, liveIds)
  }
  return { tasks: migrate(tasks), unscheduledTasks: migrate(unscheduledTasks), derived }
}

/** A map that can't be read begins anew once it is set aside; one that can't be written stays as it is. */
function changeStoredMap<M extends object>(key: string, change: (map: M) => M): void {
  let map = {} as M
  try {
    map = JSON.parse(readText(key) ?? '{}') ?? map
  } catch {
    if (!setAside(key)) return
  }
  try {
    writeText(key, JSON.stringify(change(map)))
  } catch (error) {
    console.error('Error saving data:', key, error)
  }
}

/** Tells the other devices that the copies are gone, and what took their place. */
function recordLegacyIdRetirement(derived: Successors, now: Date): void {
  if (derived.size === 0) return
  const retiredAt = now.toISOString()
  changeStoredMap<RetiredTaskMap>(retiredTaskIdsKey, map =>
    [...derived].reduce((recorded, [id, successor]) => recordRetirements(recorded, [id], successor, retiredAt), map),
  )
  const tombstones = Object.fromEntries([...derived.keys()].map(id => [id, retiredAt]))
  changeStoredMap<TombstoneMap>(deletedTaskIdsKey, map => ({ ...map, ...tombstones }))
}

/** For freshly loaded lists. */
export function migrateLegacyIdsOnLoad(tasks: Task[], unscheduledTasks: Task[], now: Date): MigratedLists {
  const migrated = migrateLegacyObsidianIds(tasks, unscheduledTasks)
  recordLegacyIdRetirement(migrated.derived, now)
  return migrated
}
