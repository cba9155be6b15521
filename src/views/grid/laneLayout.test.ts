import { expect, test } from 'vitest'
import type { RecurringTask, Task } from '../../tasks'
import { calculateConflictPosition, overlapPairsOn, wouldExceedMaxColumns } from './laneLayout'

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
  const left = items.map(item => calculateConflictPosition(item, items).left)
  expect(left).toEqual([2, 'calc(0% + 0.125rem)', 'calc(50% + 0.125rem)', 2])
})

test.each([
  ['that a task would hide', '09:15', 45],
  ['whose name a task would cover', '09:00', 180],
])('a calendar event %s stands beside it', (_, startTime, duration) => {
  const items = [task('event', startTime, duration, { imported: true }), task('a', '09:00', 60)]
  const left = items.map(item => calculateConflictPosition(item, items).left).sort()
  expect(left).toEqual(['calc(0% + 0.125rem)', 'calc(50% + 0.125rem)'])
})

test('a fourth lane is refused', () => {
  const lists = {
    tasks: [task('a', '14:00', 60), task('b', '14:00', 60), task('event', '14:00', 60, { imported: true })],
    recurringTasks: [
      series('c'),
      series('gone', { exceptions: { [date]: { deleted: true } } }),
      series('all day', { isAllDay: true }),
    ],
  }
  const moved = task('d', '08:00', 60, { date: '2026-05-09' })
  expect(wouldExceedMaxColumns(moved, '14:30', date, lists)).toBe(true)
  expect(wouldExceedMaxColumns(moved, '15:00', date, lists)).toBe(false)
  expect(wouldExceedMaxColumns({ ...moved, duration: 0 }, '14:30', date, lists)).toBe(false)
  // It is not in its own way.
  expect(wouldExceedMaxColumns(lists.tasks[0] ?? moved, '14:30', date, lists)).toBe(false)
  expect(overlapPairsOn(date, lists)).toEqual([
    ['a', 'b', 840],
    ['a', `recurring-c-${date}`, 840],
    ['b', `recurring-c-${date}`, 840],
  ])
})
