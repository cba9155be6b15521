import { lazily } from '../../lib/lazily'
import { listFilter } from '../../lib/longLists'
import { oncePerRecord } from '../../lib/oncePerRecord'
import { followRetiredChain, isObsidianTombstoned } from '../../sync'
import type { RecycleBinEntry, Task } from '../../tasks'
import type { FoldInput, FoldSettings } from './passTypes'

// The planner's tasks as the notes' lines know them: by their ids.

/** One that the planner had given a line is known by it again, also after the vault was disconnected meanwhile. */
const isOfLine = ({ id, importSource }: Task) => importSource === 'obsidian' || /^obsidian-tl-\w{8}$/.test(String(id))
const filterVaultTasks = listFilter(isOfLine)
const vaultTasksOf = oncePerRecord((tasks: Task[]) => filterVaultTasks(tasks))

/** Whether it stands in the vault of somebody else. */
export const isOfOthers = ({ obsidianPerson }: Task, { others }: Pick<FoldSettings, 'others'>): boolean =>
  Boolean(obsidianPerson && others?.has(String(obsidianPerson)))

export interface PlannerTasks {
  live: ReadonlyMap<string, Task>
  binned: ReadonlyMap<string, RecycleBinEntry>
  /** When its line was deleted here or in another vault. */
  lineDeletedAt(id: string): string | undefined
  /** When a task of this id was last deleted, or changed: an id can pass from one line to another. */
  lastKnownAt(id: string): string | undefined
  /** When it was deleted for good, if a line stood then that the planner itself had written. */
  leftOwnLineAt(id: string): string | undefined
  /** Whether it was in the notes, not in the planner, that somebody has deleted it. */
  wentWithLine(entry: RecycleBinEntry): boolean
  /** When another id took its place. */
  givenUpAt(id: string): string | undefined
  /** Whether it goes on as a series: its line, which still stands, has no task any more. */
  isSeries(id: string): boolean
  /** What became of an id since; null when it must not be given again. */
  present(id: string): string | null
  /** Two people may write the same line into their notes of a day: where somebody else's has the id, this vault's has its own. */
  ownId(id: string): string
}

export type PlannerLists = Pick<
  FoldInput,
  | 'tasks'
  | 'unscheduledTasks'
  | 'recycleBin'
  | 'recurringTasks'
  | 'deletedObsidianKeys'
  | 'deletedTaskIds'
  | 'retiredTaskIds'
  | 'settings'
>

export function plannerTasks(input: PlannerLists): PlannerTasks {
  const { tasks, unscheduledTasks, recycleBin, recurringTasks } = input
  const { deletedObsidianKeys, deletedTaskIds, retiredTaskIds, settings } = input
  const byId = <T extends Task>(list: T[]) => new Map(list.map(task => [String(task.id), task]))
  const idsOfOthers = new Set<string>()
  function ownOf<T extends Task>(list: T[]): T[] {
    const all = vaultTasksOf(list) as T[]
    if (!settings.others?.size) return all
    const isTheirs = (task: T) => isOfOthers(task, settings)
    for (const { id, obsidianLegacyId } of all.filter(isTheirs))
      idsOfOthers.add(String(id)).add(String(obsidianLegacyId))
    return all.filter(task => !isTheirs(task))
  }
  const live = byId([...ownOf(unscheduledTasks), ...ownOf(tasks)])
  const binned = byId(ownOf(recycleBin))
  const wentWithLine = ({ id, deletedAt }: RecycleBinEntry) =>
    isObsidianTombstoned(deletedObsidianKeys, String(id), deletedAt)
  // The line of a task that has got a reference may still lack it here.
  const withReference = new Map<string, string>()
  for (const [id, { obsidianLegacyId }] of live) if (obsidianLegacyId) withReference.set(String(obsidianLegacyId), id)
  /** Of tasks that were made here, and got another id with their line. */
  const placedIds = lazily(
    () =>
      new Set(
        Object.entries(retiredTaskIds).flatMap(([former, now]) =>
          now && !former.startsWith('obsidian-') ? now.successor : [],
        ),
      ),
  )
  const presentIdOf = (id: string) => followRetiredChain(retiredTaskIds, id) ?? id
  const seriesIds = lazily(
    () => new Set(recurringTasks.flatMap(({ madeOf }) => (madeOf ? presentIdOf(madeOf.id) : []))),
  )
  return {
    live,
    binned,
    lineDeletedAt: id => deletedObsidianKeys[id],
    lastKnownAt: id =>
      [deletedObsidianKeys[id], deletedTaskIds[id], live.get(id)?.lastModified]
        .filter(at => at !== undefined)
        .sort()
        .at(-1),
    leftOwnLineAt: id => (deletedTaskIds[id] && placedIds().has(id) ? deletedTaskIds[id] : undefined),
    wentWithLine,
    givenUpAt: id => {
      const retired = retiredTaskIds[id]
      return retired && followRetiredChain(retiredTaskIds, id) !== id ? retired.retiredAt : undefined
    },
    isSeries: id => seriesIds().has(presentIdOf(id)),
    present(id) {
      // Asked of each line several times, and few have got another id.
      const last = retiredTaskIds[id] ? followRetiredChain(retiredTaskIds, id) : null
      if (!last && (!withReference.has(id) || live.has(id))) return id
      const successor = last ?? withReference.get(id)
      if (!successor || successor === id || live.has(successor)) return successor ?? id
      const entry = binned.get(successor)
      return !entry ? id : wentWithLine(entry) ? null : successor
    },
    ownId(id) {
      if (!settings.others?.size || live.has(id)) return id
      const own = `${id}-${settings.viewer}`
      // Also when the other one has gone by now.
      return idsOfOthers.has(id) || live.has(own) || binned.has(own) || retiredTaskIds[own] ? own : id
    },
  }
}
