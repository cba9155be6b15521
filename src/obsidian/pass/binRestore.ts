/*
 * Brings deleted vault tasks back when a line read from the vault still carries their id. Entries
 * whose task the planner already has are dropped from the bin first. The others are matched with
 * the lines by id, and each match yields one task made of the line and its entry, which replaces
 * the line's task in the calendar or inbox list. Lists that nothing touches are returned as the
 * same arrays.
 */
import { toInstant } from '../../lib/mergeStamp'
import type { RecycleBinEntry, Task } from '../../tasks'
import type { RestoredTask } from './passTypes'

// A task can't stay deleted here while its line stands in the vault.

const binRestoreFields = [
  'notes',
  'subtasks',
  'color',
  'duration',
  'priority',
  'deadline',
  'date',
  'startTime',
  'isAllDay',
  'projectId',
  'assignedUserSyncIds',
  'archived',
  'completedAt',
] as const

export function binRestoreNoteLine(date: string | null): string {
  const place = date ? `${date} daily note` : 'Obsidian vault'
  return `Restored from the recycle bin. This task's line still exists in your ${place}. Delete the line in Obsidian to remove it.`
}

/**
 * A task that is deleted and restored again gets the sentence once, and empty notes get no blank
 * line before it.
 */
export const withNotesLine = (notes: string | undefined, line: string) =>
  notes?.includes(line) ? notes : [notes, line].filter(Boolean).join('\n')

const isOfVault = ({ importSource }: Task) => importSource === 'obsidian'

interface BinRestoreInput {
  recycleBin: RecycleBinEntry[]
  /** What was read from lines. */
  scheduledTasks: Task[]
  inboxTasks: Task[]
  /** The ids of the vault tasks that the planner has. */
  liveIds?: ReadonlySet<string>
  nowMs: number
}

interface BinRestoreResult extends Pick<BinRestoreInput, 'recycleBin' | 'scheduledTasks' | 'inboxTasks'> {
  restored: RestoredTask[]
  superseded: Pick<Task, 'id' | 'title'>[]
}

function restoredTask(line: Task, entry: RecycleBinEntry, nowMs: number): { task: Task; dateStr: string | null } {
  // Without a file's date, an id such as obsidian-2026-03-04-x still gives 2026-03-04.
  const date = line.obsidianFileDate ?? String(line.id).match(/^obsidian-(\d{4}-\d\d-\d\d)/)?.[1] ?? line.date
  const dateStr = typeof date === 'string' && !line.obsidianNotePath ? date : null
  // Null counts as a value: an entry with `date: null` clears the line's date, while an undefined
  // field leaves what the line says.
  const kept = binRestoreFields.filter(field => entry[field] !== undefined)
  // At least a second past both the deletion and the last edit, even if another clock ran ahead:
  // deleted at 10:00:05 and restored at 10:00:00 gives 10:00:06.
  const latest = Math.max(nowMs, (toInstant(entry.deletedAt) || 0) + 1000, (toInstant(entry.lastModified) || 0) + 1000)
  const task = {
    ...line,
    ...Object.fromEntries(kept.map(field => [field, entry[field]])),
    completed: Boolean(line.completed || entry.completed),
    notes: withNotesLine(entry.notes, binRestoreNoteLine(dateStr)),
    lastModified: new Date(latest).toISOString(),
  }
  return { task, dateStr }
}

export function restoreBinnedVaultTasks(input: BinRestoreInput): BinRestoreResult {
  const { recycleBin, scheduledTasks, inboxTasks, liveIds, nowMs } = input
  const superseded = recycleBin.filter(entry => isOfVault(entry) && liveIds?.has(String(entry.id)))
  const lines = new Map<string, Task>()
  for (const task of [...scheduledTasks, ...inboxTasks]) {
    lines.set(String(task.id), task)
    if (task.obsidianLegacyId) lines.set(String(task.obsidianLegacyId), task)
  }
  const returned = new Map<Task, { entry: RecycleBinEntry; task: Task; dateStr: string | null }>()
  const kept = recycleBin.filter(entry => {
    if (superseded.includes(entry)) return false
    const line = isOfVault(entry) ? lines.get(String(entry.id)) : undefined
    // A line brings back one entry. Another one for it, say under its legacy id, stays in the bin.
    if (!line || returned.has(line)) return true
    returned.set(line, { entry, ...restoredTask(line, entry, nowMs) })
    return false
  })

  /** In the order of the lines, each in the list that it was deleted from. */
  const listOf = (place: 'calendar' | 'inbox') =>
    [scheduledTasks, inboxTasks].flatMap((list, index) =>
      list.flatMap(line => {
        const back = returned.get(line)
        // An entry that doesn't tell its list leaves the task in the one its line was read into.
        const own = back?.entry._deletedFrom ?? (index === 0 ? 'calendar' : 'inbox')
        return own === place ? [back?.task ?? line] : []
      }),
    )
  // Superseded entries shorten the bin without touching the lists, so the bin is compared by
  // itself.
  const isSame = returned.size === 0
  return {
    recycleBin: kept.length === recycleBin.length ? recycleBin : kept,
    scheduledTasks: isSame ? scheduledTasks : listOf('calendar'),
    inboxTasks: isSame ? inboxTasks : listOf('inbox'),
    restored: [...returned.values()].map(({ task, dateStr }) => ({ id: task.id, title: task.title, dateStr })),
    superseded: superseded.map(({ id, title }) => ({ id, title })),
  }
}
