/*
 * Checks which dates of a month get a mark, whether a single date holds anything, and how a day
 * splits into three columns of eight hours.
 */
import { expect, it } from 'vitest'
import type { RecurringTask, Task } from '../../tasks'
import { dayViewColumns, findDateMarkers, hasTasksOnDate } from './dayLists'

const isVisibleForUser = () => true
const today = '2025-06-10'
const task = (id: string, more: Partial<Task> = {}): Task => ({ id, title: id, date: today, ...more })
const daily: RecurringTask = {
  id: 7,
  title: 'Swim',
  isAllDay: true,
  recurrence: { type: 'daily', startDate: '2025-06-09' },
}

it('marks the dates of a month', () => {
  const tasks = [task('own'), task('event', { date: '2025-06-11', imported: true })]
  const unscheduledTasks = [task('due', { deadline: '2025-06-12', date: null })]
  const markers = findDateMarkers({
    tasks,
    unscheduledTasks,
    recurringTasks: [daily],
    viewedMonth: new Date(2025, 5, 30),
    isVisibleForUser,
  })
  expect([...markers.appTaskDates, ...markers.importedDates, ...markers.deadlineDates]).toEqual([
    today,
    '2025-06-11',
    '2025-06-12',
  ])
  // The series starts on 9 June, and 9 to 30 June, both included, are 22 days.
  expect([markers.recurringDates.size, markers.recurringDates.has('2025-06-30')]).toEqual([22, true])
  const hasTasks = (date: string) => hasTasksOnDate(date, { tasks, recurringTasks: [daily], isVisibleForUser })
  // The day before the series starts is empty; a date far outside the viewed month still finds the
  // series, as no month limits this question.
  expect([hasTasks('2025-06-08'), hasTasks('2026-01-01')]).toEqual([false, true])
})

it('begins a rolling day with its present part', () => {
  const evening = new Date(`${today}T19:30`)
  // 19:30 lies in the part from 16, so the columns start at hours 16, 24 and 32, the last two
  // being 0 and 8 of the next day.
  const columns = dayViewColumns(evening, 'rolling-24', evening)
  expect(columns.map(({ startHour, endHour, dateStr }) => [startHour, endHour, dateStr])).toEqual([
    [16, 24, today],
    [0, 8, '2025-06-11'],
    [8, 16, '2025-06-11'],
  ])
  expect(dayViewColumns(new Date('2025-06-09T12:00'), 'rolling-24', evening)[0]?.startHour).toBe(0)
})
