/*
 * Runs the change functions on one small set of lists and looks at what they return. They hand
 * back only the lists that change, or null, so a test reads one of these by name or spreads them
 * over the old lists to see the whole. The clock stands shortly before midnight and the records
 * bear a stamp from an hour later, which brings out changes of day and the order of stamps.
 */
import { expect, it } from 'vitest'
import type { RecurringTask, RecycleBinEntry, Task, TaskLists } from './records'
import {
  isOpen,
  type ListChanges,
  withDeletedTask,
  withoutOccurrences,
  withPostponedTask,
  withRestoredTask,
  withScheduledTask,
  withSnoozedTask,
  withTaskAtNextSlot,
  withTaskInInbox,
  withToggledCompletion,
} from './taskChanges'

/**
 * The next quarter hour after 23:50 is 00:00 on the 12th, so a task put there also changes its
 * day.
 */
const now = new Date(2026, 2, 11, 23, 50) // a Wednesday
const moment = { now, newId: 'new' }
/** Changed last by a device whose clock is an hour ahead. */
const lastModified = new Date(2026, 2, 12, 0, 50).toISOString()
/**
 * A move is stamped at least 1000 ms after the record's last change. With `now` an hour behind
 * that change, the result is 00:50:01 and not 23:50.
 */
const oneSecondLater = new Date(2026, 2, 12, 0, 50, 1).toISOString()

const planned: Task = { id: 'a', title: 'A', date: '2026-03-11', startTime: '09:00', duration: 30, lastModified }
const waiting: Task = { id: 'b', title: 'B', priority: 2, deadline: '2026-03-20', bucketId: 'b1', lastModified }
const deleted = { ...planned, id: 'c', _deletedFrom: 'calendar' as const, deletedAt: lastModified }
/**
 * The id is a number, while an occurrence id carries it as text; `hasId` compares both as strings.
 * No weekdays are given, so the series falls on the weekday of its start, a Wednesday: the 11th
 * and 18th of March belong to it, the 12th does not.
 */
const weekly: RecurringTask = {
  id: 7,
  title: 'Swim',
  startTime: '18:00',
  duration: 60,
  projectId: 'p',
  assignedUserSyncIds: ['ana'],
  recurrence: { type: 'weekly', startDate: '2025-12-31' },
}

const slot = { date: '2026-03-12', startTime: '10:00' }

const listsWith = (lists: Partial<TaskLists>): TaskLists => ({
  tasks: [planned],
  unscheduledTasks: [waiting],
  recycleBin: [deleted],
  recurringTasks: [weekly],
  ...lists,
})
const lists = listsWith({})

const inInbox = { date: null, startTime: null, isAllDay: false, priority: 0 as const }
/**
 * The next slot keeps priority and deadline, whereas `withScheduledTask` drops them, so only one
 * of the two rows below expects these fields.
 */
const ranked = { priority: 2 as const, deadline: '2026-03-20' }

// Each row names the move, its result, the list where the record should arrive and the record
// without its new stamp. The rows can share `lists` because the functions build new arrays and
// leave the old ones as they are.
it.each<[string, ListChanges, keyof TaskLists, Partial<RecycleBinEntry>]>([
  ['to the inbox', withTaskInInbox(lists, 'a', now), 'unscheduledTasks', { ...planned, ...inInbox }],
  ['to a time', withScheduledTask(lists, 'b', slot, now), 'tasks', { id: 'b', title: 'B', ...slot }],
  [
    'to the next slot',
    withTaskAtNextSlot(lists, 'b', moment),
    'tasks',
    { id: 'b', title: 'B', ...ranked, date: '2026-03-12', startTime: '00:00', isAllDay: false },
  ],
  [
    'to the bin',
    withDeletedTask(lists, 'a', now),
    'recycleBin',
    { ...planned, _deletedFrom: 'calendar', deletedAt: oneSecondLater },
  ],
  ['from the bin', withRestoredTask(lists, 'c', now, undefined), 'tasks', { ...planned, id: 'c' }],
])('a move %s wins against a device with a fast clock', (_, changes, list, expected) => {
  // A moved record is appended to its new list, so it is the last one there.
  const moved = changes?.[list]?.at(-1)
  expect(moved).toEqual({ ...expected, lastModified: oneSecondLater })
  // Changed lists replace the old ones here. A record left behind in its former list would be
  // counted twice.
  const standing = Object.values({ ...lists, ...changes }).flat()
  expect(standing.filter(record => record.id === moved?.id)).toHaveLength(1)
})

it('gives a day of a series the next slot, on that day or as a task of the next one', () => {
  const exceptions = { '2026-03-11': { title: 'Dive', isAllDay: true } }
  const changed = listsWith({ recurringTasks: [{ ...weekly, exceptions }] })
  // At 19:50 the next slot is 20:00 on the same day, and the day's exception is changed. At 23:50
  // it is on the next day, so the occurrence has to leave the series as a task.
  const at = (hour: number) =>
    withTaskAtNextSlot(changed, 'recurring-7-2026-03-11', { ...moment, now: new Date(2026, 2, 11, hour, 50) })
  // The title from the exception stays, but its `isAllDay: true` has to give way, as the day now
  // has a time.
  const planned = { title: 'Dive', startTime: '20:00', isAllDay: false }
  expect(at(19)?.recurringTasks?.[0]?.exceptions).toEqual({ '2026-03-11': planned })
  expect(at(23)?.tasks?.at(-1)).toMatchObject({ id: 'new', title: 'Dive', date: '2026-03-12', startTime: '00:00' })
  expect(at(23)?.recurringTasks?.[0]?.exceptions?.['2026-03-11']?.skipped).toBe(true)
})

