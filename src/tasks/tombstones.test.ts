// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { readTombstones } from '../platform/tombstones'
import { deletedVaultKeysKey, recordDeletedTasks, taskTombstone } from './tombstones'

/**
 * Earlier than the change of the series below, so that a tombstone set merely to `now` would fail
 * the first test.
 */
const now = new Date('2025-06-02T10:00:00.000Z')
const lists = { tasks: [], unscheduledTasks: [], recycleBin: [], recurringTasks: [] }

// The id is given as the text "7" while the series bears the number 7, as ids are compared as
// text. An id that no record bears gets `now` itself.
it('is later than the last change of the deleted series, and written for unknown ids too', () => {
  const recurrence = { type: 'daily' as const, startDate: '2025-06-01' }
  const series = { id: 7, title: 'Swim', recurrence, lastModified: '2025-06-02T10:05:00.000Z' }
  expect(recordDeletedTasks(['7', 'unknown'], { ...lists, recurringTasks: [series] }, now)).toBe(true)
  expect([taskTombstone(7), taskTombstone('unknown')]).toEqual(['2025-06-02T10:05:01.000Z', now.toISOString()])
})

it('keeps the line of a task that became a series from bringing it back', () => {
  const task = (id: string) => ({ id, title: id, importSource: 'obsidian' })
  const binned = { ...task('binned'), deletedAt: now.toISOString() }
  // Both came from the vault, but only "water" is in a list of tasks. The bin isn't searched for
  // lines, so "binned" gets no second tombstone.
  recordDeletedTasks(['water', 'binned'], { ...lists, tasks: [task('water')], recycleBin: [binned] }, now)
  expect(Object.keys(readTombstones(deletedVaultKeysKey) ?? {})).toEqual(['water'])
})
