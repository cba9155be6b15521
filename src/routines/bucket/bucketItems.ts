import { localTimestampWithOffset } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import { defaultTaskColor } from '../../lib/taskColors'
import { usualMinutes } from '../../lib/usualMinutes'
import type { BucketId, Task, TaskId } from '../../tasks'

// The ideas of the bucket list are inbox tasks with a mark. Their order is that of the inbox.

/** The items of one list: open ones first. */
export function bucketItems(inbox: Task[], bucket: BucketId, isVisible: (task: Task) => boolean) {
  const items = inbox.filter(task => task.bucketId === bucket && !task.archived && isVisible(task))
  return { open: items.filter(task => !task.completed), done: items.filter(task => task.completed) }
}

export const newBucketItem = (title: string, bucket: BucketId, owner: string | null, now: Date): Task => ({
  id: crypto.randomUUID(),
  title,
  duration: usualMinutes,
  color: defaultTaskColor,
  completed: false,
  isAllDay: false,
  notes: '',
  subtasks: [],
  priority: 0,
  bucketId: bucket,
  ...(owner && { assignedUserSyncIds: [owner] }),
  lastModified: now.toISOString(),
})

/** Moves an item to where another one stands: down, it comes behind that one, and up, before it. */
export function withItemAt(inbox: Task[], id: TaskId | undefined, target: TaskId | undefined): Task[] {
  const [from, to] = [id, target].map(wanted => inbox.findIndex(task => task.id === wanted))
  const item = inbox[from ?? -1]
  if (!item || to === undefined || to < 0 || from === to) return inbox
  return inbox.filter(task => task !== item).toSpliced(to, 0, item)
}

export function toggledItem({ completedAt, ...item }: Task, now: Date): Task {
  const completed = !item.completed
  const lastModified = stampAfter(now, item.lastModified)
  return { ...item, completed, ...(completed && { completedAt: localTimestampWithOffset(now) }), lastModified }
}

export const inOtherList = (item: Task, now: Date): Task => ({
  ...item,
  bucketId: item.bucketId === 'b1' ? 'b2' : 'b1',
  lastModified: stampAfter(now, item.lastModified),
})
