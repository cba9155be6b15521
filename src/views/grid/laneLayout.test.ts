/*
 * Checks how blocks of a day are placed side by side, when a move is refused for want of a lane,
 * and which items overlap. Small builders make tasks, series and events, and each test passes one
 * list for all its blocks, as the layout keeps its result by list.
 */
import { expect, test } from 'vitest'
import type { RecurringTask, Task } from '../../tasks'
import { calculateConflictPosition, laneOf, overlapPairsOn, wouldExceedMaxColumns } from './laneLayout'

const date = '2026-05-04'
const task = (id: string, startTime: string, duration: number, fields: Partial<Task> = {}): Task => ({
  id,
  title: id,
  date,
  startTime,
  duration,
  ...fields,
})
const series = (id: string, fields: Partial<RecurringTask> = {}): RecurringTask => ({
  id,
  title: id,
  startTime: '14:00',
  duration: 60,
  recurrence: { type: 'daily', startDate: '2026-05-01' },
  ...fields,
})

test('a calendar event takes the whole width and no lane; an item of the task calendar takes one', () => {
  const items = [
    task('event', '08:30', 180, { imported: true }),
    task('b', '09:00', 60),
    task('a', '09:30', 60, { imported: true, isTaskCalendar: true }),
    task('alone', '11:00', 30),
  ]
  // The event's first line at 08:30 meets no task, so it keeps the full width, given as 2. The
  // tasks at 09:00 and 09:30 overlap and halve the column.
  const left = items.map(item => calculateConflictPosition(item, items).left)
  expect(left).toEqual([2, 'calc(0% + 0.125rem)', 'calc(50% + 0.125rem)', 2])
})

test.each([
  ['that a task would hide', '09:15', 45],
  ['whose name a task would cover', '09:00', 180],
])('a calendar event %s stands beside it', (_, startTime, duration) => {
  const items = [task('event', startTime, duration, { imported: true }), task('a', '09:00', 60)]
  // Sorted, because only the two halves matter here, not which block gets which.
  const left = items.map(item => calculateConflictPosition(item, items).left).sort()
  expect(left).toEqual(['calc(0% + 0.125rem)', 'calc(50% + 0.125rem)'])
})

/**
 * The title defaults to the id, so that events count as one invitation only where a test gives
 * them the same title, start and duration.
 */
const event = (id: string, startTime: string, duration: number, title = id) =>
  task(id, startTime, duration, { title, imported: true })

test.each<[string, Task[], string[]]>([
  [
    'begin together, before a task',
    [event('work', '08:00', 540), event('school', '08:00', 300), task('later', '09:30', 60)],
    ['2 of 2', '1 of 2', '1 of 1'],
  ],
  ['begin right after each other', [event('call', '10:00', 30), event('visit', '10:09', 30)], ['1 of 2', '2 of 2']],
  ['can both be read', [event('call', '10:00', 30), event('visit', '10:10', 30)], ['1 of 1', '1 of 1']],
  ['begin before a task', [event('visit', '09:55', 60), task('cook', '10:00', 60)], ['1 of 2', '2 of 2']],
  [
    'are one invitation and a visit',
    [event('his', '09:00', 60, 'Play'), event('hers', '09:00', 60, 'Play'), event('visit', '09:00', 30)],
    ['1 of 2', '1 of 2', '2 of 2'],
  ],
  [
    'lie over one that is beside tasks',
    [task('mail', '08:00', 30), event('work', '08:00', 540), event('call', '15:00', 30), event('visit', '15:00', 60)],
    ['1 of 2', '2 of 2', '1 of 2', '2 of 2'],
  ],
])('calendar events that %s', (_, blocks, places) => {
  // Ten minutes for the name set the limit: 10:00 needs its line until 10:10, so an event at 10:09
  // shares the width and one at 10:10 does not.
  const items = blocks.map(item => ({ ...item, titleMinutes: 10 }))
  const found = items.map(item => laneOf(item, items)).map(({ lane, laneCount }) => `${lane + 1} of ${laneCount}`)
  expect(found).toEqual(places)
})

test('a fourth lane is refused', () => {
  // Three of these take a lane at 14:00: a, b and the series c. The imported event, the deleted
  // occurrence and the all-day series do not count.
  const lists = {
    tasks: [task('a', '14:00', 60), task('b', '14:00', 60), task('event', '14:00', 60, { imported: true })],
    recurringTasks: [
      series('c'),
      series('gone', { exceptions: { [date]: { deleted: true } } }),
      series('all day', { isAllDay: true }),
    ],
  }
  // Its own date and hour play no part; the date and start passed to the check do.
  const moved = task('d', '08:00', 60, { date: '2026-05-09' })
  expect(wouldExceedMaxColumns(moved, '14:30', date, lists)).toBe(true)
  // The others end at 15:00, and spans that only touch do not overlap.
  expect(wouldExceedMaxColumns(moved, '15:00', date, lists)).toBe(false)
  expect(wouldExceedMaxColumns({ ...moved, duration: 0 }, '14:30', date, lists)).toBe(false)
  // It is not in its own way.
  expect(wouldExceedMaxColumns(lists.tasks[0] ?? moved, '14:30', date, lists)).toBe(false)
  // Each pair appears once, in list order, tasks before series. 840 is 14:00 in minutes.
  expect(overlapPairsOn(date, lists)).toEqual([
    ['a', 'b', 840],
    ['a', `recurring-c-${date}`, 840],
    ['b', `recurring-c-${date}`, 840],
  ])
})
