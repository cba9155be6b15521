/*
 * Moves one record between its day, inbox, bin and bucket forms and compares the whole result, so
 * that a lost field or a wrong stamp shows. The record was last changed by a clock ahead of `now`,
 * so each new stamp has to build on the record's own.
 */
import { describe, expect, it } from 'vitest'
import type { Task } from './records'
import {
  moveIntoBucket,
  moveOutOfBucket,
  restoredRecord,
  toBinEntry,
  toDayRecord,
  toInboxRecord,
} from './taskTransforms'

const now = new Date('2025-06-02T10:00:00.000Z')
const fastClock = '2025-06-02T10:00:10.000Z'
const task: Task = {
  id: 'a',
  title: 'Swim',
  date: '2025-06-02',
  startTime: '09:30',
  projectId: 'p',
  importSource: 'obsidian',
  foreignField: { kept: true },
  lastModified: fastClock,
}

describe('a move between the lists', () => {
  it('keeps all that other features know of the task', () => {
    const inbox = toInboxRecord(task, now)
    expect(inbox).toEqual({
      ...task,
      date: null,
      startTime: null,
      isAllDay: false,
      priority: 0,
      obsidianClearedTime: '09:30',
      lastModified: '2025-06-02T10:00:11.000Z',
    })
    // The first move emptied the start time. A second one has none to remember and drops the old
    // value.
    expect(toInboxRecord(inbox, now)).not.toHaveProperty('obsidianClearedTime')
    const plan = { date: '2025-06-03', startTime: '08:00' }
    const back = toDayRecord({ ...inbox, priority: 2, deadline: '2025-06-04', bucketId: 'b1' }, plan, now)
    expect(back).toMatchObject({ ...plan, projectId: 'p', foreignField: { kept: true } })
    expect([back.priority, back.deadline, back.bucketId]).toEqual([undefined, undefined, undefined])
  })

  it('is later than every change before it, whatever the clocks of other devices say', () => {
    const entry = toBinEntry(task, 'calendar', now)
    // The last change was at 10:00:10, and a move adds a full second to it.
    expect([entry.deletedAt, entry.lastModified]).toEqual(Array(2).fill('2025-06-02T10:00:11.000Z'))
    const restored = restoredRecord(entry, now)
    // Restoring counts from the deletion at 10:00:11, which gives 10:00:12.
    expect(restored).toEqual({ ...task, lastModified: '2025-06-02T10:00:12.000Z' })
    // The tombstone is later than that, so the stamp is 5001 ms after it: 10:00:20 becomes
    // 10:00:25.001.
    expect(restoredRecord(entry, now, '2025-06-02T10:00:20.000Z').lastModified).toBe('2025-06-02T10:00:25.001Z')
  })
})

it('files tasks in the buckets and takes them out again', () => {
  // An unknown bucket falls back to `b1`. Filing adds just 1 ms to the last stamp, not the second
  // that a move between lists takes.
  const filed = moveIntoBucket({ ...task, priority: 3, deadline: '2025-06-04' }, 'b9', now)
  expect(filed).toEqual({ ...task, bucketId: 'b1', lastModified: '2025-06-02T10:00:10.001Z' })
  expect(moveOutOfBucket(filed, now)).toEqual({ ...task, priority: 0, lastModified: '2025-06-02T10:00:10.002Z' })
})
