import { isMap } from '../../lib/isMap'
import { type DailyNote, type DailyNotes, hasOwnWords, type RecycleBinEntry, type Task } from '../../tasks'
import type { SyncData } from './syncData'
import { isObsidianTombstoned, type TombstoneMap } from './tombstones'

// What has gone from the notes vault, also where only the planner's own data arrive.

const places = { tasks: 'calendar', unscheduledTasks: 'inbox' } as const

/** A text that came out of the vault has no words of its own. */
function withoutDeletedNotes(notes: DailyNotes, deletedKeys: TombstoneMap): DailyNotes {
  const gone = Object.entries(notes).filter(
    ([date, note]) => note.fromObsidian && !note.deleted && isObsidianTombstoned(deletedKeys, date, note.lastModified),
  )
  if (gone.length === 0) return notes
  const markers = gone.map(([date]): [string, DailyNote] => [
    date,
    { text: '', lastModified: deletedKeys[date], deleted: true, fromObsidian: true },
  ])
  return { ...notes, ...Object.fromEntries(markers) }
}

/**
 * The data without tasks whose lines have gone from the vault. Those with words of their own can be found in the recycle
 * bin, which is the same one on every device.
 */
export function withoutDeletedVaultTasks<Data extends SyncData>(data: Data): Data {
  const deletedKeys = data.deletedObsidianKeys as TombstoneMap | undefined
  if (!isMap(deletedKeys) || Object.keys(deletedKeys).length === 0) return data
  const settled: SyncData = { ...data }
  const binned: RecycleBinEntry[] = []
  for (const [place, deletedFrom] of Object.entries(places)) {
    const tasks = Array.isArray(data[place]) ? (data[place] as Task[]) : []
    const gone = tasks.filter(
      task => task.importSource === 'obsidian' && isObsidianTombstoned(deletedKeys, String(task.id), task.lastModified),
    )
    if (gone.length === 0) continue
    settled[place] = tasks.filter(task => !gone.includes(task))
    for (const task of gone.filter(hasOwnWords)) {
      const deletedAt = deletedKeys[String(task.id)]
      binned.push({ ...task, _deletedFrom: deletedFrom, deletedAt, lastModified: deletedAt })
    }
  }
  if (binned.length > 0) settled.recycleBin = [...((data.recycleBin ?? []) as RecycleBinEntry[]), ...binned]
  if (isMap(data.dailyNotes))
    settled.dailyNotes = withoutDeletedNotes(data.dailyNotes as unknown as DailyNotes, deletedKeys)
  return Object.keys(settled).every(key => settled[key] === data[key]) ? data : (settled as Data)
}