it('postpones to the day after today what is overdue, and else to the day after its own', () => {
  // Today is the 11th. A date up to today gives the 12th, and a later one gives the day after
  // itself, even across the end of a year.
  const late = (task: Partial<Task>) => withPostponedTask(listsWith({ tasks: [{ ...planned, ...task }] }), 'a', moment)
  expect(late({ date: '2026-03-01' })?.tasks?.[0]?.date).toBe('2026-03-12')
  expect(late({ date: '2026-12-31' })?.tasks?.[0]?.date).toBe('2027-01-01')
  expect(late({ startTime: undefined, isAllDay: true })?.tasks?.[0]?.date).toBe('2026-03-12')
  // With neither a time nor `isAllDay` the task does not count as planned, so nothing changes.
  expect(late({ startTime: undefined })).toBeNull()
})

it('postpones one day of a series as a task of its own', () => {
  const changes = withPostponedTask(lists, 'recurring-7-2026-03-18', moment)
  // The new task stands behind `planned`, which was in the list already.
  expect(changes?.tasks?.[1]).toMatchObject({
    id: 'new',
    title: 'Swim',
    date: '2026-03-19',
    startTime: '18:00',
    projectId: 'p',
    assignedUserSyncIds: ['ana'],
  })
  expect(changes?.recurringTasks?.[0]?.exceptions).toEqual({ '2026-03-18': { skipped: true } })
  const daily = { ...weekly, recurrence: { ...weekly.recurrence, type: 'daily' as const } }
  expect(withPostponedTask(listsWith({ recurringTasks: [daily] }), 'recurring-7-2026-03-18', moment)).toBeNull()
})

it('stamps each toggle of an occurrence later than the one before', () => {
  const date = '2026-03-11'
  // Both toggles use the same instant, so the second stamp can be later only because it is built
  // on the first. The completion time passed in is not used for a day of a series.
  const toggle = (before: TaskLists) => ({
    ...before,
    ...withToggledCompletion(before, `recurring-7-${date}`, 'unused', moment),
  })
  const done = toggle(lists)
  const open = toggle(done)
  expect([done, open].map(({ recurringTasks: [series] }) => series?.completedDates)).toEqual([[date], []])
  const [first = '', second = ''] = [done, open].map(
    ({ recurringTasks: [series] }) => series?.completedDatesTimestamps?.[date],
  )
  // ISO stamps of the same form sort as text in the order of time.
  expect(second > first).toBe(true)
})

// The latest start is 23:45, or 1425 minutes. 23:30 plus 30 would be 1440 and is cut to 1425.
// 23:50 is 1430, already past the limit, and stays as it is because a snooze never moves a start
// back.
it.each([
  ['09:00', 15, '09:15'],
  ['23:30', 30, '23:45'],
  ['23:50', 15, '23:50'],
])('snoozes %s by %d minutes to %s', (startTime, minutes, expected) => {
  // The day's own time has to count, not the 18:00 of the series.
  const own = { ...weekly, exceptions: { '2026-03-11': { startTime } } }
  const late = listsWith({ tasks: [{ ...planned, startTime }], recurringTasks: [own] })
  expect(withSnoozedTask(late, 'a', minutes)?.tasks?.[0]?.startTime).toBe(expected)
  const series = withSnoozedTask(late, 'recurring-7-2026-03-11', minutes)?.recurringTasks?.[0]
  expect(series?.exceptions?.['2026-03-11']?.startTime).toBe(expected)
})

it('deletes one day with what was changed for it, the days from one on, or the series', () => {
  const changed = listsWith({ recurringTasks: [{ ...weekly, exceptions: { '2026-03-11': { startTime: '19:00' } } }] })
  const without = (days: 'this' | 'future' | 'series') =>
    withoutOccurrences(changed, 7, '2026-03-11', days)?.recurringTasks
  // The exception is replaced, not extended: the changed start time goes with the day.
  expect(without('this')?.[0]?.exceptions).toEqual({ '2026-03-11': { deleted: true } })
  expect(without('future')?.[0]?.recurrence.endDate).toBe('2026-03-10')
  expect(without('series')).toEqual([])
  // This series begins on the very day it is cut from. No day would be left before it, so the
  // series itself is removed instead of getting an end date.
  const begun = listsWith({ recurringTasks: [{ ...weekly, recurrence: { type: 'daily', startDate: '2026-03-11' } }] })
  expect(withoutOccurrences(begun, 7, '2026-03-11', 'future')).toEqual({ recurringTasks: [] })
})

// `c` is only in the bin, which is not searched, and `gone` is nowhere. The 12th is a Thursday, on
// which the series has no day.
it.each([
  ['a', true],
  ['b', true],
  ['c', false],
  ['gone', false],
  ['recurring-7-2026-03-11', true],
  ['recurring-7-2026-03-12', false],
])('to an outside request, %s is open: %s', (id, expected) => {
  expect(isOpen(lists, id)).toBe(expected)
  const done = { ...weekly, completedDates: ['2026-03-11'] }
  const allDone = { ...lists, tasks: [{ ...planned, completed: true }], unscheduledTasks: [], recurringTasks: [done] }
  expect(isOpen(allDone, id)).toBe(false)
})

it('brings a task that is open again out of the archive', () => {
  // Only a record that was archived gets `archived: false`; for others the field is left alone.
  const done = { ...waiting, completed: true, archived: true }
  const changed = withToggledCompletion(listsWith({ unscheduledTasks: [done] }), 'b', '', moment)
  expect(changed?.unscheduledTasks).toMatchObject([{ completed: false, archived: false }])
})
