import { noteRetirements, redirectRetiredTasks } from '../sync'
import type { Task } from '../tasks'
import { blockTaskId, legacyTaskId } from '../vaultText/grammar/vaultTaskIds'

// A vault task held without a block id can be a second copy of one that has it. Such a copy is retired into the other,
// so that the line shows once.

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

/** Two people may have written the same line. */
const idInVault = (id: unknown, { obsidianPerson = '' }: Task) => `${obsidianPerson} ${id}`

/** By legacy id the one task that records it; an id that several record says nothing. */
function legacyClaims(tasks: Task[]): Successors {
  const claims = tasks
    .filter(task => task.obsidianBlockId && task.obsidianLegacyId)
    .map(task => [idInVault(task.obsidianLegacyId, task), String(task.id)] as const)
  const ids = claims.map(([id]) => id)
  return new Map(claims.filter(([id]) => ids.indexOf(id) === ids.lastIndexOf(id)))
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
    const successor = named && liveIds.has(named) ? named : claims.get(idInVault(task.id, task))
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

/** For freshly loaded lists. */
export function migrateLegacyIdsOnLoad(tasks: Task[], unscheduledTasks: Task[], now: Date): MigratedLists {
  const migrated = migrateLegacyObsidianIds(tasks, unscheduledTasks)
  const retiredAt = now.toISOString()
  noteRetirements([...migrated.derived].map(([id, successor]) => ({ id, successor, retiredAt })))
  return migrated
}
