/*
 * Checks how the schedule's list of days is built: the dates of a span, the order within a day,
 * the reduction of a series to its next occurrence, and the choice of overdue tasks. Dates are
 * text in year-month-day form, which sorts and compares in calendar order.
 */
import { expect, test } from 'vitest'
import type { Task } from '../../tasks'
import { noFilters } from './scheduleFilters'
import { datesOfSpan, filterDays, inDayOrder, overdueTasks, scheduleDateSpan } from './scheduleModel'

const switches = { nextInstanceOnly: false, hideCompleted: false, hidePastEvents: false }
const noon = new Date(2026, 2, 11, 12)

// Clocks in much of Europe go forward on 29 March 2026, so a step of 24 hours instead of a
// calendar day could go wrong there.
test('the list goes over calendar days, also through a change of the clocks, and ends after a year', () => {
  const dates = datesOfSpan(scheduleDateSpan('2026-03-28', 3))
  expect(dates).toEqual(['2026-03-28', '2026-03-29', '2026-03-30'])
  // A count of 0 is raised to 1, so the span begins and ends on the same date. The 400 days below
  // are cut at 366.
  expect(datesOfSpan(scheduleDateSpan('2026-03-28', 0))).toEqual(['2026-03-28'])
  expect(datesOfSpan(scheduleDateSpan('2026-03-28', 400))).toHaveLength(366)
})

test('a day begins with what lasts all day', () => {
  // The all-day task comes first in spite of its 23:00, the others follow by start, and the
  // example is dropped.
  const tasks: Task[] = [
    { id: 'late', title: '', startTime: '17:00' },
    { id: 'early', title: '', startTime: '08:00' },
    { id: 'example', title: '', isExample: true },
    { id: 'all day', title: '', startTime: '23:00', isAllDay: true },
  ]
  expect(inDayOrder(tasks).map(task => task.id)).toEqual(['all day', 'early', 'late'])
})

test('of each series only the next open occurrence stays', () => {
  // Each day holds one occurrence of series "a" and one plain task, which the switch must leave
  // alone.
  const day = (dateStr: string, completed = false) => ({
    dateStr,
    tasks: [
      { id: `recurring-a-${dateStr}`, title: '', completed },
      { id: dateStr, title: '' },
    ],
    deadlineTasks: [],
  })
  const days = [day('2026-03-11', true), day('2026-03-12'), day('2026-03-13')]
  const shown = filterDays(days, noFilters, { ...switches, nextInstanceOnly: true }, noon)
  // The completed occurrence of the 11th goes without using up the series, the open one of the
  // 12th stays, and that of the 13th goes as a later one: 1, 2 and 1 tasks.
  expect(shown.map(({ tasks }) => tasks.length)).toEqual([1, 2, 1])
})

test('overdue is what is open from before the list and before today', () => {
  const tasks: Task[] = [
    { id: 'b', title: '', date: '2026-03-07', startTime: '09:00' },
    { id: 'c', title: '', date: '2026-03-09' },
    { id: 'a', title: '', date: '2026-03-07', startTime: '08:00' },
    { id: 'done', title: '', date: '2026-03-07', completed: true },
    { id: 'event', title: '', date: '2026-03-07', imported: true },
  ]
  const overdueFrom = (from: string) =>
    overdueTasks({ tasks, from, today: '2026-03-11', filters: noFilters, isVisibleForUser: () => true }).map(
      task => task.id,
    )
  expect(overdueFrom('2026-03-11')).toEqual(['a', 'b', 'c'])
  // With the list beginning on the 8th, "c" of the 9th lies inside it and is no longer overdue,
  // although it is before today.
  expect(overdueFrom('2026-03-08')).toEqual(['a', 'b'])
})
