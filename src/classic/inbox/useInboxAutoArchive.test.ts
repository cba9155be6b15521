/*
 * Checks the pure function that archives old completed tasks, without the hook around it. A fixed
 * clock and one shared inbox, in which each task stands for one rule, make the expected ids exact.
 */
import { expect, it } from 'vitest'
import type { Task } from '../../tasks'
import { withOldTasksArchived } from './useInboxAutoArchive'

/**
 * With 14 days the limit is 6 June at 12:00: the task of 5 June falls before it, the one of 7 June
 * doesn't.
 */
const now = new Date('2025-06-20T12:00:00+02:00')
/**
 * The extra fields are spread last, so they can override the defaults, as the reopened task does
 * with completed.
 */
const done = (id: string, completedAt: string | undefined, more: Partial<Task> = {}): Task => ({
  id,
  title: id,
  completed: true,
  completedAt,
  ...more,
})
const plan = (id: string, status: 'active' | 'archived') => ({ id, title: id, status, createdAt: '', updatedAt: '' })
const projects = [plan('house', 'active'), plan('garden', 'archived')]
/**
 * An undated task can't be old, as its date doesn't parse. Of those with archived false, doneAnew
 * was last changed within a day of its completion and counts as untouched; broughtBackNow was
 * changed 15 days later and stays.
 */
const inbox = [
  done('old', '2025-06-05T12:00:00+02:00'),
  done('recent', '2025-06-07T12:00:00+02:00'),
  done('undated', undefined),
  done('reopened', '2025-06-05T12:00:00+02:00', { completed: false }),
  done('broughtBack', '2025-06-05T12:00:00+02:00', { archived: false }),
  done('doneAnew', '2025-06-05T12:00:00+02:00', { archived: false, lastModified: '2025-06-05T10:00:00.345Z' }),
  done('broughtBackNow', '2025-06-05T12:00:00+02:00', { archived: false, lastModified: '2025-06-20T10:00:00Z' }),
  done('ofProject', '2025-06-05T12:00:00+02:00', { projectId: 'house' }),
  done('ofArchivedProject', '2025-06-05T12:00:00+02:00', { projectId: 'garden' }),
  done('bucket', '2025-06-05T12:00:00+02:00', { bucketId: 'b1' }),
]

it('archives what was done long ago, and nothing else', () => {
  const archived = withOldTasksArchived(inbox, 14, now, projects).filter(task => task.archived)
  expect(archived.map(({ id }) => id)).toEqual(['old', 'doneAnew', 'ofArchivedProject'])
  // Compares by identity: the hook relies on getting the same array back to know that nothing
  // changed.
  expect(withOldTasksArchived(inbox, 0, now, projects)).toBe(inbox)
  // What a user doesn't see stays as it is.
  expect(withOldTasksArchived(inbox, 14, now, projects, () => false)).toBe(inbox)
  expect(withOldTasksArchived(inbox, 30, now, projects)).toBe(inbox)
})

it('leaves an edit that another device has made since the later one', () => {
  const known = done('tea', '2025-06-05T12:00:00+02:00', { lastModified: '2025-06-05T10:00:00.123Z' })
  // The completion is at 10:00:00.000Z, earlier than the last change at .123, so the stamp moves
  // just one millisecond past that change, to .124.
  expect(withOldTasksArchived([known], 14, now, projects)).toEqual([
    { ...known, archived: true, lastModified: '2025-06-05T10:00:00.124Z' },
  ])
})
