/*
 * Checks computeMonthStats for March 2026 with differing days as today. The first test covers the
 * limits of the range and the series, the second the inbox tasks.
 */
import { expect, test } from 'vitest'
import type { RecurringTask, Task } from '../../tasks'
import { computeMonthStats } from './monthStats'

const daily: RecurringTask = {
  id: 'daily',
  title: 'Stretch',
  duration: 30,
  recurrence: { type: 'daily', startDate: '2026-03-05' },
  completedDates: ['2026-03-05', '2026-03-06'],
}

/**
 * Fills in the lists a test leaves out and lets the user see everything, so visibility plays no
 * part in the results.
 */
function marchOn(
  today: string,
  lists: { tasks?: Task[]; unscheduledTasks?: Task[]; recurringTasks?: RecurringTask[] },
) {
  const none = { tasks: [], unscheduledTasks: [], recurringTasks: [] }
  return computeMonthStats({ ...none, ...lists, year: 2026, month: 3, today, isVisibleForUser: () => true })
}

test('the month counts from its first day up to today', () => {
  const on = (date: string, more: Partial<Task> = {}): Task => ({
    id: date,
    title: 'Write',
    date,
    duration: 45,
    ...more,
  })
  const tasks = [
    on('2026-02-28'),
    on('2026-03-01', { completed: true, focusMinutes: 20 }),
    on('2026-03-10'),
    on('2026-03-11'),
    on('2026-03-04', { imported: true }),
    on('2026-03-04', { isExample: true }),
  ]
  // Two tasks remain within the range, and the series adds six days from the 5th to the 10th, two
  // of them done. That makes 8 planned and 3 done, 37.5 percent rounded to 38, with 2 × 45 + 6 ×
  // 30 = 270 minutes planned and 45 + 2 × 30 = 105 spent.
  expect(marchOn('2026-03-10', { tasks, recurringTasks: [daily] })).toEqual({
    counted: true,
    from: '2026-03-01',
    to: '2026-03-10',
    scheduled: 8,
    completed: 3,
    incomplete: 5,
    percent: 38,
    plannedMinutes: 270,
    spentMinutes: 105,
    inboxDone: 0,
    focusMinutes: 20,
  })
  expect(marchOn('2026-04-10', { tasks })).toMatchObject({ to: '2026-03-31', scheduled: 3 })
  expect(marchOn('2026-02-28', { tasks, recurringTasks: [daily] })).toMatchObject({
    counted: false,
    scheduled: 0,
    percent: null,
  })
})

test('inbox tasks count as planned when they are due, else when they are done', () => {
  const done: Task = { id: 1, title: 'Sweep', completed: true, completedAt: '2026-02-28T23:30:00.000Z' }
  const unscheduledTasks = [
    done,
    { ...done, projectId: 'p' },
    { ...done, deadline: '2026-03-02' },
    { ...done, completedAt: '2026-02-28T12:00:00+01:00' },
  ]
  // The task with a deadline is the one planned. Of the others only the first counts as done in
  // March, as its stamp, late on 28 February in UTC, is read as a local date.
  expect(marchOn('2026-03-10', { unscheduledTasks })).toMatchObject({ inboxDone: 1, scheduled: 1, percent: 100 })
})
