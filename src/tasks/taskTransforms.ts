import { stampAfter } from '../lib/mergeStamp'
import { wasRenamed } from './lineTitles'
import type { BucketId, RecycleBinEntry, Task } from './records'

// How a record changes when it moves between the day, the inbox, the buckets and the recycle bin.

/** A merge keeps a record in the list where it was changed last: a move has to be later than every earlier change. */
export const moveStamp = (record: { lastModified?: string }, now: Date) => stampAfter(now, record.lastModified, 1000)

/** The inbox form of a scheduled task. */
export function toInboxRecord({ obsidianClearedTime, ...task }: Task, now: Date): Task {
  return {
    ...task,
    ...(task.importSource === 'obsidian' && task.startTime && { obsidianClearedTime: String(task.startTime) }),
    startTime: null,
    date: null,
    isAllDay: false,
    priority: task.priority ?? 0,
    lastModified: moveStamp(task, now),
  }
}

/** The day form of an inbox task. */
export function toDayRecord(task: Task, plan: Partial<Task> & { date: string; startTime: string }, now: Date): Task {
  const { priority, deadline, ...rest } = stripBucket(task)
  return { ...rest, ...plan, lastModified: moveStamp(task, now) }
}

export function toBinEntry(task: Task, deletedFrom: 'inbox' | 'calendar', now: Date): RecycleBinEntry {
  const deletedAt = moveStamp(task, now)
  return { ...task, _deletedFrom: deletedFrom, deletedAt, lastModified: deletedAt }
}

const colorOfLines = 'bg-purple-600'

/** What a task that stands in a note would lose with its line: all else can be read there. */
export const hasOwnWords = (task: Task): boolean =>
  // In a project's note, it is the project of all tasks.
  Boolean(task.notes?.trim() || task.subtasks?.length || (task.projectId && !task.obsidianNotePath)) ||
  Boolean(task.color && task.color !== colorOfLines) ||
  // The planner has brought its line there, and the note may have gone before that.
  Boolean(task.obsidianPlaced || task.obsidianMoved) ||
  wasRenamed(task)

/**
 * A deleted task as it returns to its list. Devices that know only its tombstone forget an instant up to 5 s older than
 * the record, so the record has to be newer than that.
 */
export function restoredRecord(
  { _deletedFrom, _notesOf, _leftVault, deletedAt, ...task }: RecycleBinEntry,
  now: Date,
  tombstone?: string,
) {
  const afterBin = new Date(stampAfter(now, deletedAt ?? task.lastModified, 1000))
  return { ...task, lastModified: stampAfter(afterBin, tombstone, 5001) } satisfies Task
}

// Buckets: the two lists beside the inbox

const isBucketId = (bucket: unknown): bucket is BucketId => bucket === 'b1' || bucket === 'b2'

export const isMainInboxTask = (task: Pick<Task, 'bucketId'>) => !task.bucketId

export const stripBucket = ({ bucketId, ...task }: Task): Task => task

export function moveIntoBucket({ deadline, priority, ...task }: Task, bucket: string, now: Date): Task {
  return { ...task, bucketId: isBucketId(bucket) ? bucket : 'b1', lastModified: stampAfter(now, task.lastModified) }
}

export function moveOutOfBucket(task: Task, now: Date): Task {
  const { deadline, ...rest } = stripBucket(task)
  return { ...rest, priority: 0, lastModified: stampAfter(now, task.lastModified) }
}

/** For a task that is open again: in the archive nobody would look for it. */
export const outOfArchive = ({ archived }: Task): Pick<Task, 'archived'> => (archived ? { archived: false } : {})
