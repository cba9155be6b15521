import { stampAfter, toInstant } from '../../lib/mergeStamp'
import { type RecycleBinEntry, stripBucket, type Task, toBinEntry } from '../../tasks'
import type { VaultLists } from './passTypes'

/** What becomes of a task: another version of it, or nothing. */
export interface TaskChanges {
  changed: ReadonlyMap<Task, Task | null>
  added: readonly Task[]
  /** Words of theirs have no line any more, but another task has their id. */
  displaced: readonly Task[]
  /** They leave the recycle bin. */
  restored: ReadonlySet<RecycleBinEntry>
  now: Date
}

/** The lists with these changes. A task stays where it is, unless it has got a date or lost it. */
export function changedLists({ tasks, unscheduledTasks, recycleBin }: VaultLists, changes: TaskChanges): VaultLists {
  const { changed, added, displaced, restored, now } = changes
  const moved = new Map<Task, Task>()
  const changeList = (list: Task[], isDay: boolean) => {
    if (changed.size === 0) return list
    return list.flatMap(task => {
      const next = changed.get(task)
      if (next === undefined) return [task]
      if (next && Boolean(next.date) !== isDay && Boolean(task.date) === isDay) {
        // A merge keeps a task in the list to which it came last.
        moved.set(task, {
          ...stripBucket(next),
          lastModified: stampAfter(new Date(next.lastModified ?? 0), task.lastModified, 1000),
        })
        return []
      }
      return next ? [next] : []
    })
  }
  const [days, inbox] = [changeList(tasks, true), changeList(unscheduledTasks, false)]
  const arriving = [...moved.values(), ...added]
  const withArriving = (list: Task[], isDay: boolean) => {
    const own = arriving.filter(task => Boolean(task.date) === isDay)
    return own.length > 0 ? [...list, ...own] : list
  }
  const entries = displaced.map(task => {
    const { importSource: _, ...copy } = { ...task, id: `${task.id}-${toInstant(task.lastModified)}` }
    return toBinEntry(copy, task.date ? 'calendar' : 'inbox', now)
  })
  return {
    tasks: withArriving(days, true),
    unscheduledTasks: withArriving(inbox, false),
    recycleBin:
      entries.length + restored.size > 0
        ? [...recycleBin.filter(entry => !restored.has(entry)), ...entries]
        : recycleBin,
  }
}
